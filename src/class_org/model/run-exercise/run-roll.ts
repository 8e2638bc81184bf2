import { calendarDaysBetween, mondayOf } from '#core/time/school-dates.ts';
import type { LeavePlan } from '../../contract/leave-plans.ts';
import type { RunRoll } from './run-records.ts';
import type { RunExemption, RunExerciseSettings } from './run-settings.ts';

/** What the run needs to know of a student. */
export interface Runner {
  id: string;
  fullName: string;
  studentNo: string;
  enrollmentStatus: string | null;
}

export const isRunDay = ({ days }: Pick<RunExerciseSettings, 'days'>, date: string): boolean =>
  days.includes(calendarDaysBetween(mondayOf(date), date) + 1);

/** Of the student, on this day. */
export const findActiveExemption = (exemptions: readonly RunExemption[], id: string, date: string) =>
  exemptions.find(({ studentId, until }) => studentId === id && (until === null || date <= until));

/** Who is on leave by a plan of the parents, for a long time, or by this morning's roll call. */
export function collectLeaveStudentIds(
  students: readonly Runner[],
  leavePlans: readonly LeavePlan[],
  morningLeaveIds: readonly string[],
  date: string,
): Set<string> {
  const planned = leavePlans.filter(
    ({ status, startDate, endDate }) => status === 'ACTIVE' && startDate <= date && date <= endDate,
  );
  const longLeave = students.filter(({ enrollmentStatus }) => enrollmentStatus === 'LONG_LEAVE');
  return new Set([...planned.map(({ studentId }) => studentId), ...longLeave.map(({ id }) => id), ...morningLeaveIds]);
}

/** How the roll of a day begins. */
export function defaultRunRoll(
  students: readonly Runner[],
  leaveIds: ReadonlySet<string>,
  exemptions: readonly RunExemption[],
  date: string,
): RunRoll {
  const markOf = ({ id, enrollmentStatus }: Runner) => {
    if (findActiveExemption(exemptions, id, date)) return 'EXEMPT';
    return leaveIds.has(id) || enrollmentStatus === 'LONG_LEAVE' ? 'LEAVE' : 'PRESENT';
  };
  return Object.fromEntries(students.map((student) => [student.id, markOf(student)]));
}
