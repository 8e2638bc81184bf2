/*
 * Turns the submissions of a chain check-in into a numbered list, and derives counts and filtered
 * views from it. toChainRows comes first: chainCounts and findChainRows take its rows and share
 * one test, so a count matches the list behind it. The other functions read only the task: whether
 * it is open, whether the teacher may tick, and how its state and its export file are called.
 */
import { compareNames } from '#core/name-order.ts';
import type { CheckinMode, CheckinTask, TaskSubmission } from '../contract/checkin.ts';
import { compareStudentNumbers } from './task-roster.ts';
import { isSubmissionFilled } from './task-submissions.ts';

export const chainModeLabels: Record<CheckinMode, { label: string; hint: string }> = {
  ONE_CLICK: { label: '名单确认', hint: '学生点击自己的名册卡片即可完成，适合到校、报名和是否完成确认。' },
  TEXT: { label: '文字回执', hint: '学生提交一段文字说明，适合作业回执、家长反馈和情况说明。' },
  IMAGE: { label: '图片提交', hint: '学生上传图片作为凭证，适合作业照片、作品和材料收集。' },
};

export interface ChainRow {
  /** The place in the list, from 1. */
  number: number;
  submission: TaskSubmission;
}

const studentNoOf = ({ student }: TaskSubmission) => student?.studentNo?.trim() ?? '';

/**
 * Copied first because sort works in place. The number is given after sorting and stays with the
 * row, so a filtered list may show 3 and 4 without 1 and 2.
 */
export const toChainRows = (submissions: readonly TaskSubmission[]): ChainRow[] =>
  [...submissions]
    .sort(
      (a, b) =>
        compareStudentNumbers(studentNoOf(a), studentNoOf(b)) ||
        compareNames(a.student?.name ?? '', b.student?.name ?? ''),
    )
    .map((submission, index) => ({ number: index + 1, submission }));

type ChainTask = Pick<CheckinTask, 'status' | 'lifecycleStatus'>;

export const isChainOpen = ({ status, lifecycleStatus }: ChainTask) =>
  lifecycleStatus === 'PUBLISHED' && status === 'IN_PROGRESS';

/** The teacher enters who has confirmed; texts and pictures come from the students. */
export const takesTicks = (task: ChainTask & Pick<CheckinTask, 'mode'>) =>
  isChainOpen(task) && task.mode === 'ONE_CLICK';

/** Why the teacher can't enter anybody, in words; empty when she can. */
export function whyNoTicks(task: ChainTask & Pick<CheckinTask, 'mode'>): string {
  if (!isChainOpen(task)) {
    // A task in progress that isn't PUBLISHED gets the second text, in line with chainStatusLabel.
    return task.status === 'NOT_STARTED' ? '该打卡尚未开始，开始后才可登记。' : '该打卡已结束，名单仅供查看。';
  }
  if (task.mode === 'ONE_CLICK') return '';
  return `这是${chainModeLabels[task.mode].label}任务，学生需在小程序提交内容；老师端只展示进度并支持导出。`;
}

export function chainStatusLabel({ status, lifecycleStatus }: ChainTask): string {
  if (status === 'NOT_STARTED') return '未开始';
  return status === 'ENDED' || lifecycleStatus !== 'PUBLISHED' ? '已结束' : '收集中';
}

export type ChainFilter = 'ALL' | 'PENDING' | 'COMPLETED' | 'EXCEPTION';

/**
 * PENDING is whatever isSubmissionFilled denies; EXCEPTION looks at the status alone and may
 * overlap with it.
 */
const fits = ({ submission }: ChainRow, filter: ChainFilter) =>
  filter === 'ALL' ||
  (filter === 'EXCEPTION'
    ? submission.status === 'REVISION_REQUIRED'
    : isSubmissionFilled(submission) === (filter === 'COMPLETED'));

/** Who must correct something has not completed it. */
export function chainCounts(rows: readonly ChainRow[]) {
  const count = (filter: ChainFilter) => rows.filter((row) => fits(row, filter)).length;
  const completed = count('COMPLETED');
  return {
    ALL: rows.length,
    COMPLETED: completed,
    PENDING: rows.length - completed,
    EXCEPTION: count('EXCEPTION'),
    completionRate: rows.length > 0 ? Math.round((completed / rows.length) * 100) : 0,
  };
}

export function findChainRows(rows: readonly ChainRow[], filter: ChainFilter, search: string): ChainRow[] {
  // A blank search becomes the empty text, which every text includes, so the filter alone decides.
  const wanted = search.trim().toLowerCase();
  const texts = ({ number, submission }: ChainRow) => [
    submission.student?.name?.toLowerCase() ?? '',
    submission.student?.studentNo?.toLowerCase() ?? '',
    String(number),
  ];
  return rows.filter((row) => fits(row, filter) && texts(row).some((text) => text.includes(wanted)));
}

/**
 * Counts the task's name only; the ending adds 9 characters, which makes 89 at most.
 */
const LONGEST_FILE_NAME = 80;

/** Without what a file system refuses. */
export function chainFileName(taskName: string): string {
  // Trimmed before the cut, so that blanks in front don't use up the 80.
  const name = taskName
    .replace(/[\\/:*?"<>|]/g, '_')
    .trim()
    .slice(0, LONGEST_FILE_NAME);
  return `${name || '打卡'}-打卡结果.csv`;
}
