-- What the operators' console shows, counts and filters of every teacher with an account, counted ahead: of a million
-- people it can't be counted again for each answer. Who deletes her account has no row any more.
create table teacher_facts (
  user_id integer primary key references users on delete cascade,
  -- The furthest stage of the activation that she has reached, from 1, and when.
  stage smallint not null,
  stage_at timestamptz not null,
  -- She came before usage events were collected: what she did then is not known.
  is_partial boolean not null,
  first_taught_at timestamptz,
  class_count integer not null,
  student_count integer not null,
  -- Usage events go after 100 days. Those up to counted_until are in uses_before, and are not looked at again.
  uses_before integer not null,
  counted_until timestamptz not null,
  uses_30d integer not null,
  last_use_at timestamptz,
  last_active_at timestamptz
);

-- Who taught, for whom no usage event tells it.
create index attendance_records_recorder on attendance_records (recorded_by);
create index growth_ledger_creator on growth_ledger (created_by);
create index checkin_tasks_creator on checkin_tasks (created_by);
