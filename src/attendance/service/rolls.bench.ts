/*
 * Times the attendance and roster calls of the client against a test service with a full database.
 * The setup builds the classes, vacuums and signs the teacher in; the measured calls then share
 * the classId it leaves behind. All but the last measurement only read.
 */
import { sql } from 'drizzle-orm';
import { bench } from 'vitest';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { buildTeacher, signInAs } from '#core/service/testing.ts';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import { getRosterOverview } from '#roster/client/roster-overview.ts';
import { DEFAULT_COCKPIT_QUERY } from '#roster/model/cockpit-query.ts';
import { buildClass } from '#roster/service/testing.ts';
import { vacuum } from '#service/database/vacuum.ts';
import { runTestService } from '#service/testing.ts';
import { fetchAttendanceAttention } from '../client/attendance-attention.ts';
import { fetchAttendanceExceptions, fetchAttendanceHealth } from '../client/attendance-insights.ts';
import { fetchAttendanceSession, submitAttendanceBatch } from '../client/attendance-session.ts';
import { attendanceTrendRange } from '../model/attendance-health.ts';
import { buildAllAttendanceMarks } from '../model/attendance-row.ts';

// A school year of rolls in six classes, 198,000 marks: `npm run bench -- attendance`.
const CLASSES = 6;
const STUDENTS = 55;
/**
 * Three sessions a day make 55 × 200 × 3 = 33,000 marks in a class.
 */
const DAYS = 200;

const service = runTestService();
const today = shanghaiToday();
/**
 * Doubles as the sign that the school is filled. Each round of the loop overwrites it, so the last
 * class built is the one measured.
 */
let classId = '';

async function fillSchool() {
  if (classId) return; // asked once for the warm-up and once more for the runs
  const { db } = service;
  const teacher = await buildTeacher(db);
  const { accountId, userId } = teacher;
  for (let made = 0; made < CLASSES; made += 1) {
    classId = await buildClass(db, accountId, teacher);
    await db.execute(sql`
      with pupils as (
        insert into students (account_id, full_name, student_no)
        select ${accountId}, '学生' || place, place::text from generate_series(1, ${STUDENTS}::int) place returning id)
      insert into class_memberships (class_id, class_type, student_id) select ${classId}, 'CLASS', id from pupils`);
    // The index runs from 1 to 60 but the array has three entries, so about 57 of 60 picks are
    // null and become PRESENT. The days start 199 before today and include both ends, which makes
    // 200.
    await db.execute(sql`
      insert into attendance_records (class_id, attendance_date, session_key, student_id, status, recorded_by)
      select class_id, day, session, student_id, coalesce((array['LATE', 'LEAVE', 'ABSENT'])[1 + floor(random() * 60)::int], 'PRESENT'), ${userId}
      from class_memberships, unnest(array['morning', 'afternoon', 'evening']) session,
        generate_series(${addCalendarDays(today, 1 - DAYS)}::date, ${today}::date, '1 day') day
      where class_id = ${classId}`);
  }
  // Comes after the inserts, so that it covers the rows they have added.
  await vacuum(db);
  signInAs(service, teacher);
}

/**
 * Every measurement brings the same setup, so each can also run alone or first.
 */
const measure = (name: string, work: () => Promise<unknown>) =>
  bench(name, async () => void (await work()), { setup: fillSchool, iterations: 100 });

const { startDate } = attendanceTrendRange(today);
measure('a roll', () => fetchAttendanceSession(classId, today, 'morning'));
measure('the exceptions of a day', () => fetchAttendanceExceptions(classId, today));
measure('the ranking of a week', () => fetchAttendanceAttention(classId));
measure('the trend of eight weeks', () => fetchAttendanceHealth(classId, startDate, today));
measure('the roster with its last seven days', () => getRosterOverview(classId, DEFAULT_COCKPIT_QUERY));

let turn = 0;
measure('a roll read and saved, every mark changed', async () => {
  // Turns 0, 1, 2 give PRESENT, LATE, PRESENT. With the same status each time, saveRoll would find
  // equal marks and write nothing.
  const status = turn++ % 2 ? 'LATE' : 'PRESENT';
  // Read anew each time, because a changed mark is accepted only with the version that stands.
  const roll = await fetchAttendanceSession(classId, today, 'evening');
  const rows = buildAllAttendanceMarks(roll.map((row) => ({ ...row, status })));
  await submitAttendanceBatch({ classId, date: today, sessionKey: 'evening', rows }, randomUuidV4());
});
