-- Where people click and how far they scroll, in coarse cells and without a trace of who they are.
create table visual_observations (
  observation_id uuid primary key,
  at timestamptz not null default now(),
  window_id uuid not null,
  page_id text not null,
  kind text not null check (kind in ('click', 'scroll')),
  viewport_bucket text not null,
  x_bucket integer,
  y_bucket integer,
  depth_bucket integer,
  direction text,
  dwell_bucket text
);
create index visual_observations_page on visual_observations (page_id, at);
