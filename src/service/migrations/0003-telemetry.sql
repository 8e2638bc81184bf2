create table usage_events (
  event_id text primary key,
  at timestamptz not null default now(),
  user_id integer,
  event_name text not null,
  result text,
  route text,
  client_surface text,
  attempt_id text,
  client_occurred_at timestamptz
);
create index usage_events_at on usage_events (at);
create index usage_events_user on usage_events (user_id, at);

create table client_errors (
  id bigint generated always as identity primary key,
  at timestamptz not null default now(),
  user_id integer,
  route text,
  browser text,
  message text not null,
  stack text,
  component_stack text,
  resolved_at timestamptz
);
create index client_errors_at on client_errors (at);

create table page_views (
  event_id uuid primary key,
  at timestamptz not null default now(),
  visitor_id uuid not null,
  page_id text not null
);
create index page_views_at on page_views (at);

create table performance_samples (
  sample_id uuid primary key,
  at timestamptz not null default now(),
  page_id text not null,
  observed_ms real not null,
  ended_by text not null,
  truncated boolean not null,
  ttfb_ms real,
  dom_ready_ms real,
  load_ms real,
  fcp_ms real,
  resource_count integer,
  resource_duration_ms real,
  resource_max_ms real,
  long_task_count integer,
  long_task_duration_ms real,
  long_task_max_ms real
);
create index performance_samples_at on performance_samples (at);

-- How a user came: the first touch stays, the latest is replaced.
create table acquisition_touches (
  user_id integer not null references users,
  touch text not null check (touch in ('FIRST', 'LATEST')),
  at timestamptz not null default now(),
  channel text not null,
  medium text,
  campaign text,
  referred boolean not null default false,
  primary key (user_id, touch)
);
