import type { AssignmentState, CheckinTask, TaskStats, TaskSubmission } from '../contract/checkin.ts';
import { isChainCheckinTask } from './chain-checkin.ts';
import { taskStats } from './task-stats.ts';

type Task = Pick<CheckinTask, 'taskType' | 'description'>;

/** The student has done it, and it counts. */
export const isSubmissionFilled = ({ status }: Pick<TaskSubmission, 'status'>) =>
  status === 'SUBMITTED' || status === 'APPROVED';

/** Of an ordinary task only what deviates is recorded. */
export const stateOf = ({ taskType }: Task, { assignmentStatus }: TaskSubmission): AssignmentState =>
  assignmentStatus ?? (taskType === 'TASK' ? 'COMPLETED' : 'UNRECORDED');

const isDone = (task: Task, row: TaskSubmission) =>
  isChainCheckinTask(task) ? isSubmissionFilled(row) : stateOf(task, row) === 'COMPLETED';

/** The task's figures as the rows have them, also while they are on their way to the service. */
export const statsOf = (task: Task, rows: readonly TaskSubmission[]): TaskStats =>
  taskStats(rows.length, rows.filter((row) => isDone(task, row)).length);

export const nameOf = ({ student }: Pick<TaskSubmission, 'student'>, fallback = '未命名学生') =>
  student?.name?.trim() || fallback;
