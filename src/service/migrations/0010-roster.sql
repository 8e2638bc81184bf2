create table classes (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  type text not null default 'CLASS' check (type in ('CLASS', 'CLUB')),
  name text not null,
  code text not null,
  academic_year_id uuid references academic_years,
  grade_level_id uuid references grade_levels,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'RECYCLED', 'ARCHIVED')),
  version integer not null default 1,
  created_at timestamptz not null default now(),
  deleted_at timestamptz,
  purge_after timestamptz,
  delete_reason text,
  check ((status = 'RECYCLED') = (purge_after is not null))
);
create index classes_account on classes (account_id);
create index classes_purge on classes (purge_after) where purge_after is not null;

create table class_staff (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  user_id integer not null references users,
  role text not null check (role in ('OWNER', 'MEMBER')),
  duty text not null check (duty in ('HOMEROOM', 'SUBJECT', 'ASSISTANT')),
  subject_id uuid references subjects,
  academic_year_id uuid references academic_years,
  term_id uuid references terms,
  valid_from date not null default current_date,
  valid_until date,
  source_type text not null default 'CREATOR',
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'REMOVED')),
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index class_staff_class on class_staff (class_id);
create index class_staff_user on class_staff (user_id);

-- Numbers may repeat or be missing: in a personal account two classes both have a student No. 1.
create table students (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts,
  student_no text not null default '',
  full_name text not null,
  preferred_name text,
  gender text check (gender in ('MALE', 'FEMALE', 'UNKNOWN')),
  birth_date date,
  national_student_id text,
  guardian_name text,
  guardian_relation text,
  guardian_phone text,
  dormitory text,
  academic_group text,
  enrollment_status text check (enrollment_status in ('ATTENDING', 'LONG_LEAVE', 'SUSPENDED')),
  enrollment_type text not null default 'NORMAL' check (enrollment_type in ('NORMAL', 'RESTORED', 'TRANSFERRED')),
  residency_type text check (residency_type in ('DAY', 'BOARDING', 'HALF_DAY')),
  club_tags text[] not null default '{}',
  extended_info jsonb not null default '{}',
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'PROVISIONAL', 'ARCHIVED')),
  version integer not null default 1,
  created_at timestamptz not null default now(),
  archived_at timestamptz
);
create index students_number on students (account_id, student_no);

-- ARCHIVED marks where a student was when archived: the class that still lists the student, and can take them back.
create table class_memberships (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  class_type text not null check (class_type in ('CLASS', 'CLUB')),
  student_id uuid not null references students on delete cascade,
  class_positions text[] not null default '{}',
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'LEFT', 'ARCHIVED')),
  version integer not null default 1,
  joined_at timestamptz not null default now(),
  left_at timestamptz
);
create index class_memberships_class on class_memberships (class_id, status);
create index class_memberships_student on class_memberships (student_id);
create unique index class_memberships_once on class_memberships (class_id, student_id) where status = 'ACTIVE';
create unique index class_memberships_one_class on class_memberships (student_id)
  where status = 'ACTIVE' and class_type = 'CLASS';

-- Who reaches a class today, and as what. Every right in a class is judged by these rows.
create view class_access as
  select
    c.id as class_id, c.account_id, c.status as class_status, s.user_id,
    case when s.role = 'OWNER' then 'HOMEROOM' else s.duty end as role,
    s.subject_id, 'CLASS_STAFF' as source, s.id as source_id
  from class_staff s
  join classes c on c.id = s.class_id
  join accounts a on a.id = c.account_id
  where s.status = 'ACTIVE'
    and s.valid_from <= (now() at time zone a.time_zone)::date
    and (s.valid_until is null or s.valid_until >= (now() at time zone a.time_zone)::date)
  union all
  select c.id, c.account_id, c.status, m.user_id, 'ORG_ADMIN', null, 'ORGANIZATION_MEMBER', m.id
  from organization_members m
  join accounts a on a.organization_id = m.organization_id
  join classes c on c.account_id = a.id
  where m.status = 'ACTIVE' and 'organization_admin' = any (m.role_codes);
