/*
 * Turns the status, type and times of homework tasks into the words shown for them and decides
 * which filter a task falls under. It also moves tasks on without reading them again:
 * `latestStart` finds the newest start that has come, and `startedBy` applies it to a single task.
 */
import type { CheckinMode, CheckinTask, TaskStatus } from '../contract/checkin.ts';

export const TASK_BOARD_FILTERS = ['全部', '进行中', '已结束', '草稿'] as const;
export type TaskBoardFilter = (typeof TASK_BOARD_FILTERS)[number];

/**
 * Several statuses share a filter: a task that hasn't started is listed under 进行中, an archived one
 * under 已结束.
 */
const TASK_STATUSES: Record<TaskStatus, { label: string; group: TaskBoardFilter }> = {
  DRAFT: { label: '已撤回', group: '草稿' },
  NOT_STARTED: { label: '待开始', group: '进行中' },
  IN_PROGRESS: { label: '进行中', group: '进行中' },
  ENDED: { label: '已结束', group: '已结束' },
  ARCHIVED: { label: '已归档', group: '已结束' },
};

/**
 * Only the label of archived homework differs; its filter stays that of the status.
 */
export const taskStatusLabel = ({ status, taskType }: Pick<CheckinTask, 'status' | 'taskType'>): string =>
  taskType === 'ASSIGNMENT' && status === 'ARCHIVED' ? '已提交' : TASK_STATUSES[status].label;

export const isInFilter = ({ status }: Pick<CheckinTask, 'status'>, filter: TaskBoardFilter): boolean =>
  filter === '全部' || TASK_STATUSES[status].group === filter;

export const SUBMISSION_MODE_LABELS: Record<CheckinMode, string> = {
  ONE_CLICK: '一键确认',
  TEXT: '文字提交',
  IMAGE: '图片提交',
};

const startOf = ({ startsAt }: Pick<CheckinTask, 'startsAt'>) => Date.parse(startsAt);

/** The latest start that has come since the tasks were read; 0 when none has. */
export const latestStart = (tasks: readonly CheckinTask[], now: Date): number =>
  tasks.reduce((latest, task) => {
    // A start that can't be parsed is NaN, and the comparison is then false: such a task never
    // begins here.
    const hasCome = task.status === 'NOT_STARTED' && startOf(task) <= now.getTime();
    return hasCome ? Math.max(latest, startOf(task)) : latest;
  }, 0);

/** The task as it is once that start has come. */
export const startedBy = (task: CheckinTask, start: number): CheckinTask =>
  task.status === 'NOT_STARTED' && startOf(task) <= start ? { ...task, status: 'IN_PROGRESS' } : task;

/** Empty for what is no homework. */
export function assignmentTypeLabel({ taskType, assignmentType }: Pick<CheckinTask, 'taskType' | 'assignmentType'>) {
  if (taskType !== 'ASSIGNMENT') return '';
  return assignmentType === 'ELECTRONIC' ? '电子' : '实体';
}

/**
 * No time zone is given, so times appear in that of the device. `h23` writes midnight as 00.
 */
const shortTime = new Intl.DateTimeFormat('zh-CN', {
  month: 'numeric',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
});

/** As 8/20 09:05; what is no time stays as it is. */
export function formatTaskTime(time: string): string {
  // `format` throws a RangeError for an invalid date, so that is checked first.
  const instant = new Date(time);
  return Number.isNaN(instant.getTime()) ? time : shortTime.format(instant);
}

export const taskPeriod = ({ startsAt, dueAt }: Pick<CheckinTask, 'startsAt' | 'dueAt'>) =>
  `${formatTaskTime(startsAt)} — ${formatTaskTime(dueAt)}`;

/**
 * NaN is falsy, so an unreadable creation time falls back to the start, and then to 0.
 */
const creationTime = ({ createdAt, startsAt }: Pick<CheckinTask, 'createdAt' | 'startsAt'>) =>
  Date.parse(createdAt) || Date.parse(startsAt) || 0;

/** The first of those that were made last. */
export function latestCreatedTask<Task extends Pick<CheckinTask, 'createdAt' | 'startsAt'>>(tasks: readonly Task[]) {
  // The strict comparison keeps the earlier entry when two times are equal. An empty list gives
  // undefined.
  return tasks.reduce<Task | undefined>(
    (latest, task) => (!latest || creationTime(task) > creationTime(latest) ? task : latest),
    undefined,
  );
}
