-- What was reached in a class, once somebody has confirmed it: by a student, or without one by all of them together.
create table badge_awards (
  class_id uuid not null references classes on delete cascade,
  student_id uuid references students on delete cascade,
  family text not null,
  tier text not null,
  earned_count integer not null,
  earned_at timestamptz not null default now(),
  unique nulls not distinct (class_id, student_id, family, tier)
);
