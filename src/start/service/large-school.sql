-- Makes the sample's school one of 2,000 students and 250 teachers that has worked here for three years.

-- Two million rows known to fit together need no trigger that looks at each; what they count is counted at the end.
set session_replication_role = replica;

create temporary table school as
select accounts.id as account_id, organization_id, users.id as lin
from accounts
join organizations on organizations.id = organization_id and slug = 'qinghe'
join users on display_name = '林晓雨';

-- Teachers, each with a session: its token is `large-school-` and her place.
with made as (
  insert into users (display_name, public_code, registration_method, created_at)
  select '教师' || place, 'LS' || place, 'PHONE', now() - interval '3 years' from generate_series(1, 250) place
  returning id, display_name, public_code),
identities as (
  insert into login_identities (user_id, kind, subject)
  select id, 'PHONE', '199' || lpad(substr(public_code, 3), 8, '0') from made),
members as (
  insert into organization_members (organization_id, user_id, status, joined_at)
  select organization_id, made.id, 'ACTIVE', now() from school, made),
profiles as (
  insert into teacher_profiles (account_id, principal_id)
  select account_id, made.id from school, made)
insert into sessions (token_hash, user_id, device_name, expires_at, last_seen_at)
select encode(sha256(convert_to('large-school-' || substr(public_code, 3), 'UTF8')), 'hex'), id, 'Chrome', now() + interval '30 days', now()
from made;

create temporary table teachers as
select users.id, substr(public_code, 3)::int as place, teacher_profiles.id as profile_id
from users join teacher_profiles on principal_id = users.id
where public_code like 'LS%';

-- The first has a class of the sample with all that is in it, the second works in the office.
update class_staff set user_id = teachers.id
from teachers, classes, school
where place = 1 and classes.name = '初一1班' and classes.account_id = school.account_id and class_id = classes.id and role = 'OWNER';
update organization_members set role_codes = '{organization_admin}' from teachers where place = 2 and user_id = teachers.id;

-- Classes with their students, beside those of the sample.
with made as (
  insert into classes (account_id, name, code, academic_year_id)
  select school.account_id, (array['初一', '初二', '初三'])[1 + place % 3] || (10 + place / 3) || '班', '2026-LS' || place, years.id
  from school join academic_years years using (account_id), generate_series(1, 34) place
  where years.code = (select max(code) from academic_years)
  returning id, substr(code, 8)::int as place),
staff as (
  insert into class_staff (class_id, user_id, role, duty)
  select made.id, teachers.id, 'OWNER', 'HOMEROOM' from made join teachers on teachers.place = made.place + 2),
pupils as (
  insert into students (account_id, student_no, full_name, gender, guardian_phone)
  select account_id, 'LS' || place, '学生' || place, case when place % 2 = 0 then 'MALE' else 'FEMALE' end, '13700000000'
  from school, generate_series(1, 1700) place
  returning id, substr(student_no, 3)::int as place)
insert into class_memberships (class_id, class_type, student_id)
select made.id, 'CLASS', pupils.id from pupils join made on made.place = 1 + pupils.place % 34;

create temporary table all_classes as
select classes.id, name, row_number() over (order by classes.id)::int as place, coalesce(user_id, lin) as teacher_id
from school join classes using (account_id)
left join class_staff on class_id = classes.id and role = 'OWNER' and class_staff.status = 'ACTIVE'
where classes.type = 'CLASS';

create temporary table pupils as
select student_id as id, class_id, teacher_id, name as class_name, row_number() over ()::int as place
from class_memberships join all_classes on all_classes.id = class_id
where class_memberships.status = 'ACTIVE';

insert into teaching_assignments
  (account_id, teacher_profile_id, class_id, academic_year_id, term_id, subject_id, duty, starts_on)
select school.account_id, profile_id, all_classes.id, terms.academic_year_id, terms.id, subjects.id, 'SUBJECT', terms.starts_on
from school
join terms using (account_id)
cross join all_classes
join (select id, account_id, row_number() over (partition by account_id order by sequence, code) as place from subjects) subjects
  on subjects.account_id = school.account_id and subjects.place <= 8
join teachers on teachers.place = 1 + (all_classes.place * 8 + subjects.place) % 250;

-- 400 school days with three rolls, and 600 entries of praise for everybody.
create temporary table days as
select day::date, row_number() over (order by day desc)::int as place
from generate_series(now() - interval '3 years', now() - interval '1 day', '1 day') day
where extract(isodow from day) < 6 and extract(month from day) not in (2, 7, 8)
order by day desc limit 400;

insert into attendance_records
  (class_id, attendance_date, session_key, student_id, status, recorded_by, updated_at)
select class_id, day, session, pupils.id,
  case (pupils.place * 7 + days.place * 13) % 61 when 0 then 'LATE' when 1 then 'LEAVE' when 2 then 'ABSENT' else 'PRESENT' end,
  teacher_id, day + interval '8 hours'
from days cross join unnest(array['morning', 'afternoon', 'evening']) session cross join pupils
order by day, session, class_id
on conflict do nothing;

