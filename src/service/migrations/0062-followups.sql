create table followups (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  created_by integer not null references users,
  description text not null,
  tag text,
  due_date date,
  -- Shown to all who teach the class, or to its creator alone.
  is_shared boolean not null,
  status text not null default 'IN_PROGRESS' check (status in ('IN_PROGRESS', 'DONE')),
  -- The last notice sent for the present date.
  reminded text check (reminded in ('DUE', 'OVERDUE')),
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  closed_at timestamptz
);
create index followups_class on followups (class_id, status);
create index followups_due on followups (due_date) where status = 'IN_PROGRESS';

create table followup_students (
  followup_id uuid not null references followups on delete cascade,
  student_id uuid not null references students on delete cascade,
  position integer not null,
  primary key (followup_id, student_id)
);
create index followup_students_student on followup_students (student_id);

-- What is written about a student goes with the last student whom it is about.
create function delete_followup_about_nobody() returns trigger language plpgsql as $$
begin
  delete from followups
  where id = old.followup_id and not exists (select from followup_students where followup_id = old.followup_id);
  return null;
end $$;
create trigger followup_about_nobody after delete on followup_students
  for each row execute function delete_followup_about_nobody();

-- Only ever added to.
create table followup_events (
  id bigint primary key generated always as identity,
  followup_id uuid not null references followups on delete cascade,
  type text not null,
  -- Nobody: the service itself.
  actor_id integer references users,
  payload jsonb,
  created_at timestamptz not null default now()
);
create index followup_events_followup on followup_events (followup_id, id desc);
