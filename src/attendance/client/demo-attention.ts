/*
 * Works out a ranking of students and the marks behind it from seven days of demo rolls. Both
 * exports start from the same flat list of marks, built anew on each call, so the counts in the
 * ranking agree with the rows of the detail.
 */
import { DEMO_CLASS_ID } from '#core/guest/demo-class.ts';
import { demoAttendanceRoster } from '#core/guest/demo-data.ts';
import { calendarDaysFrom } from '#core/time/school-dates.ts';
import type { AttentionDetailRecord, AttentionEntry } from '../contract/insights.ts';
import { countAttendanceStatuses, exceptionWeight, isException } from '../model/attendance-status.ts';

// What a guest sees of the demo class, worked out of its rolls as the service does it for others.

function demoMarks() {
  // One roll a day: days 0, 2, 4 and 6 are mornings, the others afternoons.
  return calendarDaysFrom('2026-08-01', 7).flatMap((attendanceDate, day) => {
    const sessionKey = day % 2 === 0 ? 'morning' : 'afternoon';
    return demoAttendanceRoster(DEMO_CLASS_ID, attendanceDate).map((row) => ({ ...row, attendanceDate, sessionKey }));
  });
}

export function demoAttentionRanking(): AttentionEntry[] {
  const marks = demoMarks();
  // A later mark replaces an earlier one, so name and enrollment are those of the student's last
  // day.
  const students = new Map(marks.map((mark) => [mark.studentId, mark]));
  return [...students.values()]
    .map(({ studentId, fullName, enrollmentStatus }) => {
      const own = marks.filter((mark) => mark.studentId === studentId);
      const { LATE: lateCount, LEAVE: leaveCount, ABSENT: absentCount } = countAttendanceStatuses(own);
      // The index is the weight per roll, to two decimals: a weight of 2 over 7 rolls gives 0.29.
      // `own` holds at least the mark that put the student in the map, so the divisor is never 0.
      const weight = exceptionWeight({ lateCount, leaveCount, absentCount });
      return {
        studentId,
        fullName,
        enrollmentStatus,
        anomalyIndex: Math.round((weight / own.length) * 100) / 100,
        sessionCount: own.length,
        exceptionCount: lateCount + leaveCount + absentCount,
        lateCount,
        leaveCount,
        absentCount,
      };
    })
    .sort(
      (a, b) =>
        b.anomalyIndex - a.anomalyIndex || b.exceptionCount - a.exceptionCount || a.fullName.localeCompare(b.fullName),
    );
}

/**
 * The marks come oldest first, so reversing them puts the newest on top. An unknown student gets
 * an empty list.
 */
export function demoAttentionDetail(studentId: string): AttentionDetailRecord[] {
  return demoMarks()
    .flatMap(({ status, attendanceDate, sessionKey, note, recordId, version, ...mark }) =>
      mark.studentId === studentId && isException(status)
        ? [{ attendanceDate, sessionKey, status, note, recordId, version }]
        : [],
    )
    .reverse();
}
