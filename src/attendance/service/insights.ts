/*
 * Reads a class's attendance records and turns them into lists of exceptions, daily health figures
 * and a ranking of students. The queries share columns, counts and the test for an exception, all
 * built once at the top, so a change there reaches several results. Session order and the order of
 * the ranking are made in code after the query. The health of a day is weighed in SQL and the
 * ranking in code, so both have to use the same weights to agree.
 */
import { and, between, eq, inArray, ne, sql } from 'drizzle-orm';
import { compareNames } from '#core/name-order.ts';
import { todayIn } from '#core/service/catalogue.ts';
import { calendarDaysUpTo } from '#core/time/school-dates.ts';
import { tellApart } from '#roster/model/student-names.ts';
import { sortStudents } from '#roster/model/student-order.ts';
import { isInClass } from '#roster/service/in-class.ts';
import { namesInClasses } from '#roster/service/students.ts';
import { classMemberships, students } from '#roster/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { compareSessions } from '../model/attendance-sessions.ts';
import {
  countedExceptions,
  EXCEPTION_WEIGHTS,
  type ExceptionCounts,
  exceptionStatuses,
  exceptionWeight,
} from '../model/attendance-status.ts';
import { attendanceRecords } from './tables.ts';

const ATTENTION_DAYS = 7;

/**
 * The class column is renamed because the functions below take a parameter classId, which would
 * hide it.
 */
const { classId: ofClass, date, sessionKey, studentId, status, enrollmentStatus } = attendanceRecords;
/**
 * The filter lets one grouped row carry all three counts. Postgres returns a count as bigint,
 * which arrives as text, hence the conversion. The alias is needed where the counts sit in a
 * subquery and are read from outside.
 */
const countOf = (counted: (typeof exceptionStatuses)[number], name: string) =>
  sql`count(*) filter (where ${status} = ${counted})`.mapWith(Number).as(name);
/**
 * With satisfies, a count added to ExceptionCounts doesn't compile until it is queried here too.
 */
const exceptionCounts = {
  lateCount: countOf('LATE', 'late_count'),
  leaveCount: countOf('LEAVE', 'leave_count'),
  absentCount: countOf('ABSENT', 'absent_count'),
} satisfies Record<keyof ExceptionCounts, unknown>;
const isException = inArray(status, [...exceptionStatuses]);

/** The sessions of a day that hold records. */
export async function listSessions(db: Db, classId: string, day: string): Promise<string[]> {
  const rows = await db
    .selectDistinct({ sessionKey })
    .from(attendanceRecords)
    .where(and(eq(ofClass, classId), eq(date, day)));
  return rows.map((row) => row.sessionKey).sort(compareSessions);
}

/** Who was late, on leave or absent on a day, session by session. */
export async function listExceptions(db: Db, classId: string, day: string) {
  const rows = await db
    .select({
      studentId,
      studentNo: students.studentNo,
      fullName: students.fullName,
      status,
      enrollmentStatus,
      note: attendanceRecords.note,
      sessionKey,
      recordId: attendanceRecords.id,
      version: attendanceRecords.version,
    })
    .from(attendanceRecords)
    .innerJoin(students, eq(students.id, studentId))
    .where(and(eq(ofClass, classId), eq(date, day), isException));
  // The names of the class are looked up only when there is something to name. A student who isn't
  // among them keeps the full name from the query.
  const names = rows.length > 0 ? await namesInClasses(db, [classId]) : undefined;
  // The second sort is stable, so students stay in the order of their numbers within each session.
  // The number was selected for this alone and is dropped afterwards.
  return sortStudents(rows, 'STUDENT_NO', 'ASC')
    .sort((a, b) => compareSessions(a.sessionKey, b.sessionKey))
    .map(({ studentNo: _, ...row }) => ({ ...row, fullName: names?.get(row.studentId) ?? row.fullName }));
}

/**
 * How well the class came to school on each day on which a roll was called. Who was not expected, being suspended or on
 * long leave, is among the counts but makes the day no worse.
 */
