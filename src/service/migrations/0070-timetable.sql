-- Classes that only a teacher's own timetable knows. Timetables themselves are documents.
create table timetable_classes (
  id uuid primary key default gen_random_uuid(),
  owner_user_id integer not null references users,
  display_name text not null,
  subject text,
  linked_class_id uuid references classes on delete set null,
  archived_at timestamptz,
  version integer not null default 1,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now()
);
create index timetable_classes_owner on timetable_classes (owner_user_id);
create index timetable_classes_link on timetable_classes (linked_class_id) where linked_class_id is not null;

-- The account by whose lesson times, term and holidays a teacher's own courses go when they belong to no class of the
-- workbench: that of the school, or the teacher's own.
create view home_accounts as
  select distinct on (user_id) user_id, account_id
  from (
    select m.user_id, a.id as account_id, 0 as rank, o.name
    from organization_members m
    join organizations o on o.id = m.organization_id and o.kind = 'SCHOOL' and o.status = 'ACTIVE'
    join accounts a on a.organization_id = o.id
    where m.status = 'ACTIVE'
    union all
    select owner_user_id, id, 1, ''
    from accounts
    where owner_user_id is not null
  ) held
  order by user_id, rank, name, account_id;
