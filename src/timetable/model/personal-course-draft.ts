import { todayIsoDate } from '#core/time/school-dates.ts';
import type { WeekStartDay } from '../contract.ts';
import { inOrderOfDay, weeklyEntryOccursOn } from './personal-day.ts';
import {
  isUuid,
  newPersonalTimetableId,
  normalizePersonalTimetableEntry,
  type PersonalEntryKind,
  type PersonalTimetableEntry,
  personalEntryLimits,
  timeOfDay,
} from './personal-entry.ts';
import { isValidDateString } from './weeks.ts';

// What happens to a course in its editor, without the editor.

export const personalEntryKindLabels: Record<PersonalEntryKind, string> = {
  WEEKLY: '长期课程',
  DATE_ADD: '单日加课',
  DATE_REPLACE: '单日替换',
  DATE_CANCEL: '单日停课',
};

export const personalEntryKindHints: Record<PersonalEntryKind, string> = {
  WEEKLY: '按星期和节次长期生效，可设置单双周与起止日期。',
  DATE_ADD: '只在指定日期增加一节课，不会改变每周基础课表。',
  DATE_REPLACE: '只替换指定日期的一条循环课程。',
  DATE_CANCEL: '只停用指定日期的一条循环课程。',
};

const TEXTS = [
  'title',
  'baseEntryId',
  'effectiveFrom',
  'effectiveTo',
  'subject',
  'location',
  'remark',
  'color',
] as const;
type Text = (typeof TEXTS)[number] | 'date' | 'startTime' | 'endTime';

/** The editor's fields: texts are empty where the course has none, times are HH:MM. */
export type CourseDraft = Omit<PersonalTimetableEntry, Text | 'dayOfWeek' | 'periodNo'> &
  Record<Text, string> & { dayOfWeek: number; periodNo: number };

export function toCourseEditorDraft(entry: PersonalTimetableEntry): CourseDraft {
  const texts = Object.fromEntries(TEXTS.map((name) => [name, entry[name] ?? ''])) as Record<Text, string>;
  return {
    ...entry,
    ...texts,
    date: entry.date ?? todayIsoDate(),
    startTime: entry.startTime?.slice(0, 5) ?? '',
    endTime: entry.endTime?.slice(0, 5) ?? '',
    dayOfWeek: entry.dayOfWeek ?? 1,
    periodNo: entry.periodNo ?? 1,
  };
}

export const hasOwnTimes = ({ startTime, endTime }: Pick<CourseDraft, 'startTime' | 'endTime'>) =>
  Boolean(startTime || endTime);

export function withKind(draft: CourseDraft, kind: PersonalEntryKind): CourseDraft {
  const keepsBase = kind === 'DATE_REPLACE' || kind === 'DATE_CANCEL';
  return {
    ...draft,
    kind,
    ...(kind === 'WEEKLY' ? { date: '' } : { date: draft.date || todayIsoDate(), weekParity: 'ALL' }),
    ...(!keepsBase && { baseEntryId: '' }),
    ...(kind === 'DATE_CANCEL' && { title: '', periodNo: 1, startTime: '', endTime: '' }),
  };
}

/** The title goes along as long as it says nothing but the subject. */
export function withSubject(draft: CourseDraft, subject: string): CourseDraft {
  const followsSubject = draft.title.trim() === '' || draft.title === draft.subject;
  return { ...draft, subject, title: followsSubject ? subject : draft.title };
}

export const withOwnTimes = (draft: CourseDraft, own: boolean): CourseDraft => ({
  ...draft,
  periodNo: 1,
  startTime: own ? '08:00' : '',
  endTime: own ? '08:45' : '',
});

