import { expect, test } from 'vitest';
import {
  type CourseDraft,
  entryOfDraft,
  toCourseEditorDraft,
  validatePersonalTimetableEntryForm,
  weeklyCoursesOn,
  withKind,
  withOwnTimes,
  withSubject,
} from './personal-course-draft.ts';
import {
  blankPersonalTimetableEntry,
  normalizePersonalTimetableEntry,
  type PersonalTimetableEntry,
} from './personal-entry.ts';

const MONDAY = '2026-09-07';
const stored = normalizePersonalTimetableEntry({
  ...blankPersonalTimetableEntry('WEEKLY', MONDAY),
  title: '数学',
  subject: '数学',
  effectiveFrom: '2026-09-01',
}) as PersonalTimetableEntry;

test('a course is saved as it was opened', () => {
  const evening = { ...stored, periodNo: null, startTime: '19:00:00', endTime: '19:40:00', remark: '带投影仪' };
  for (const entry of [stored, evening, { ...stored, periodNo: 15 }]) {
    expect(entryOfDraft(toCourseEditorDraft(entry), [entry])).toEqual(entry);
  }
});

test('cancelling one lesson of a stored course leaves the course', () => {
  const draft = { ...withKind(toCourseEditorDraft(stored), 'DATE_CANCEL'), date: MONDAY, baseEntryId: stored.id };
  const cancellation = entryOfDraft(draft, [stored]);
  expect(cancellation).toMatchObject({ kind: 'DATE_CANCEL', date: MONDAY, baseEntryId: stored.id });
  expect(cancellation?.id).not.toBe(stored.id);
  // Once it is stored it keeps its own id, and a new course of one day has it from the start.
  expect(entryOfDraft(draft, [])?.id).toBe(stored.id);
});

test('the title follows the subject until it says more', () => {
  const draft = toCourseEditorDraft(stored);
  expect(withSubject(draft, '语文').title).toBe('语文');
  expect(withSubject({ ...draft, title: '八年级数学' }, '语文').title).toBe('八年级数学');
  expect(withSubject({ ...draft, title: ' ', subject: '' }, '数学').title).toBe('数学');
});

test('times of its own take the place of the period, and back', () => {
  const own = withOwnTimes(toCourseEditorDraft(stored), true);
  expect(entryOfDraft(own, [])).toMatchObject({ periodNo: null, startTime: '08:00:00', endTime: '08:45:00' });
  expect(entryOfDraft(withOwnTimes(own, false), [])).toMatchObject({ periodNo: 1, startTime: null });
});

test.each<[Partial<CourseDraft>, Record<string, string>]>([
  [{ title: ' ' }, { title: '请输入课程名称' }],
  [
    { dayOfWeek: 0, title: '长'.repeat(121) },
    { title: '请输入课程名称', dayOfWeek: '请选择星期' },
  ],
  [{ kind: 'DATE_ADD', date: '2026-02-30' }, { date: '请选择有效日期' }],
  [{ kind: 'DATE_CANCEL', title: '', date: MONDAY }, { baseEntryId: '请选择要调整的循环课程' }],
  [{ classGroupId: 'x' }, { classGroupId: '当前班级标识无效，请重新选择班级' }],
  [{ endTime: '08:00' }, { startTime: '请选择开始时间' }],
  [{ startTime: '08:00' }, { endTime: '请选择结束时间' }],
  [{ startTime: '08:00', endTime: '08:00' }, { endTime: '结束时间必须晚于开始时间' }],
  [{ periodNo: 31 }, { periodNo: '请选择第几节课' }],
  [{ effectiveTo: '2026-13-01' }, { effectiveTo: '请选择有效结束日期' }],
  [{ effectiveTo: '2026-08-31' }, { effectiveTo: '结束日期不能早于开始日期' }],
  [
    { location: '长'.repeat(101), remark: '长'.repeat(501) },
    { location: '地点超出 100 字限制', remark: '备注超出 500 字限制' },
  ],
  [{ periodNo: 30, effectiveTo: '2026-09-01', location: '长'.repeat(100), remark: `${'长'.repeat(500)} ` }, {}],
])('%j is answered with %j', (change, errors) => {
  expect(validatePersonalTimetableEntryForm({ ...toCourseEditorDraft(stored), ...change })).toEqual(errors);
});

test('only what a day has can be replaced or cancelled', () => {
  const odd: PersonalTimetableEntry = { ...stored, id: 'odd', weekParity: 'ODD' };
  const idsOn = (day: string, termStart: string | null) =>
    weeklyCoursesOn(day, [stored, odd], termStart, 'SUNDAY').map(({ id }) => id);
  expect(idsOn(MONDAY, null)).toEqual([stored.id]);
  expect(idsOn(MONDAY, MONDAY)).toEqual([stored.id, 'odd']);
  expect(idsOn('2026-08-31', '2026-08-31')).toEqual([]); // before the course begins
  expect(idsOn('', MONDAY)).toEqual([]);
});
