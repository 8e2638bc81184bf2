import { isRecord } from '#core/is-record.ts';
import type { TimetableLesson } from '../contract.ts';
import { withoutCodeFence } from './code-fence.ts';
import {
  newPersonalTimetableId,
  normalizePersonalTimetableEntry,
  type PersonalTimetableEntry,
  personalEntryLimits,
} from './personal-entry.ts';

/** The lessons of a class as a teacher's own weekly courses, new at every call. */
export function classLessonsToPersonalEntries(
  lessons: readonly TimetableLesson[],
  classId: string,
  className: string,
): PersonalTimetableEntry[] {
  return lessons.flatMap(({ subject, teacherName, ...lesson }) => {
    const entry = normalizePersonalTimetableEntry({
      ...lesson,
      id: newPersonalTimetableId(),
      kind: 'WEEKLY',
      scopeKind: 'UNBOUND',
      title: subject.slice(0, personalEntryLimits.title),
      subject,
      classGroupId: classId,
      classNameSnapshot: className,
      remark: ['参考班级课表', teacherName].filter(Boolean).join(' · '),
    });
    return entry ?? [];
  });
}

export type PersonalImport =
  { kind: 'ready'; entries: PersonalTimetableEntry[] } | { kind: 'invalid'; message: string };

const MOST_IMPORTED = 500;
const invalid = (message: string) => ({ kind: 'invalid', message }) as const;

/** Reads what an outside assistant has made of a teacher's courses: all of it or nothing. */
export function parsePersonalTimetableJson(text: string): PersonalImport {
  let pasted: unknown;
  try {
    pasted = JSON.parse(withoutCodeFence(text));
  } catch {
    return invalid('JSON 格式无效，请粘贴一个课程数组或包含 entries 的对象。');
  }
  const items: unknown = isRecord(pasted) ? pasted.entries : pasted;
  if (!Array.isArray(items) || items.length === 0 || items.length > MOST_IMPORTED) {
    return invalid(`课程数量应为 1 至 ${MOST_IMPORTED} 条。`);
  }
  const entries = items.map(normalizePersonalTimetableEntry).filter((entry) => entry !== null);
  if (entries.length < items.length) return invalid('至少一条课程不符合要求，请检查类型、日期和时间。');
  if (new Set(entries.map(({ id }) => id)).size < entries.length) return invalid('每条课程必须使用不同 id。');
  return { kind: 'ready', entries };
}

export const personalTimetableImportPrompt =
  (): string => `请把我的课程整理为 Kelvo 个人课表 JSON。只输出 JSON，不要 Markdown。

这是个人课表格式，不是由“星期、节次、学科”组成的班级课表数组。
顶层是一个对象，课程放在 entries 数组里；每条课程都必须有 id（互不相同）、kind 和 scopeKind（固定填 "UNBOUND"）。
kind 为 "WEEKLY"（每周课程）：必填 title、dayOfWeek（1-7，1 为周一），以及 periodNo（第几节，1-30）或 startTime 和 endTime（HH:MM）二选一；weekParity 选填。
kind 为 "DATE_ADD"（单日加课）：必填 title、date（YYYY-MM-DD），以及 periodNo 或 startTime 和 endTime 二选一。
kind 为 "DATE_REPLACE"（单日替换）：必填 title、date、baseEntryId（被替换的每周课程的 id），以及 periodNo 或 startTime 和 endTime 二选一。
kind 为 "DATE_CANCEL"（单日停课）：必填 date、baseEntryId；不要填写 title、periodNo、startTime 或 endTime。
只有单日课程需要 date，每周课程只填 dayOfWeek；weekParity 只能是 "ALL"（每周）、"ODD"（单周）或 "EVEN"（双周），单日课程只能是 "ALL"；不要填写 owner、actor、createdAt 或 updatedAt。`;
