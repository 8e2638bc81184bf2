-- What the service answered, minute by minute: one row of each process, also when nobody asked.
create table api_minutes (
  at timestamptz not null,
  process uuid not null,
  -- The process ran all of this minute.
  is_complete boolean not null,
  requests integer not null,
  errors integer not null,
  duration_samples integer not null,
  duration_ms float8 not null,
  max_duration_ms float8,
  slow_requests integer not null,
  primary key (at, process)
);

-- The same for each endpoint that was asked, as "GET /api/me".
create table api_endpoint_minutes (
  at timestamptz not null,
  process uuid not null,
  endpoint text not null,
  requests integer not null,
  errors integer not null,
  duration_samples integer not null,
  duration_ms float8 not null,
  max_duration_ms float8,
  slow_requests integer not null,
  primary key (at, process, endpoint)
);
create index api_endpoint_minutes_endpoint on api_endpoint_minutes (endpoint, at);

-- Those minutes added up, since a week of them is long.
create table api_endpoint_hours (
  at timestamptz not null,
  endpoint text not null,
  requests integer not null,
  errors integer not null,
  duration_samples integer not null,
  duration_ms float8 not null,
  max_duration_ms float8,
  slow_requests integer not null,
  primary key (at, endpoint)
);
