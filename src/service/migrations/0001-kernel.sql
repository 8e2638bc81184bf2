create table audit_events (
  id bigint generated always as identity primary key,
  at timestamptz not null default now(),
  account_id uuid,
  user_id integer,
  action text not null,
  target text,
  reason text,
  details jsonb
);
