-- An operator has proved who she is, in one browser: the cookie's hash. It ends with the sign-in it was made in.
create table console_sessions (
  id uuid primary key default gen_random_uuid(),
  token_hash text not null unique,
  user_id integer not null references users,
  sign_in_id uuid not null references sessions on delete cascade,
  created_at timestamptz not null default now(),
  expires_at timestamptz not null,
  ended_at timestamptz
);
create index console_sessions_user on console_sessions (user_id);
create index console_sessions_sign_in on console_sessions (sign_in_id);

create table console_policy (
  is_only boolean primary key default true check (is_only),
  session_hours integer not null default 8 check (session_hours in (4, 8, 24))
);
insert into console_policy default values;

create index audit_events_console on audit_events (id) where action like 'platform.%';
