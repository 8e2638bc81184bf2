-- A robot of a chat group that the console writes to. `credentials` is its sealed address and secret.
create table alert_channels (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  provider text not null check (provider in ('feishu', 'wecom')),
  credentials text not null,
  enabled boolean not null default false,
  revision integer not null default 1,
  tested_revision integer,
  created_at timestamptz not null default now()
);

create table alert_rules (
  kind text primary key check (kind in ('js', 'api')),
  enabled boolean not null default false,
  threshold integer not null,
  error_rate real not null,
  channel_id uuid references alert_channels on delete set null,
  revision integer not null default 1,
  -- The last minute that was told as an anomaly; empty again once it is over.
  alerted_at timestamptz
);
insert into alert_rules (kind, threshold, error_rate) values ('js', 20, 5), ('api', 20, 5);

-- What is to be sent, and what became of it.
create table alert_deliveries (
  id bigint generated always as identity primary key,
  kind text not null check (kind in ('test', 'js', 'api')),
  event text not null check (event in ('test', 'anomaly', 'recovered')),
  channel_id uuid not null,
  rule_revision integer,
  -- The minute that is told: two services tell it once.
  minute timestamptz,
  text text not null,
  status text not null default 'pending' check (status in ('pending', 'sending', 'sent', 'failed', 'cancelled')),
  reason text,
  attempts integer not null default 0,
  -- When it may be taken, again or at all.
  due_at timestamptz not null default now(),
  created_at timestamptz not null default now(),
  sent_at timestamptz,
  unique (kind, minute)
);
create index alert_deliveries_open on alert_deliveries (due_at) where status in ('pending', 'sending');
create index alert_deliveries_created_at on alert_deliveries (created_at);
