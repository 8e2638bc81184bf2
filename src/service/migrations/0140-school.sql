-- Departments, grade and subject groups of a school, made by hand or taken over from its outside directory.
create table organization_units (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts on delete cascade,
  kind text not null check (kind in ('DEPARTMENT', 'GRADE_GROUP', 'SUBJECT_GROUP', 'TEAM', 'OTHER')),
  code text not null,
  name text not null,
  manager_profile_id uuid references teacher_profiles on delete set null,
  parent_unit_id uuid references organization_units on delete set null,
  sort_order integer not null default 0,
  -- Which of the school's sign-on providers it came from, and its id there.
  provider_id uuid,
  external_id text,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'ARCHIVED')),
  version integer not null default 1,
  created_at timestamptz not null default now(),
  check ((provider_id is null) = (external_id is null))
);
create unique index organization_units_code on organization_units (account_id, code) where status = 'ACTIVE';
create unique index organization_units_external on organization_units (provider_id, external_id);

create table unit_authorizations (
  id uuid primary key default gen_random_uuid(),
  unit_id uuid not null references organization_units on delete cascade,
  teacher_profile_id uuid not null references teacher_profiles on delete cascade,
  access text not null check (access in ('READ', 'MANAGE')),
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'REVOKED')),
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create unique index unit_authorizations_once on unit_authorizations (unit_id, teacher_profile_id) where status = 'ACTIVE';
create index unit_authorizations_teacher on unit_authorizations (teacher_profile_id) where status = 'ACTIVE';

create table unit_class_links (
  id uuid primary key default gen_random_uuid(),
  unit_id uuid not null references organization_units on delete cascade,
  class_id uuid not null references classes on delete cascade,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'DETACHED')),
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create unique index unit_class_links_once on unit_class_links (unit_id, class_id) where status = 'ACTIVE';
create index unit_class_links_class on unit_class_links (class_id) where status = 'ACTIVE';

-- Who teaches what in which class. Begins and ends on its day by itself; `ended_at` is set by hand.
create table teaching_assignments (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references accounts on delete cascade,
  teacher_profile_id uuid not null references teacher_profiles on delete cascade,
  class_id uuid not null references classes on delete cascade,
  academic_year_id uuid not null references academic_years on delete cascade,
  term_id uuid not null references terms on delete cascade,
  subject_id uuid references subjects on delete set null,
  duty text not null check (duty in ('SUBJECT', 'ASSISTANT')),
  starts_on date not null,
  ends_on date,
  ended_at timestamptz,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index teaching_assignments_account on teaching_assignments (account_id);
create index teaching_assignments_teacher on teaching_assignments (teacher_profile_id) where ended_at is null;
create index teaching_assignments_class on teaching_assignments (class_id) where ended_at is null;
create index teacher_profiles_principal on teacher_profiles (principal_id);

-- A link into one class. While it is valid its token can be shown again.
create table class_invitations (
  id uuid primary key default gen_random_uuid(),
  class_id uuid not null references classes on delete cascade,
  token_hash text not null,
  sealed_token text,
  duty text not null default 'ASSISTANT' check (duty in ('HOMEROOM', 'SUBJECT', 'ASSISTANT')),
  status text not null default 'PENDING' check (status in ('PENDING', 'ACCEPTED', 'DECLINED', 'REVOKED')),
  expires_at timestamptz not null,
  created_by integer not null references users,
  answered_by integer references users,
  staff_id uuid references class_staff on delete set null,
  version integer not null default 1,
  created_at timestamptz not null default now()
);
create index class_invitations_class on class_invitations (class_id);

-- Who was invited works in the class from her own account: the one in which she accepted.
alter table class_staff add column joined_account_id uuid references accounts on delete cascade;
create unique index class_staff_one_owner on class_staff (class_id) where role = 'OWNER' and status = 'ACTIVE';

-- Who may look after a unit now, and with it the classes that are linked to it.
create view unit_access as
  select
    g.id as source_id, u.account_id, p.principal_id as user_id, g.access, u.id as unit_id, u.name as unit_name
  from unit_authorizations g
  join teacher_profiles p on p.id = g.teacher_profile_id and p.status = 'ACTIVE'
  join organization_units u on u.id = g.unit_id and u.status = 'ACTIVE' and u.account_id = p.account_id
  where g.status = 'ACTIVE';

drop view class_access;
create or replace view class_roles as
  select
    c.id as class_id, c.account_id, c.status as class_status, s.user_id,
    case when s.role = 'OWNER' then 'HOMEROOM' else s.duty end as role,
    s.subject_id, 'CLASS_STAFF' as source, s.id as source_id, s.joined_account_id
  from class_staff s
  join classes c on c.id = s.class_id
  join accounts a on a.id = c.account_id
  where s.status = 'ACTIVE'
    and s.valid_from <= (now() at time zone a.time_zone)::date
    and (s.valid_until is null or s.valid_until >= (now() at time zone a.time_zone)::date)
  union all
  select c.id, c.account_id, c.status, m.user_id, 'ORG_ADMIN', null, 'ORGANIZATION_MEMBER', m.id, null
  from organization_members m
  join accounts a on a.organization_id = m.organization_id
  join classes c on c.account_id = a.id
  where m.status = 'ACTIVE' and 'organization_admin' = any (m.role_codes)
  union all
  select c.id, c.account_id, c.status, p.principal_id, t.duty, t.subject_id, 'TEACHING_ASSIGNMENT', t.id, null
  from teaching_assignments t
  join teacher_profiles p on p.id = t.teacher_profile_id and p.account_id = t.account_id and p.status = 'ACTIVE'
  join terms on terms.id = t.term_id
  join classes c on c.id = t.class_id and c.account_id = t.account_id
  join accounts a on a.id = c.account_id
  where t.ended_at is null
    and t.starts_on <= (now() at time zone a.time_zone)::date
    and coalesce(t.ends_on, terms.ends_on) >= (now() at time zone a.time_zone)::date
  union all
  select
    c.id, c.account_id, c.status, g.user_id, case g.access when 'MANAGE' then 'UNIT_MANAGE' else 'UNIT_READ' end,
    null, 'ORGANIZATION_UNIT_AUTHORIZATION', g.source_id, null
  from unit_access g
  join unit_class_links l on l.unit_id = g.unit_id and l.status = 'ACTIVE'
  join classes c on c.id = l.class_id and c.account_id = g.account_id;
create view class_access as
  select r.*, c.name as class_name
  from class_roles r
  left join classes c on c.id = r.class_id
  where r.class_status <> 'RECYCLED';
