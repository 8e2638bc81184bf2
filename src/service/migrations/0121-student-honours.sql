create table student_keywords (
  id uuid primary key default gen_random_uuid(),
  student_id uuid not null references students on delete cascade,
  keyword text not null,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  removed_at timestamptz
);
create index student_keywords_student on student_keywords (student_id);

create table student_honours (
  id uuid primary key default gen_random_uuid(),
  student_id uuid not null references students on delete cascade,
  title text not null,
  level text not null,
  awarded_on date not null,
  issuer text,
  description text,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  archived_at timestamptz
);
create index student_honours_student on student_honours (student_id);

-- What a class wants to reach in each of the five dimensions. Without a row the standard target holds.
create table growth_targets (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  dimension_key text not null,
  target_value integer not null,
  version integer not null default 1,
  updated_at timestamptz not null default now(),
  unique (class_id, dimension_key)
);
