-- Events that a school enters by hand.
create table calendar_events (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  title text not null,
  is_all_day boolean not null,
  starts_at timestamptz not null,
  ends_at timestamptz not null,
  created_by integer not null references users,
  created_at timestamptz not null default now()
);
create index calendar_events_start on calendar_events (account_id, starts_at);

-- The statutory holidays that an account follows, with the events that were read last.
create table holiday_feeds (
  account_id uuid primary key references accounts,
  provider_key text not null,
  feed_url text not null,
  authority_url text not null,
  enabled boolean not null,
  events json,
  last_success_at timestamptz,
  last_failed boolean not null default false
);
