import { and, between, eq, ne } from 'drizzle-orm';
import type { AttendanceDayStatus } from '#roster/contract/roster-overview.ts';
import type { RosterSection } from '#roster/service/roster-overview.ts';
import type { Db } from '#service/database/db.ts';
import { nullIfForbidden } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { isAway } from '../model/attendance-row.ts';
import { compareSessions, shortSessionLabel } from '../model/attendance-sessions.ts';
import { attendanceCellStatusLabel, isException, isPresent } from '../model/attendance-status.ts';
import { openFollowups } from './followups/open-followups.ts';
import { graver } from './student-days.ts';
import { attendanceRecords } from './tables.ts';

/** The last days of each student, and who is there today: each counts by the gravest mark, as the rows show it. */
export async function attendanceSection(
  db: Db,
  _ctx: AccountContext,
  classId: string,
  days: string[],
  ofOne?: string,
): Promise<RosterSection> {
  // These are the bounds of the query, and both days are included.
  const [first = '', today = ''] = [days[0], days.at(-1)];
  const marks = await db
    .select({
      studentId: attendanceRecords.studentId,
      date: attendanceRecords.date,
      sessionKey: attendanceRecords.sessionKey,
      status: attendanceRecords.status,
      enrollmentStatus: attendanceRecords.enrollmentStatus,
      updatedAt: attendanceRecords.updatedAt,
    })
    .from(attendanceRecords)
    .where(
      and(
        eq(attendanceRecords.classId, classId),
        between(attendanceRecords.date, first, today),
        ne(attendanceRecords.status, 'VOID'),
        ofOne ? eq(attendanceRecords.studentId, ofOne) : undefined,
      ),
    );

  // By student, then by day. A student or a day without a valid mark has no entry, which is read
  // as NO_RECORD further down.
  const gravest = new Map<string, Map<string, AttendanceDayStatus>>();
  const updatedAt = new Map<string, Date>();
  for (const mark of marks) {
    const ofStudent = gravest.get(mark.studentId) ?? new Map<string, AttendanceDayStatus>();
    gravest.set(mark.studentId, ofStudent);
    // Folds the sessions of a day into one status, so the order in which the rows arrive doesn't
    // matter.
    ofStudent.set(mark.date, graver(ofStudent.get(mark.date), mark.status as AttendanceDayStatus));
    // The latest change on any of the days, not just today. A student's first mark is compared
    // with 0 and so is always taken.
    if (mark.updatedAt > (updatedAt.get(mark.studentId) ?? 0)) updatedAt.set(mark.studentId, mark.updatedAt);
  }

  const calledToday = marks.filter(({ date }) => date === today);
  // One status for each student marked today; the others drop out. If 50 of 55 have a mark, the
  // total is 50.
  const marksOfToday = [...gravest.values()].flatMap((ofStudent) => ofStudent.get(today) ?? []);
  // These are marks, not students: who is late in the morning and absent in the afternoon appears
  // twice here and once in missed. Marks of students who were away by their stored enrollment
  // status don't count.
  const misses = calledToday.filter((mark) => isException(mark.status) && !isAway(mark));
  const missed = new Set(misses.map(({ studentId }) => studentId));
  // Names each missed session of today in the order of the sessions, joined by a comma.
  const inWords = (studentId: string) =>
    misses
      .filter((mark) => mark.studentId === studentId)
      .sort((a, b) => compareSessions(a.sessionKey, b.sessionKey))
      .map((mark) => `${shortSessionLabel(mark.sessionKey)}${attendanceCellStatusLabel(mark.status)}`)
      .join('，');

  return {
    source: 'ATTENDANCE',
    summary:
      marksOfToday.length > 0
        ? {
            attendance: {
              state: 'READY',
              value: marksOfToday.filter((status) => status !== 'NO_RECORD' && isPresent(status)).length,
              total: marksOfToday.length,
            },
          }
        : undefined,
    todo:
      missed.size > 0
        ? {
            id: 'attendance',
            kind: 'ATTENDANCE',
            title: '今日考勤需要处理',
            count: missed.size,
            deepLink: `/class/attendance?classId=${classId}`,
          }
        : undefined,
    // EMPTY depends on all marks loaded, not on this student's. In a class with marks, a student
    // without any is READY and shows NO_RECORD on each day.
    ofStudent: (studentId) => ({
      row: {
        attendanceState: marks.length > 0 ? 'READY' : 'EMPTY',
        attendanceDays: days.map((date) => ({ date, status: gravest.get(studentId)?.get(date) ?? 'NO_RECORD' })),
      },
      attention: missed.has(studentId)
        ? {
            kind: 'ATTENDANCE_EXCEPTION',
            title: '今日考勤异常',
            reason: inWords(studentId),
            occurredAt: updatedAt.get(studentId),
            deepLink: `/class/attendance?classId=${classId}&date=${today}`,
          }
        : undefined,
      updatedAt: updatedAt.get(studentId),
    }),
  };
}

/**
 * The numbers are null and not 0, because 0 would say that nothing is left to do.
 */
const NO_FOLLOWUPS: RosterSection = {
  source: 'FOLLOWUP',
  summary: { followups: { state: 'FORBIDDEN', value: null, total: null } },
  ofStudent: () => ({ row: { followupState: 'FORBIDDEN' } }),
};

/** What is still to be done for each student, as far as the asker may see it. */
export async function followupSection(
  db: Db,
  ctx: AccountContext,
  classId: string,
  days: string[],
): Promise<RosterSection> {
  // A null turns into the FORBIDDEN section, so the caller still gets an answer. An empty list is
  // not null and goes on as READY with zeros.
  const open = await openFollowups(db, ctx, classId).catch(nullIfForbidden);
  if (!open) return NO_FOLLOWUPS;
  // A follow-up about three students counts once here, but in the row of each of the three below.
  const due = open.filter(({ isDue }) => isDue).length;
  return {
    source: 'FOLLOWUP',
    summary: { followups: { state: 'READY', value: due, total: open.length } },
    todo:
      due > 0
        ? {
            id: 'followups',
            kind: 'FOLLOWUP',
            title: '我的跟进事项待处理',
            count: due,
            deepLink: `/class/followups?classId=${classId}`,
          }
        : undefined,
    ofStudent: (studentId) => {
      const own = open.filter(({ studentIds }) => studentIds.includes(studentId));
      // With three due, others holds two and the title says 3. With one, the title depends on
      // whether its date is today. With none, first is undefined and so is the attention.
      const [first, ...others] = own.filter(({ isDue }) => isDue);
      return {
        row: { followupState: 'READY', openFollowupCount: own.length },
        attention: first && {
          kind: 'FOLLOWUP_DUE',
          title:
            others.length > 0
              ? `${others.length + 1} 件跟进到期`
              : first.dueDate === days.at(-1)
                ? '跟进今天到期'
                : '跟进已逾期',
          reason: first.description,
          occurredAt: first.updatedAt,
          sourceId: first.id,
          deepLink: `/class/followups?classId=${classId}&focusId=${first.id}`,
        },
        updatedAt: own.map(({ updatedAt }) => updatedAt).sort((a, b) => Number(b) - Number(a))[0],
      };
    },
  };
}
