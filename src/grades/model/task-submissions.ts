import type { AssignmentState, CheckinTask, TaskStats, TaskSubmission } from '../contract/checkin.ts';
import { taskStats } from './task-stats.ts';

/** The student has done it, and it counts. */
export const isSubmissionFilled = ({ status }: Pick<TaskSubmission, 'status'>) =>
  status === 'SUBMITTED' || status === 'APPROVED';

/** Of an ordinary task only what deviates is recorded. */
export const stateOf = (
  { taskType }: Pick<CheckinTask, 'taskType'>,
  { assignmentStatus }: TaskSubmission,
): AssignmentState => assignmentStatus ?? (taskType === 'TASK' ? 'COMPLETED' : 'UNRECORDED');

/** The task's figures as the rows have them, also while they are on their way to the service. */
export const statsOf = (rows: readonly TaskSubmission[], isDone: (row: TaskSubmission) => boolean): TaskStats =>
  taskStats(rows.length, rows.filter(isDone).length);

/** A list that was read while a student was being saved may come after the answer: what is shown is newer then. */
export function withoutOlder(read: readonly TaskSubmission[], shown: readonly TaskSubmission[] = []): TaskSubmission[] {
  const shownById = new Map(shown.map((row) => [row.studentId, row]));
  return read.map((row) => {
    const known = shownById.get(row.studentId) ?? row;
    return row.version < known.version || row.assignmentVersion < known.assignmentVersion ? known : row;
  });
}

export const nameOf = ({ student }: Pick<TaskSubmission, 'student'>, fallback = '未命名学生') =>
  student?.name?.trim() || fallback;
