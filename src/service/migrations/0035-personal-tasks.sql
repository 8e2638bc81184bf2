-- One version stands for all tasks of a user.
create table personal_task_lists (
  user_id integer primary key references users,
  version integer not null
);

-- The browser chooses the ids.
create table personal_tasks (
  user_id integer not null references users,
  id text not null,
  title text not null,
  due_on text not null,
  priority text not null check (priority in ('P1', 'P2', 'P3')),
  category text not null,
  class_id text,
  class_name text,
  remark text,
  attachments json not null,
  completed boolean not null default false,
  created_at timestamptz not null,
  primary key (user_id, id)
);
create index personal_tasks_newest on personal_tasks (user_id, created_at desc);
