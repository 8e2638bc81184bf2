-- Who asked for the sensitive details of a student, and who confirmed it. `id` is that of the grant.
create table profile_access (
  id uuid primary key,
  student_id uuid not null references students on delete cascade,
  asked_by integer not null references users,
  asked_at timestamptz not null default now(),
  confirmed_by integer references users,
  confirmed_at timestamptz
);
create index profile_access_student on profile_access (student_id);
