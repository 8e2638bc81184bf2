/*
 * Turns tasks into the flat rows the list panel draws, so that the panel needs no knowledge of
 * task types or statuses. `toEntry` does this for real tasks. `previewEntries` builds the same
 * shape from a fixed table and applies the status filter itself, which for real tasks has happened
 * before.
 */
import type { CheckinTask } from '../../../contract/checkin.ts';
import { assignmentTypeLabel, type TaskBoardFilter, taskPeriod, taskStatusLabel } from '../../../model/task-labels.ts';

/** One row of the list. */
export interface TaskEntry {
  id: string;
  name: string;
  isAssignment: boolean;
  meta: string;
  /**
   * An empty string leaves out the whole progress line, bar included.
   */
  progressLabel: string;
  /**
   * On a scale to 100: 38 of 46 is 83.
   */
  progressPercent: number;
  statusLabel: string;
  isActive: boolean;
  icon: 'task' | 'draft' | 'archive';
}

/**
 * Ordinary tasks get no progress, even where their stats hold numbers. Empty parts of `meta` are
 * dropped before joining, so a task without a category leaves no stray separator. A draft gives
 * `isActive` false and the icon 'draft'.
 */
export function toEntry(task: CheckinTask): TaskEntry {
  const isAssignment = task.taskType === 'ASSIGNMENT';
  const { submittedCount, studentCount, completionRate } = task.stats;
  return {
    id: task.id,
    name: task.name,
    isAssignment,
    meta: [assignmentTypeLabel(task), task.category, taskPeriod(task)].filter(Boolean).join(' · '),
    progressLabel: isAssignment ? `${submittedCount}/${studentCount}` : '',
    progressPercent: isAssignment ? completionRate : 0,
    statusLabel: taskStatusLabel(task),
    isActive: task.status === 'IN_PROGRESS',
    icon: task.status === 'ARCHIVED' ? 'archive' : task.status === 'DRAFT' ? 'draft' : 'task',
  };
}

const CLASS = '2026级 7班';

// biome-ignore format: a table, one row a line
const PREVIEW_TASKS = [
  { name: '完成第三单元练习', isAssignment: true, scope: `${CLASS} · 46 名学生`, progressLabel: '38 / 46 已完成', progressPercent: 83, statusLabel: '进行中', date: '截止 8月20日' },
  { name: '英语课文背诵登记', isAssignment: true, scope: `${CLASS} · 46 名学生`, progressLabel: '42 / 46 已完成', progressPercent: 91, statusLabel: '待确认', date: '截止 8月22日' },
  { name: '更新班级文化墙', isAssignment: false, scope: CLASS, progressLabel: '', progressPercent: 0, statusLabel: '进行中', date: '截止 8月18日' },
  { name: '准备科技节展示材料', isAssignment: false, scope: '机器人社', progressLabel: '', progressPercent: 0, statusLabel: '待开始', date: '8月19日开始' },
  { name: '暑期综合实践作品', isAssignment: true, scope: `${CLASS} · 46 名学生`, progressLabel: '46 / 46 已完成', progressPercent: 100, statusLabel: '已提交', date: '7月10日完成' },
];

/**
 * Maps a row's label to the filter it appears under. A label without a key fits none and its row
 * shows under 全部 alone. Ids are given before filtering and so do not shift: 进行中 keeps preview-1,
 * preview-3 and preview-4, and 已结束 keeps preview-5.
 */
const PREVIEW_GROUPS: Record<string, TaskBoardFilter> = { 进行中: '进行中', 待开始: '进行中', 已提交: '已结束' };

/** Made-up tasks, for the workbench without a service behind it. */
export const previewEntries = (filter: TaskBoardFilter): TaskEntry[] =>
  PREVIEW_TASKS.map(({ scope, date, ...entry }, index) => ({
    ...entry,
    id: `preview-${index + 1}`,
    meta: `${scope} · ${date}`,
    isActive: entry.statusLabel === '进行中',
    icon: 'task' as const,
  })).filter(({ statusLabel }) => filter === '全部' || PREVIEW_GROUPS[statusLabel] === filter);
