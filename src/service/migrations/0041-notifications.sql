create table notifications (
  id uuid primary key default gen_random_uuid(),
  user_id integer not null references users,
  type text not null check (type in ('审批', '考勤', '成绩', '组织', '系统')),
  title text not null,
  content text not null,
  payload jsonb,
  organization_id uuid references organizations,
  -- What the notice tells of, for those that may be written twice but are read once.
  occasion text,
  -- The moment, not that of the transaction: its notices keep their order.
  received_at timestamptz not null default clock_timestamp(),
  read_at timestamptz,
  unique (user_id, occasion)
);
create index notifications_newest on notifications (user_id, received_at desc);
