/*
 * Measures how fast the client's reads are against a large school held in the test database. The
 * first setup fills the school with bulk statements, signs a teacher in and keeps the ids that
 * some measurements need; later setups find it filled and leave at once. The statements build on
 * each other: classes, subjects, terms and profiles must exist before the relations that combine
 * them.
 */
import { sql } from 'drizzle-orm';
import { bench } from 'vitest';
import { fetchAttendanceSession } from '#attendance/client/attendance-session.ts';
import { fetchWorkspaceClasses } from '#core/classes/workspace-classes.ts';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { shanghaiToday } from '#core/time/school-dates.ts';
import { vacuum } from '#service/database/vacuum.ts';
import { runTestService } from '#service/testing.ts';
import { listOrganizationMembers } from '../../client/organization-api.ts';
import { fetchSchoolFoundationBundle, schoolFoundationRequest } from '../../client/school-foundation.ts';

// 3,000 students in 60 classes, 240 teachers with 3,600 relations in six terms: `npm run bench -- school`.
const CLASSES = 60;
const STUDENTS = 50;
const TEACHERS = 240;
const SUBJECTS = 10;
const YEARS = 3;

const service = runTestService();
/**
 * Also serves as the mark that the school has been filled.
 */
let teacher: BuiltTeacher | undefined;
let classId = '';
let schoolId = '';

async function fillSchool() {
  if (teacher) return; // asked once for the warm-up and once more for the runs
  const { db } = service;
  teacher = await buildTeacher(db);
  const { accountId, organizationId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [teacher] });
  schoolId = organizationId;
  // Counts from 2 because the teacher built above is the first, so 239 are added. One statement
  // passes the new user ids on to the memberships and to the profiles.
  await db.execute(sql`
    with made as (
      insert into users (display_name, public_code, registration_method)
      select '教师' || place, 'T' || place, 'OTHER' from generate_series(2, ${TEACHERS}::int) place
      returning id),
    joined as (
      insert into organization_members (organization_id, user_id, status)
      select ${organizationId}, id, 'ACTIVE' from made)
    insert into teacher_profiles (account_id, principal_id) select ${accountId}, id from made`);
  // The remainder spreads the students evenly: number 1 goes to class place 2 and number 60 to
  // place 1, which makes 3,000 / 60 = 50 in each class.
  await db.execute(sql`
    with made as (
      insert into classes (account_id, name, code)
      select ${accountId}, '高一' || place || '班', place::text from generate_series(1, ${CLASSES}::int) place
      returning id),
    pupils as (
      insert into students (account_id, full_name, student_no)
      select ${accountId}, '学生' || place, place::text from generate_series(1, ${CLASSES * STUDENTS}::int) place
      returning id, student_no::int as place),
    numbered as (select id, row_number() over () as place from made)
    insert into class_memberships (class_id, class_type, student_id)
    select numbered.id, 'CLASS', pupils.id from pupils join numbered on numbered.place = 1 + pupils.place % ${CLASSES}::int`);
  // Adds the two earlier years with two terms each, four terms besides those that the school was
  // built with. For back = 1 the year runs from 2025-09-01 to 2026-08-31. Both terms take the
  // dates of their year, so the sequence in the code keeps them apart.
  await db.execute(sql`
    with years as (
      insert into academic_years (account_id, code, name, starts_on, ends_on)
      select ${accountId}, 'y' || back, 'y' || back, make_date(2026 - back, 9, 1), make_date(2027 - back, 8, 31)
      from generate_series(1, ${YEARS - 1}::int) back returning id, starts_on, ends_on)
    insert into terms (account_id, academic_year_id, code, name, sequence, starts_on, ends_on)
    select ${accountId}, id, 't' || sequence || starts_on, '学期', sequence, starts_on, ends_on
    from years, generate_series(1, 2) sequence`);
  // Ten subjects in 60 classes over six terms make 3,600 rows. Class place 1 with subject place 1
  // gives 1 + 11 % 240, the teacher at place 12. The 600 pairs of a term run through 240 places,
  // so a teacher has two or three of them, and the same ones in each term.
  await db.execute(sql`
    insert into teaching_assignments
      (account_id, teacher_profile_id, class_id, academic_year_id, term_id, subject_id, duty, starts_on)
    select ${accountId}, profile.id, class.id, term.academic_year_id, term.id, subject.id, 'SUBJECT', term.starts_on
    from (select id, row_number() over () as place from classes where account_id = ${accountId}) class
    cross join (select id, row_number() over () as place from subjects where account_id = ${accountId} limit ${SUBJECTS}) subject
    cross join terms term
    join (select id, row_number() over (order by principal_id) as place from teacher_profiles where account_id = ${accountId}) profile
      on profile.place = 1 + (class.place * ${SUBJECTS} + subject.place) % ${TEACHERS}::int
    where term.account_id = ${accountId}`);
  // Puts 240 entries into a single unit, more than the 200 of one page, so the measured first page
  // of the directory is a full one.
  await db.execute(sql`
    with made as (
      insert into organization_units (account_id, kind, code, name)
      values (${accountId}, 'DEPARTMENT', 'ALL', '全体教师') returning id),
    people as (
      insert into directory_entries (account_id, display_name, staff_no)
      select ${accountId}, '教师' || place, place::text from generate_series(1, ${TEACHERS}::int) place returning id)
    insert into directory_memberships (entry_id, unit_id, is_primary) select people.id, made.id, true from people, made`);
  // Comes after the last insert, so that it covers all the rows made above.
  await vacuum(db);
  signInAs(service, teacher, accountId);
  // Runs after the sign-in, since it asks for the classes that this teacher reaches; the roll
  // below is read for the first of them.
  const classes = await fetchWorkspaceClasses();
  if (classes.kind === 'ready') classId = classes.classes[0]?.id ?? '';
}

/**
 * The result of the work is dropped, as only its time matters. The setup runs outside the measured
 * time.
 */
const measure = (name: string, work: () => Promise<unknown>) =>
  bench(name, async () => void (await work()), { setup: fillSchool, iterations: 100 });

/**
 * The path has to end in ? or &, because the limit is appended to it directly.
 */
const page = (path: string) => () => schoolFoundationRequest(`${path}limit=200`);
measure('the teachers', page('/teacher-profiles?status=ACTIVE&'));
measure('the classes', page('/classes?status=ACTIVE&'));
measure('the first page of the relations', page('/teaching-assignments?'));
// The cursor is an offset: 3,400 skipped rows leave the last 200 of 3,600.
measure('their last page', page('/teaching-assignments?cursor=3400&'));
measure('the units', page('/organization-units?status=ACTIVE&'));
measure('the first page of the directory', page('/directory/entries?status=ACTIVE&'));
// The id is read inside the function, when the setup has already set it; passed directly, it would
// be read while the measurements are still being declared. The class id of the roll is treated
// likewise.
measure('the members', () => listOrganizationMembers(schoolId));
measure('all of it, as a page of the school reads it', () => fetchSchoolFoundationBundle());
measure('the classes that a teacher reaches', () => fetchWorkspaceClasses());
measure('a roll', () => fetchAttendanceSession(classId, shanghaiToday(), 'morning'));
