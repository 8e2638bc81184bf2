/*
 * Measures how long one student's profile takes to read through the client when the tables hold a
 * school year. The setup builds the classes, exams, attendance marks and growth entries directly
 * in SQL, then signs in the teacher in whose name the runs ask. The chosen student's id is shared
 * between setup and runs, and also tells the setup that its work is done.
 */
import { sql } from 'drizzle-orm';
import { bench } from 'vitest';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { buildExam } from '#grades/service/testing.ts';
import { buildClass } from '#roster/service/testing.ts';
import { vacuum } from '#service/database/vacuum.ts';
import { runTestService } from '#service/testing.ts';
import { getStudentProfile360 } from '../../client/student-profile.ts';

// A school year in six classes, 198,000 marks and as many growth entries: `npm run bench -- panorama`.
const CLASSES = 6;
const STUDENTS = 55;
/**
 * 6 classes of 55 students over 200 days, with three marks and three growth entries a day, make
 * 198,000 rows of each.
 */
const DAYS = 200;

const service = runTestService();
const today = shanghaiToday();
let studentId = '';

async function fillSchool() {
  if (studentId) return; // asked once for the warm-up and once more for the runs
  const { db } = service;
  const teacher = await buildTeacher(db);
  const { accountId, userId } = teacher;
  const examIds: string[] = [];
  for (const subjectName of ['语文', '数学', '英语', '物理', '历史']) {
    // Five subjects in four months make 20 exams, and the subjects of one month share a title.
    for (const month of [9, 10, 11, 12]) {
      const exam = { title: `${month} 月月考`, subjectName, status: 'PUBLISHED' as const, publishedAt: new Date() };
      examIds.push(await buildExam(db, accountId, teacher, exam));
    }
  }
  for (let made = 0; made < CLASSES; made += 1) {
    const classId = await buildClass(db, accountId, teacher);
    // One statement creates the students and their memberships, so the ids never have to travel
    // back for a second insert.
    const { rows } = await db.execute<{ id: string }>(sql`
      with pupils as (
        insert into students (account_id, full_name, student_no)
        select ${accountId}, '学生' || place, place::text from generate_series(1, ${STUDENTS}::int) place returning id)
      insert into class_memberships (class_id, class_type, student_id) select ${classId}, 'CLASS', id from pupils
      returning student_id id`);
    // Overwritten for each class, so the runs read a student of the last one.
    studentId = rows[0]?.id ?? '';
    // The fragment carries its own where clause, so it has to come last in the from list of each
    // query below.
    const members = sql`class_memberships where class_id = ${classId}`;
    // Both ends are included, hence 1 - DAYS: 199 days back plus today make 200.
    const days = sql`generate_series(${addCalendarDays(today, 1 - DAYS)}::date, ${today}::date, '1 day') day`;
    await db.execute(sql`
      insert into attendance_records (class_id, attendance_date, session_key, student_id, status, recorded_by)
      select class_id, day, session, student_id, 'PRESENT', ${userId}
      from unnest(array['morning', 'afternoon', 'evening']) session, ${days}, ${members}`);
    await db.execute(sql`
      insert into growth_ledger (batch_id, class_id, student_id, rule_name, dimension_key, growth_value_delta, bean_delta, occurred_at)
      select gen_random_uuid(), class_id, student_id, '规则', 'MORAL', 2, 2, day
      from generate_series(1, 3) entry, ${days}, ${members}`);
    for (const examId of examIds) {
      await db.execute(sql`
        insert into scores (exam_id, student_id, class_id, class_name, status, raw_score)
        select ${examId}, student_id, class_id, '初二3班', 'PRESENT', 80 from ${members}`);
    }
  }
  await vacuum(db);
  signInAs(service, teacher);
}

const term = { academicYear: '2026-2027', termName: '第一学期' };
bench('a student from all sides', async () => void (await getStudentProfile360(studentId, term)), {
  setup: fillSchool,
  iterations: 100,
});
