create table announcements (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  created_by integer not null references users,
  content text not null,
  marquee boolean not null,
  priority text not null,
  pin_duration_minutes integer not null,
  category text not null,
  image_file_id uuid references file_objects on delete set null,
  created_at timestamptz not null default now(),
  expires_at timestamptz not null,
  retired_at timestamptz,
  version integer not null default 1
);
create index announcements_class on announcements (class_id, created_at desc);
create index announcements_image on announcements (image_file_id) where image_file_id is not null;

-- One credential for one class: that of a display paired by its code, or the token in a link.
create table displays (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  session_kind text not null check (session_kind in ('DISPLAY_DEVICE', 'COMPATIBILITY_LINK')),
  secret_hash text not null unique,
  label text not null,
  remark text,
  created_by integer not null references users,
  created_at timestamptz not null default now(),
  expires_at timestamptz not null,
  revoked_at timestamptz,
  last_seen_at timestamptz,
  version integer not null default 1,
  is_locked boolean not null default false,
  power_policy jsonb
);
create index displays_class on displays (class_id);

-- The code that a display shows holds the one secret; the other never leaves it, and counts once a teacher has approved.
create table display_pairings (
  id uuid primary key default gen_random_uuid(),
  request_hash text not null unique,
  credential_hash text not null unique,
  device_name text not null,
  expires_at timestamptz not null,
  display_id uuid references displays on delete cascade
);
create index display_pairings_expires_at on display_pairings (expires_at);

create table display_commands (
  id uuid primary key default gen_random_uuid(),
  display_id uuid not null references displays on delete cascade,
  given_by integer not null references users,
  action text not null,
  payload jsonb not null,
  given_at timestamptz not null default now(),
  taken_at timestamptz
);
create index display_commands_display on display_commands (display_id, given_at);
create index display_commands_given_at on display_commands (given_at);

-- The one picture that each display was last asked for. It is gone after a minute.
create table display_frames (
  display_id uuid primary key references displays on delete cascade,
  command_id uuid not null,
  type text not null,
  bytes bytea not null,
  made_at timestamptz not null default now()
);
