-- One row for each student in one roll call: a class, a day and a session, as "morning" or one that the teacher named.
create table attendance_records (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  attendance_date date not null,
  session_key text not null,
  student_id uuid not null references students on delete cascade,
  status text not null check (status in ('PRESENT', 'LATE', 'LEAVE', 'ABSENT', 'VOID')),
  note text,
  -- As it was when the roll was called: who is on long leave today was there last month.
  enrollment_status text check (enrollment_status in ('ATTENDING', 'LONG_LEAVE', 'SUSPENDED')),
  version integer not null default 1,
  recorded_by integer not null references users,
  updated_at timestamptz not null default now(),
  unique (class_id, attendance_date, session_key, student_id)
);
create index attendance_records_student on attendance_records (student_id, attendance_date);
