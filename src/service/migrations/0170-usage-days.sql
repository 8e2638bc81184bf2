-- The address of a pupil's page, of a circle and the like held an id: what happened there is told by the page alone.
update usage_events set route = '/class/roster/:id' where route like '/class/roster/_%';
update usage_events set route = '/community/circle/:id' where route like '/community/circle/_%';
update usage_events set route = '/school/circle/:id' where route like '/school/circle/_%';
update usage_events set route = '/sso/:organizationSlug' where route like '/sso/_%';
update client_errors set route = '/class/roster/:id' where route like '/class/roster/_%';
update client_errors set route = '/community/circle/:id' where route like '/community/circle/_%';
update client_errors set route = '/school/circle/:id' where route like '/school/circle/_%';
update client_errors set route = '/sso/:organizationSlug' where route like '/sso/_%';

-- When the first row of each telemetry came. It is noted, since the rows themselves go after some weeks.
create table collection_starts (
  source text primary key,
  started_at timestamptz not null
);

-- Which Shanghai days are counted below, once and for all.
create table usage_stored_days (
  kind text not null check (kind in ('days', 'segments')),
  day date not null,
  primary key (kind, day)
);

-- What happened on a day, and who did it: a bit for each of the 4,096 accounts of a block. Days are united with bit_or.
create table usage_days (
  day date not null,
  event_name text not null,
  result text,
  route text not null,
  -- -1: without an account, only counted.
  block integer not null,
  events integer not null,
  who bit(4096),
  -- Who did it more than once.
  again bit(4096)
);
create index usage_days_day on usage_days (day);
create index usage_days_event on usage_days (event_name, day);

-- What one person did without a pause of more than 30 minutes, from the day on which it began.
create table usage_segments (
  day date not null,
  user_id integer not null references users on delete cascade,
  started_at timestamptz not null,
  steps bigint[] not null
);
create index usage_segments_day on usage_segments (day);
create index usage_segments_user on usage_segments (user_id);

create table usage_steps (
  id bigint primary key,
  event_name text not null,
  route text not null
);

-- Who taught on a given day. These rows lie in the order of their time.
create index attendance_records_time on attendance_records using brin (updated_at);
create index growth_ledger_time on growth_ledger using brin (created_at);
create index checkin_tasks_time on checkin_tasks using brin (created_at);

-- Actions are few beside page views: who did one is read from here alone.
create index usage_events_actions on usage_events (event_name, at) include (user_id, result)
  where event_name <> 'page_view';
