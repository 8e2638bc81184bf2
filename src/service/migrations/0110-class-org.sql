-- What a student officer may do in the programs for students.
create table cadre_grants (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  student_id uuid not null references students on delete cascade,
  role text not null check (role in ('MONITOR', 'COURSE_REP', 'GROUP_LEADER')),
  subject_id uuid references subjects,
  abilities text[] not null,
  expires_at timestamptz,
  revoked_at timestamptz,
  granted_by integer not null references users,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  check ((role = 'COURSE_REP') = (subject_id is not null))
);
create index cadre_grants_class on cadre_grants (class_id);
create index cadre_grants_student on cadre_grants (student_id);

-- Entered by parents, whatever class their child is in.
create table leave_plans (
  id uuid primary key default gen_random_uuid(),
  student_id uuid not null references students on delete cascade,
  start_date date not null,
  end_date date not null,
  reason text not null default '',
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'CANCELED')),
  set_by_user_id integer not null references users,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  check (start_date <= end_date)
);
create index leave_plans_student on leave_plans (student_id, end_date);

-- Chores of a class. What a student did stays in their history when the student is deleted, without the student.
create table service_tasks (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  title text not null,
  description text,
  due_at timestamptz,
  status text not null default 'PUBLISHED' check (status in ('PUBLISHED', 'CLAIMED', 'COMPLETED', 'CANCELLED')),
  claimed_by_student_id uuid references students on delete set null,
  created_by integer not null references users,
  completed_at timestamptz,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index service_tasks_class on service_tasks (class_id, created_at desc);
create index service_tasks_claimer on service_tasks (claimed_by_student_id);

create table service_subtasks (
  id uuid primary key default gen_random_uuid(),
  task_id uuid not null references service_tasks on delete cascade,
  title text not null,
  status text not null default 'ASSIGNED'
    check (status in ('ASSIGNED', 'SUBMITTED', 'APPROVED', 'REJECTED', 'CANCELLED')),
  owner_student_id uuid references students on delete set null,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index service_subtasks_task on service_subtasks (task_id);
create index service_subtasks_owner on service_subtasks (owner_student_id);

-- Only ever added to.
create table service_task_events (
  id bigint primary key generated always as identity,
  task_id uuid not null references service_tasks on delete cascade,
  event_type text not null,
  actor_student_id uuid references students on delete set null,
  subtask_id uuid references service_subtasks on delete cascade,
  metadata jsonb not null default '{}',
  created_at timestamptz not null default now()
);
create index service_task_events_task on service_task_events (task_id, id);
create index service_task_events_actor on service_task_events (actor_student_id);

-- A class has one at most. The students in `assignments` may have left.
create table duty_rosters (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null unique references classes on delete cascade,
  name text not null,
  start_date date not null,
  cycle_days integer not null check (cycle_days between 1 and 7),
  layout jsonb,
  assignments jsonb not null default '[]',
  updated_by integer not null references users,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);

create table duty_snapshots (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  name text not null,
  layout jsonb not null,
  assignments jsonb not null,
  created_by integer not null references users,
  created_at timestamptz not null default now()
);
create index duty_snapshots_class on duty_snapshots (class_id, created_at desc);
