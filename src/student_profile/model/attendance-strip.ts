import type { AttendanceHealthDay } from '#attendance/contract/insights.ts';
import type { MarkableStatus } from '#attendance/model/attendance-status.ts';

interface StripDay {
  date: string;
  status: string;
}

const SCORES: Record<MarkableStatus, number> = { PRESENT: 100, LATE: 70, LEAVE: 45, ABSENT: 0 };

/** The days of one student as those of a class of one. Days without a roll are left out. */
export const toAttendanceHealthDays = (days: readonly StripDay[]): AttendanceHealthDay[] =>
  days.flatMap(({ date, status: code }) => {
    const status = code.toUpperCase();
    if (!date || status === 'NO_RECORD') return [];
    const healthScore = SCORES[status as MarkableStatus] ?? 0;
    return {
      date,
      expectedCount: 1,
      lateCount: Number(status === 'LATE'),
      leaveCount: Number(status === 'LEAVE'),
      absentCount: Number(status === 'ABSENT' || status === 'UNKNOWN'),
      healthIndex: 100 - healthScore,
      healthScore,
    };
  });

/** Today, or the last day there is when this computer is behind. */
export const attendanceStripEndDate = (days: readonly StripDay[], today: string): string =>
  days.reduce((last, { date }) => (/^\d{4}-\d{2}-\d{2}$/.test(date) && date > last ? date : last), today);