/** What is wrong with each field, in their order. */
export function validatePersonalTimetableEntryForm(draft: CourseDraft): Record<string, string> {
  const errors: Record<string, string> = {};
  const demand = (isRight: boolean, field: keyof CourseDraft, message: string) => {
    if (!isRight) errors[field] ??= message;
  };
  const isWeekly = draft.kind === 'WEEKLY';
  const isCancelled = draft.kind === 'DATE_CANCEL';
  const title = draft.title.trim();

  demand(isCancelled || (title !== '' && title.length <= personalEntryLimits.title), 'title', '请输入课程名称');
  demand(!isWeekly || isWholeNumber(draft.dayOfWeek, 7), 'dayOfWeek', '请选择星期');
  demand(isWeekly || isValidDateString(draft.date), 'date', '请选择有效日期');
  demand(
    isWeekly || draft.kind === 'DATE_ADD' || draft.baseEntryId.trim() !== '',
    'baseEntryId',
    '请选择要调整的循环课程',
  );
  demand(!draft.classGroupId || isUuid(draft.classGroupId), 'classGroupId', '当前班级标识无效，请重新选择班级');
  if (!isCancelled && hasOwnTimes(draft)) {
    const [start, end] = [timeOfDay(draft.startTime), timeOfDay(draft.endTime)];
    demand(start !== null, 'startTime', '请选择开始时间');
    demand(end !== null, 'endTime', '请选择结束时间');
    demand(!start || !end || start < end, 'endTime', '结束时间必须晚于开始时间');
  } else {
    demand(isCancelled || isWholeNumber(draft.periodNo, 30), 'periodNo', '请选择第几节课');
  }
  if (isWeekly && draft.effectiveTo) {
    demand(isValidDateString(draft.effectiveTo), 'effectiveTo', '请选择有效结束日期');
    demand(!draft.effectiveFrom || draft.effectiveFrom <= draft.effectiveTo, 'effectiveTo', '结束日期不能早于开始日期');
  }
  // What is too long would be dropped from the course without a word.
  const { location, remark } = personalEntryLimits;
  demand(isCancelled || draft.location.trim().length <= location, 'location', `地点超出 ${location} 字限制`);
  demand(isCancelled || draft.remark.trim().length <= remark, 'remark', `备注超出 ${remark} 字限制`);
  return errors;
}

const isWholeNumber = (value: number, most: number) => Number.isInteger(value) && value >= 1 && value <= most;

/**
 * The course that the fields describe; null when they break a rule. What one day has in place of a weekly course that is
 * stored stands beside it: under its id it would take the course away for the whole term.
 */
export function entryOfDraft(
  draft: CourseDraft,
  entries: readonly PersonalTimetableEntry[],
): PersonalTimetableEntry | null {
  const isWeekly = draft.kind === 'WEEKLY';
  const isCancelled = draft.kind === 'DATE_CANCEL';
  const own = !isCancelled && hasOwnTimes(draft);
  const wasWeekly = entries.some(({ id, kind }) => id === draft.id && kind === 'WEEKLY');
  return normalizePersonalTimetableEntry({
    ...draft,
    id: wasWeekly && !isWeekly ? newPersonalTimetableId() : draft.id,
    scopeKind: 'UNBOUND',
    organizationId: null,
    academicTermId: null,
    title: isCancelled ? null : draft.title,
    dayOfWeek: isWeekly ? draft.dayOfWeek : null,
    date: isWeekly ? null : draft.date,
    weekParity: isWeekly ? draft.weekParity : 'ALL',
    effectiveFrom: isWeekly ? draft.effectiveFrom : null,
    effectiveTo: isWeekly ? draft.effectiveTo : null,
    periodNo: isCancelled || own ? null : draft.periodNo,
    startTime: own ? draft.startTime : null,
    endTime: own ? draft.endTime : null,
  });
}

/** The weekly courses that a day has and that can be replaced or cancelled on it. */
export function weeklyCoursesOn(
  date: string,
  entries: readonly PersonalTimetableEntry[],
  termStart: string | null,
  weekStart: WeekStartDay,
): PersonalTimetableEntry[] {
  if (!isValidDateString(date)) return [];
  return entries.filter((entry) => weeklyEntryOccursOn(entry, date, termStart, false, weekStart)).sort(inOrderOfDay);
}
