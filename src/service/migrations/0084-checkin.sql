-- Whether a published task has begun is judged when it is read; its due time ends nothing.
create table checkin_tasks (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  created_by integer not null references users,
  name text not null,
  description text not null,
  task_type text not null check (task_type in ('ASSIGNMENT', 'TASK')),
  is_chain boolean not null,
  assignment_type text check (assignment_type in ('ENTITY', 'ELECTRONIC')),
  mode text not null check (mode in ('ONE_CLICK', 'TEXT', 'IMAGE')),
  lifecycle_status text not null default 'PUBLISHED'
    check (lifecycle_status in ('DRAFT', 'PUBLISHED', 'ENDED', 'ARCHIVED')),
  starts_at timestamptz not null,
  due_at timestamptz not null check (due_at > starts_at),
  category text,
  allow_late_submission boolean not null,
  notify_students boolean not null,
  enable_review boolean not null,
  parent_visible boolean not null,
  answer_visible boolean not null,
  states_config jsonb,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index checkin_tasks_class on checkin_tasks (class_id, created_at desc);

-- What a student handed in. Taken back it stays, as VOID.
create table checkin_submissions (
  task_id uuid not null references checkin_tasks on delete cascade,
  student_id uuid not null references students on delete cascade,
  status text not null check (status in ('SUBMITTED', 'APPROVED', 'REVISION_REQUIRED', 'VOID')),
  submitted_at timestamptz not null default now(),
  is_late boolean not null default false,
  payload jsonb not null,
  picture_id uuid references file_objects on delete set null,
  feedback text,
  version integer not null default 1,
  updated_at timestamptz not null default now(),
  primary key (task_id, student_id)
);
create index checkin_submissions_student on checkin_submissions (student_id);
create index checkin_submissions_picture on checkin_submissions (picture_id) where picture_id is not null;

-- Whatever takes a picture out of sight, also the end of its class, lets the next clean-up remove it.
create function forget_checkin_picture() returns trigger language plpgsql as $$
begin
  if tg_op = 'DELETE' or new.picture_id is distinct from old.picture_id then
    update file_objects set expires_at = now() where id = old.picture_id;
  end if;
  return null;
end $$;
create trigger checkin_submissions_forget_picture after delete or update of picture_id on checkin_submissions
  for each row when (old.picture_id is not null) execute function forget_checkin_picture();

-- What the teacher has on record; it counts more than what was handed in.
create table assignment_states (
  task_id uuid not null references checkin_tasks on delete cascade,
  student_id uuid not null references students on delete cascade,
  status text not null check (status in ('UNRECORDED', 'COMPLETED', 'MISSING', 'INCOMPLETE')),
  remark text,
  version integer not null default 1,
  updated_at timestamptz not null default now(),
  primary key (task_id, student_id)
);
create index assignment_states_student on assignment_states (student_id);

create table checkin_grants (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  user_id integer not null references users,
  access text not null check (access in ('NONE', 'READ', 'MANAGE')),
  version integer not null default 1,
  unique (class_id, user_id)
);
