-- The first answer to a write, for requests that come again. `id` is a hash of user, account, request and key.
create table idempotency_keys (
  id text primary key,
  body_hash text not null,
  answer text,
  created_at timestamptz not null default now()
);
create index idempotency_keys_created_at on idempotency_keys (created_at);

-- Every one-time token: only its hash is stored.
create table grants (
  id uuid primary key default gen_random_uuid(),
  kind text not null,
  token_hash text not null unique,
  user_id integer,
  target text not null,
  data jsonb,
  created_at timestamptz not null default now(),
  expires_at timestamptz not null,
  used_at timestamptz
);
create index grants_expires_at on grants (expires_at);

-- What the workbench saves whole: a seating plan, a timetable.
create table documents (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null,
  kind text not null,
  scope_id text not null,
  version integer not null,
  body jsonb not null,
  updated_at timestamptz not null default now(),
  updated_by integer not null,
  unique (account_id, kind, scope_id)
);

-- The bytes lie in the data folder under the id.
create table file_objects (
  id uuid primary key,
  account_id uuid,
  owner_user_id integer,
  kind text not null,
  name text not null,
  mime text not null,
  size bigint not null,
  sha256 text not null,
  created_at timestamptz not null default now(),
  expires_at timestamptz
);
create index file_objects_expires_at on file_objects (expires_at) where expires_at is not null;

create table audit_events (
  id bigint generated always as identity primary key,
  at timestamptz not null default now(),
  account_id uuid,
  user_id integer,
  action text not null,
  target text not null,
  reason text,
  details jsonb
);
create index audit_events_account on audit_events (account_id, id);

create table jobs (
  key text primary key,
  kind text not null,
  payload jsonb,
  run_at timestamptz not null,
  tries integer not null default 0
);
create index jobs_run_at on jobs (run_at);

-- Messages that a stand-in shows on this machine instead of sending them.
create table outbox (
  id bigint generated always as identity primary key,
  at timestamptz not null default now(),
  channel text not null,
  recipient text not null,
  text text not null
);
