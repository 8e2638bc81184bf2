-- An exam stays with the classes that it was made for. Those made before this was kept are for the classes that their maker
-- had by then and still has.
with duties as materialized (
  select access.account_id, access.user_id, access.class_id, subjects.name as subject_name,
    greatest(source.created_at, classes.created_at) as since
  from class_access access
  join classes on classes.id = access.class_id and classes.type = 'CLASS'
  join (
    select id, created_at from class_staff
    union all select id, created_at from teaching_assignments
    union all select id, created_at from organization_members
    union all select id, created_at from unit_authorizations
  ) source on source.id = access.source_id
  left join subjects on subjects.id = access.subject_id and access.role = 'SUBJECT'
  where access.role in ('HOMEROOM', 'ORG_ADMIN', 'UNIT_MANAGE') or subjects.name is not null
)
insert into exam_classes (exam_id, class_id, score_count)
select distinct exams.id, duties.class_id, 0
from exams
join duties on duties.account_id = exams.account_id and duties.user_id = exams.created_by
where duties.since <= exams.created_at
  and (
    duties.subject_name is null
    or trim(duties.subject_name) = trim(exams.subject_name)
    or array[trim(duties.subject_name), trim(exams.subject_name)] <@ array['信息技术', '信息']
    or array[trim(duties.subject_name), trim(exams.subject_name)] <@ array['政治', '道德与法治']
  )
on conflict do nothing;
