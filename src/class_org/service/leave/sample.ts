/*
 * Inserts five plans of leave for a sample class and then marks the attendance records they cover.
 * The update reads the plans from the table, so it has to follow the insert.
 */
import { sql } from 'drizzle-orm';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import type { SampleClass } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { leavePlans } from '../tables.ts';

/** Days from today. */
const PLANS = [
  { place: 11, from: -1, to: 1, reason: '发烧，在家休息' },
  { place: 23, from: 2, to: 3, reason: '参加市青少年编程比赛' },
  { place: 30, from: 5, to: 5, reason: '牙齿矫正复诊' },
  { place: 8, from: -9, to: -8, reason: '家中有事' },
  { place: 19, from: 1, to: 1, reason: '门诊复查', status: 'CANCELED' as const },
];

/** Plans of leave, and in the rolls that were called on these days the students are on leave. */
export async function sampleLeave(db: Db, { classId, teacherId, studentIds }: SampleClass) {
  const day = (offset: number) => addCalendarDays(shanghaiToday(), offset);
  // A plan without a status takes the table's default, ACTIVE. Place 30 is the highest, so the
  // class needs at least 31 students.
  await db.insert(leavePlans).values(
    PLANS.map(({ place, from, to, ...plan }) => ({
      ...plan,
      studentId: studentIds[place] as string,
      startDate: day(from),
      endDate: day(to),
      setByUserId: teacherId,
    })),
  );
  // `between` includes both ends. Only existing records change, and the cancelled plan changes
  // none.
  await db.execute(sql`
    update attendance_records set status = 'LEAVE', note = plan.reason
    from leave_plans plan
    where class_id = ${classId} and attendance_records.student_id = plan.student_id and plan.status = 'ACTIVE'
      and attendance_date between plan.start_date and plan.end_date`);
}