export async function attendanceHealth(db: Db, classId: string, range: { startDate: string; endDate: string }) {
  // Goes by the enrolment status stored with the record, not the student's present one. Null
  // counts as expected.
  const isExpected = sql`(${enrollmentStatus} is null or ${enrollmentStatus} = 'ATTENDING')`;
  // The weights travel as parameters without a type of their own; the cast makes the case
  // expression an integer that sum accepts.
  const weights = exceptionStatuses.map((one) => sql`when ${one} then ${EXCEPTION_WEIGHTS[one]}::int`);
  // A status without a branch, such as PRESENT, gives null, which sum skips.
  const weight = sql`case ${status} ${sql.join(weights, sql` `)} end`;
  // A student is expected once a day however many sessions there were, while the weights of all
  // sessions add up. On a day without weighed marks sum gives null, which coalesce turns into 0.
  const days = await db
    .select({
      date,
      expectedCount: sql`count(distinct ${studentId}) filter (where ${isExpected})`.mapWith(Number),
      ...exceptionCounts,
      weight: sql`coalesce(sum(${weight}) filter (where ${isExpected}), 0)`.mapWith(Number),
    })
    .from(attendanceRecords)
    .where(and(eq(ofClass, classId), between(date, range.startDate, range.endDate), ne(status, 'VOID')))
    .groupBy(date)
    .orderBy(date);
  // The index can exceed 1, so the score is held at 0 from below: weight 2 over 3 expected gives
  // 0.67 and 33, weight 5 over 1 gives 5 and 0. If nobody was expected, the index is 0 and the
  // score 100.
  return days.map(({ weight, ...day }) => {
    const healthIndex = day.expectedCount > 0 ? weight / day.expectedCount : 0;
    return { ...day, healthIndex, healthScore: Math.round(100 - Math.min(100, 100 * healthIndex)) };
  });
}

/**
 * Today is taken in the time zone of the account, so the window doesn't shift with the clock of
 * the server. Both ends belong to it.
 */
const recentDays = ({ account }: AccountContext) => {
  const days = calendarDaysUpTo(todayIn(account.timeZone), ATTENTION_DAYS);
  return between(date, days[0] as string, days.at(-1) as string);
};

/** Every student of the class, whoever needs attention most first; nobody as long as no roll was called. */
export async function attendanceAttention(db: Db, ctx: AccountContext, classId: string) {
  // Void marks are left out before sessions are counted, so a session with nothing but void marks
  // doesn't count as one.
  const isCounted = and(eq(ofClass, classId), recentDays(ctx), ne(status, 'VOID'));
  // Counts the sessions of the class, not of a student. Everybody is divided by the same number,
  // including somebody who has no mark in some of them.
  const sessionCount = await db.$count(
    db.selectDistinct({ date, sessionKey }).from(attendanceRecords).where(isCounted).as('sessions'),
  );
  if (sessionCount === 0) return [];
  // Holds a row only for students with an exception. The left join below keeps the others, with
  // null counts.
  const exceptions = db
    .select({ studentId, ...exceptionCounts })
    .from(attendanceRecords)
    .where(and(isCounted, isException))
    .groupBy(studentId)
    .as('exceptions');
  const rows = await db
    .select({
      studentId: students.id,
      studentNo: students.studentNo,
      fullName: students.fullName,
      enrollmentStatus: students.enrollmentStatus,
      lateCount: exceptions.lateCount,
      leaveCount: exceptions.leaveCount,
      absentCount: exceptions.absentCount,
    })
    .from(classMemberships)
    .innerJoin(students, eq(students.id, classMemberships.studentId))
    .leftJoin(exceptions, eq(exceptions.studentId, students.id))
    .where(isInClass(classId));
  // The rows still carry the student number when tellApart gets them; it is dropped only after
  // that. Equal indexes are ordered by the number of exceptions, then by name.
  return tellApart(rows)
    .map(({ lateCount, leaveCount, absentCount, studentNo: _, ...student }) => {
      // Null means no exception in these days. With weights 1 and 5, one late mark and one absence
      // over 3 sessions give an index of 6 / 3 = 2.
      const counts = { lateCount: lateCount ?? 0, leaveCount: leaveCount ?? 0, absentCount: absentCount ?? 0 };
      const exceptionCount = countedExceptions(counts).reduce((sum, { count }) => sum + count, 0);
      return {
        ...student,
        ...counts,
        exceptionCount,
        sessionCount,
        anomalyIndex: exceptionWeight(counts) / sessionCount,
      };
    })
    .sort(
      (a, b) =>
        b.anomalyIndex - a.anomalyIndex || b.exceptionCount - a.exceptionCount || compareNames(a.fullName, b.fullName),
    );
}

/** The exceptions of one student behind that ranking, the latest first. */
export async function studentExceptions(db: Db, ctx: AccountContext, classId: string, id: string) {
  const rows = await db
    .select({
      attendanceDate: date,
      sessionKey,
      status,
      note: attendanceRecords.note,
      recordId: attendanceRecords.id,
      version: attendanceRecords.version,
    })
    .from(attendanceRecords)
    .where(and(eq(ofClass, classId), eq(studentId, id), recentDays(ctx), isException));
  // Both comparisons have b before a, which puts the latest day first and, within a day, the
  // latest session.
  return rows.sort(
    (a, b) => b.attendanceDate.localeCompare(a.attendanceDate) || compareSessions(b.sessionKey, a.sessionKey),
  );
}
