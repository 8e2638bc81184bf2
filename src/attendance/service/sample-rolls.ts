/*
 * Fills the attendance table with invented rolls for every class. sampleRolls lists the calls
 * once, marksOf turns them into the marks of one student, and each class is stored with a single
 * insert. The calls must stay in the order of time, since an illness is carried from one to the
 * next.
 */
import { asc, eq, sql } from 'drizzle-orm';
import type { SamplePeople } from '#core/service/sample.ts';
import { addCalendarDays, calendarDaysUpTo, mondayOf, shanghaiToday } from '#core/time/school-dates.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { drawer } from '#roster/service/sample.ts';
import { classes, classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type EnrollmentStatus, isAway } from '../model/attendance-row.ts';

const WEEKS = 8;
const SESSIONS = { morning: '07:46', afternoon: '14:02' };
const REASONS = ['感冒发烧', '病假，家长已来电', '事假，家长已来电', '去医院复查'];

/** Eight weeks of rolls in every class, the last one this morning's. */
export async function sampleRolls(db: Db, { lin }: SamplePeople) {
  const today = shanghaiToday();
  // Seven weeks back and then to the Monday, so that the current week is the eighth.
  const monday = mondayOf(addCalendarDays(today, -7 * (WEEKS - 1)));
  // Monday plus five is Saturday, so Monday to Friday pass. Dates written as year, month and day
  // compare correctly as text.
  const isSchoolDay = (day: string) => day >= monday && day < addCalendarDays(mondayOf(day), 5);
  // On a Sunday the first Monday lies 55 days back, so 56 days up to yesterday are enough; the
  // filter drops what is earlier.
  const days = calendarDaysUpTo(addCalendarDays(today, -1), 7 * WEEKS).filter(isSchoolDay);
  const calls = [
    ...days.flatMap((day) => Object.keys(SESSIONS).map((session) => ({ day, session }))),
    { day: today, session: 'morning' },
  ];
  for (const [place, { id }] of (
    await db.select({ id: classes.id }).from(classes).orderBy(asc(classes.code))
  ).entries()) {
    const members = await db
      .select({ id: students.id, enrollment: students.enrollmentStatus })
      .from(classMemberships)
      .innerJoin(students, eq(students.id, classMemberships.studentId))
      .where(isInClass(id))
      .orderBy(asc(students.studentNo));
    // Gives each student a seed of their own as long as no class has more than 100: place 2, index
    // 5 makes 205.
    const marks = members.flatMap((member, index) => marksOf(member, calls, place * 100 + index));
    // If this runs before today's call time, least keeps updated_at from lying in the future.
    await db.execute(sql`
      insert into attendance_records
        (class_id, attendance_date, session_key, student_id, status, note, enrollment_status, recorded_by, updated_at)
      select ${id}, day, session, student, status, note, enrollment, ${lin.userId}, least(now(), at)
      from jsonb_to_recordset(${JSON.stringify(marks)}) as mark
        (day date, session text, student uuid, status text, note text, enrollment text, at timestamptz)`);
  }
}

type Call = { day: string; session: string };
type Member = { id: string; enrollment: EnrollmentStatus | null };

/** Most come, some are often late, and who falls ill is away for some days. Who isn't expected has no mark. */
function marksOf({ id, enrollment }: Member, calls: Call[], seed: number) {
  if (isAway({ enrollmentStatus: enrollment })) return [];
  const draw = drawer(seed * 7919 + 17);
  // Drawn once for each student: about 12 in 100 are late on 12% of mornings, the rest on 0.8%.
  const lateness = draw.chance(0.12) ? 0.12 : 0.008;
  let away = { rolls: 0, note: '' };
  return calls.map(({ day, session }) => {
    // Nobody falls ill again while still away. The length counts rolls, not days, and the note is
    // picked once for all of them.
    if (away.rolls === 0 && draw.chance(0.004)) away = { rolls: 1 + draw.below(6), note: draw.pick(REASONS) };
    const mark = () => {
      if (away.rolls > 0) return { status: 'LEAVE', note: away.note };
      if (session === 'morning' && draw.chance(lateness))
        return { status: 'LATE', note: `校门签到 08:0${draw.below(10)}` };
      return draw.chance(0.0015) ? { status: 'ABSENT', note: '未到校，已联系家长' } : { status: 'PRESENT' };
    };
    const marked = {
      day,
      session,
      student: id,
      enrollment,
      at: `${day}T${SESSIONS[session as 'morning']}+08:00`,
      ...mark(),
    };
    // Counted down after the mark, so 3 gives LEAVE now and in the next two rolls. Below zero the
    // test for 0 above would never hold again.
    away.rolls = Math.max(0, away.rolls - 1);
    return marked;
  });
}
