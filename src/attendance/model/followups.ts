/*
 * Works out how follow-ups are shown: their bucket, due label, place in the queue, search matches
 * and event texts. Whether an item is open is decided first, since a done one is neither overdue
 * nor sorted by its due date. Days are ISO texts such as 2026-09-10, which compare as text in
 * calendar order. The caller passes in `today`, so bucket and label agree as long as both get the
 * same day.
 */
import { addCalendarDays, calendarDaysBetween, todayIsoDate } from '#core/time/school-dates.ts';
import { studentSearchKey } from '#roster/model/student-search.ts';
import type { FollowupEvent, FollowupStatus, StudentFollowup } from '../contract/followups.ts';

type Dated = Pick<StudentFollowup, 'status' | 'dueDate'>;

/** Where the queue shows a follow-up. Without a date it is one of the future. */
export type FollowupBucket = 'overdue' | 'today' | 'future' | 'closed';

export const BUCKET_LABELS: Record<FollowupBucket, string> = {
  overdue: '已逾期',
  today: '今天',
  future: '未来',
  closed: '已完成',
};

export const STATUS_LABELS: Record<FollowupStatus, string> = { IN_PROGRESS: '进行中', DONE: '已完成' };

/**
 * Keyed by plain string, because `eventTitle` falls back to the type itself for a kind that is not
 * listed.
 */
const EVENT_TITLES: Record<string, string> = {
  CREATED: '创建',
  REMINDED: '到期提醒',
  COMPLETED: '完成',
  REOPENED: '重新打开',
  MEMBERS_UPDATED: '关联学生已更新',
  REMINDER_INVALIDATED: '旧提醒已失效',
  OVERDUE_REMINDER: '首次逾期提醒',
  NOTE: '补记',
};

/** What may be done next, and the words for it. */
export const transitionOf = ({ status }: Pick<StudentFollowup, 'status'>) =>
  status === 'IN_PROGRESS'
    ? ({ targetStatus: 'DONE', label: '完成', summaryName: '完成摘要' } as const)
    : ({ targetStatus: 'IN_PROGRESS', label: '重新打开', summaryName: '重新打开原因' } as const);

const isOpen = ({ status }: Dated) => status === 'IN_PROGRESS';

export const isFollowupOverdue = (item: Dated, today: string): boolean =>
  isOpen(item) && item.dueDate !== null && item.dueDate < today;

export function followupBucket(item: Dated, today: string): FollowupBucket {
  if (!isOpen(item)) return 'closed';
  if (isFollowupOverdue(item, today)) return 'overdue';
  // A missing date is not equal to today and so lands in the future.
  return item.dueDate === today ? 'today' : 'future';
}

export const dottedDate = (day: string) => day.replaceAll('-', '.');

export function followupDueLabel(item: Dated, today: string): string {
  if (!item.dueDate) return '未设置下次日期';
  // Negative once the date has passed: from 2026-09-10 to 2026-08-31 it is -10, shown as 10 days
  // overdue while the item is open.
  const days = calendarDaysBetween(today, item.dueDate);
  if (days < 0) return isOpen(item) ? `已逾期 ${-days} 天` : dottedDate(item.dueDate);
  // The difference serves as an index: 0 and 1 find a word, and from 2 on the lookup is undefined
  // and the number is shown.
  return ['今天', '明天'][days] ?? `${days} 天后`;
}

/** The days offered beside the calendar. */
export const quickDueDates = (today = todayIsoDate()) =>
  [
    { label: '今天', days: 0 },
    { label: '明天', days: 1 },
    { label: '3 天后', days: 3 },
    { label: '7 天后', days: 7 },
  ].map(({ label, days }) => ({ label, day: addCalendarDays(today, days) }));

const completedAt = ({ closedAt, updatedAt, createdAt }: StudentFollowup) => closedAt ?? updatedAt ?? createdAt ?? '';
const changedAt = ({ updatedAt, createdAt }: StudentFollowup) => updatedAt ?? createdAt ?? '';
/**
 * Sorts descending: the greater text comes first.
 */
const later = (a: string, b: string) => (a === b ? 0 : a > b ? -1 : 1);

/** Done ones by their completion, the latest first; else by urgency: overdue, today, later, without a date. */
export function compareFollowups(a: StudentFollowup, b: StudentFollowup): number {
  if (!isOpen(a) && !isOpen(b)) return later(completedAt(a), completedAt(b));
  // The due dates are passed in swapped order, which turns `later` into earliest first. A missing
  // date counts as 9999-12-31 and so goes last. Equal dates are settled by the latest change.
  return later(b.dueDate ?? '9999-12-31', a.dueDate ?? '9999-12-31') || later(changedAt(a), changedAt(b));
}

/** `query` finds names, numbers, initials and words of the description. */
export function matchesFollowupQuery(item: StudentFollowup, query: string): boolean {
  const keys = [item, ...item.students].map(studentSearchKey);
  // Both sides are in lower case, and an empty query is part of every text, so it keeps every
  // item.
  return `${keys.join(' ')} ${item.description}`.toLowerCase().includes(query.trim().toLowerCase());
}

export const eventTitle = ({ eventType }: FollowupEvent) => EVENT_TITLES[eventType] ?? eventType;

export const eventTime = ({ createdAt }: FollowupEvent) =>
  createdAt ? createdAt.replace('T', ' ').slice(0, 16) : '时间未记录';

export function eventText({ payload }: FollowupEvent): string | undefined {
  // The first of the three that is a string wins, so a note is shown before a reason.
  return [payload?.summary, payload?.note, payload?.reason].find((text) => typeof text === 'string');
}
