import { HOMEWORK_STATUS_CYCLE } from '#roster/model/homework-status.ts';
import { namesById } from '#roster/model/student-names.ts';
import type { AssignmentState, CheckinTask, TaskStats, TaskSubmission } from '../contract/checkin.ts';
import { isChainCheckinTask } from './chain-checkin.ts';
import { taskStats } from './task-stats.ts';

/** The student has done it, and it counts. */
export const isSubmissionFilled = ({ status }: Pick<TaskSubmission, 'status'>) =>
  status === 'SUBMITTED' || status === 'APPROVED';

type KindOfTask = Pick<CheckinTask, 'taskType' | 'description'>;

/** Of an ordinary task only what deviates is recorded; in a chain check-in the student has confirmed, or not. */
export function stateOf(task: KindOfTask, row: Pick<TaskSubmission, 'status' | 'assignmentStatus'>): AssignmentState {
  if (isChainCheckinTask(task)) return isSubmissionFilled(row) ? 'COMPLETED' : 'UNRECORDED';
  return row.assignmentStatus ?? (task.taskType === 'TASK' ? 'COMPLETED' : 'UNRECORDED');
}

/** What a press makes of it. */
export const nextState = (task: KindOfTask, state: AssignmentState): AssignmentState =>
  isChainCheckinTask(task) && state === 'COMPLETED' ? 'UNRECORDED' : HOMEWORK_STATUS_CYCLE[state];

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

/** Of all who have the task, by id: namesakes are told apart. */
export const namesOf = (rows: readonly TaskSubmission[], numbers?: 'WHOLE' | 'LAST_DIGITS') =>
  namesById(
    rows.map((row) => ({ id: row.studentId, fullName: nameOf(row), studentNo: row.student?.studentNo })),
    numbers,
  );
