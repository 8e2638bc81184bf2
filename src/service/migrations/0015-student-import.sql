-- A list that was checked for a class, until it is imported. Removed after a day.
create table import_tasks (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  user_id integer not null references users,
  template_version text not null,
  source_fingerprint text not null,
  transfer_policy text check (transfer_policy in ('KEEP', 'TRANSFER')),
  created_at timestamptz not null default now(),
  committed_at timestamptz
);
create index import_tasks_class on import_tasks (class_id);
create index import_tasks_created on import_tasks (created_at);

create table import_rows (
  task_id uuid not null references import_tasks on delete cascade,
  position integer not null,
  content jsonb not null,
  action text not null check (action in ('CREATED', 'UPDATED', 'SKIPPED', 'FAILED')),
  error_codes text[] not null default '{}',
  primary key (task_id, position)
);