insert into growth_rules (class_id, code, name, growth_value_delta, bean_delta, dimension_key, category)
select all_classes.id, 'LS' || number, '规则' || number, 2, 2, 'MORAL', '德'
from all_classes, generate_series(1, 30) number
where all_classes.id not in (select class_id from growth_rules);

insert into growth_ledger
  (batch_id, class_id, student_id, rule_id, rule_name, dimension_key, growth_value_delta, bean_delta, created_by, occurred_at, created_at)
select gen_random_uuid(), pupils.class_id, pupils.id, rules.id, rules.name, dimension_key, growth_value_delta, bean_delta,
  teacher_id, day + interval '10 hours', day + interval '10 hours'
from generate_series(1, 600) entry
join days on days.place = 1 + (600 - entry) * 2 / 3
cross join pupils
join (select *, row_number() over (partition by class_id order by id) as number from growth_rules) rules
  on rules.class_id = pupils.class_id and number = 1 + entry % 5
order by entry;

-- Five times a term each of three grades sits nine exams.
with made as (
  insert into exams (account_id, code, title, academic_year, term_name, occurred_on, subject_code, subject_name, full_score,
    status, created_by, published_at)
  select school.account_id, concat_ws('-', 'LS', grade, terms.code, turn, subjects.code), grade || '第' || turn || '次测验', years.code, terms.name,
    terms.starts_on + turn * 21, subjects.code, subjects.name, 100, 'PUBLISHED', lin, terms.starts_on + turn * 21
  from school join terms using (account_id)
  join academic_years years on years.id = academic_year_id
  join (select *, row_number() over (partition by account_id order by sequence, code) as place from subjects) subjects
    on subjects.account_id = school.account_id and subjects.place <= 9
  cross join unnest(array['初一', '初二', '初三']) grade cross join generate_series(1, 5) turn
  where terms.starts_on < now()
  returning id, left(title, 2) as grade)
insert into scores (exam_id, student_id, class_id, class_name, status, raw_score)
select made.id, pupils.id, class_id, class_name, 'PRESENT', 40 + (pupils.place * 7 + ascii(made.id::text)) % 61
from made join pupils on left(class_name, 2) = grade;
insert into exam_classes
select exam_id, class_id, count(*) from scores group by 1, 2 on conflict do nothing;

-- A homework on each of these days, of which a tenth is missing.
with made as (
  insert into checkin_tasks (class_id, created_by, name, description, task_type, is_chain, assignment_type, mode, lifecycle_status,
    starts_at, due_at, category, allow_late_submission, notify_students, enable_review, parent_visible, answer_visible, created_at)
  select all_classes.id, teacher_id, '作业' || days.place, '', 'ASSIGNMENT', false, 'ENTITY', 'ONE_CLICK',
    case when days.place > 3 then 'ENDED' else 'PUBLISHED' end,
    day + interval '8 hours', day + interval '1 day 8 hours', '语文', true, false, false, true, false, day + interval '8 hours'
  from days cross join all_classes
  order by day
  returning id, class_id, substr(name, 3)::int as place)
insert into assignment_states (task_id, student_id, status)
select made.id, pupils.id, 'MISSING'
from made join pupils using (class_id) where (made.place + pupils.place) % 10 = 0;

with made as (
  insert into followups (class_id, created_by, description, is_shared, status, created_at, updated_at, closed_at)
  select all_classes.id, teacher_id, '和家长沟通近况', true, 'DONE', day, day + 3, day + 3
  from days cross join all_classes where days.place > 5
  returning id, class_id, created_by, created_at),
events as (
  insert into followup_events (followup_id, type, actor_id, created_at) select id, 'CREATED', created_by, created_at from made)
insert into followup_students (followup_id, student_id, position)
select made.id, min(pupils.id::text)::uuid, 0 from made join pupils using (class_id) group by made.id;

insert into notifications (user_id, type, title, content, received_at, read_at)
select teachers.id, '系统', '今天有课', '第一节，语文', day + interval '8 hours', day + interval '9 hours'
from days cross join teachers;

-- What is kept of the last weeks alone.
insert into usage_events (event_id, at, user_id, event_name, route)
select gen_random_uuid()::text, now() - interval '1 day' * day - interval '1 minute' * turn, id, 'page_view', '/class/roster'
from generate_series(0, 99) day cross join generate_series(1, 40) turn cross join teachers;
insert into idempotency_keys (id, body_hash, answer, created_at)
select gen_random_uuid()::text, md5(turn::text), repeat('x', 300), now() - interval '1 day' * day
from generate_series(0, 29) day cross join generate_series(1, 40) turn cross join teachers;
insert into audit_events (at, account_id, user_id, action, target)
select day, account_id, teachers.id, 'STUDENT_CHANGED', teachers.id::text
from school, days cross join teachers cross join generate_series(1, 3);

-- The nights before have counted all but the last days.
insert into usage_stored_days (kind, day)
select kind, day::date from unnest(array['days', 'segments']) kind, generate_series(now() - interval '101 days', now() - interval '3 days', '1 day') day
on conflict do nothing;
