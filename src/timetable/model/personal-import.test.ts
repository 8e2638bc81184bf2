/*
 * Covers two ways in which courses come in: pasted JSON, which is accepted whole or refused with a
 * message, and the lessons of a class, which are turned into weekly entries one by one.
 */
import { expect, test } from 'vitest';
import { classLessonsToPersonalEntries, parsePersonalTimetableJson } from './personal-import.ts';

const CLASS = '0b6e4500-0000-4000-8000-000000000001';
const course = { id: 'a', kind: 'WEEKLY', scopeKind: 'UNBOUND', title: '数学', dayOfWeek: 1, periodNo: 1 };
const many = (count: number) => Array.from({ length: count }, (_, index) => ({ ...course, id: `${index}` }));

// 501 is one over the limit, and 500 pass further down. In the last row ' a' is trimmed to 'a', so
// the two ids clash only once they are read.
test.each<[string, string]>([
  ['数学 周一', 'JSON 格式无效，请粘贴一个课程数组或包含 entries 的对象。'],
  ['[]', '课程数量应为 1 至 500 条。'],
  ['{"entries":[]}', '课程数量应为 1 至 500 条。'],
  ['7', '课程数量应为 1 至 500 条。'],
  [JSON.stringify(many(501)), '课程数量应为 1 至 500 条。'],
  [JSON.stringify([course, { ...course, id: 'b', dayOfWeek: 8 }]), '至少一条课程不符合要求，请检查类型、日期和时间。'],
  [JSON.stringify([course, { ...course, id: ' a' }]), '每条课程必须使用不同 id。'],
])('%.40s is refused whole', (text, message) => {
  expect(parsePersonalTimetableJson(text)).toEqual({ kind: 'invalid', message });
});

test.each([
  ['a list', JSON.stringify(many(500)), 500],
  ['an object', JSON.stringify({ entries: [course] }), 1],
  ['a fenced block', `\n\`\`\`json\n${JSON.stringify([course])}\n\`\`\`\n`, 1],
])('%s is read', (_form, text, count) => {
  const result = parsePersonalTimetableJson(text);
  // A refused paste gives false here, which equals none of the counts.
  expect(result.kind === 'ready' && result.entries.length).toBe(count);
});

test("a class's lessons become courses of one's own", () => {
  const lesson = { dayOfWeek: 3, periodNo: 5, subject: '信息', location: '机房', weekParity: 'ODD' as const };
  const [taught, untaught] = classLessonsToPersonalEntries(
    [
      { ...lesson, teacherName: '周老师' },
      { ...lesson, subject: '长'.repeat(130), teacherName: null },
    ],
    CLASS,
    '高一1班',
  );
  expect(taught).toMatchObject({
    kind: 'WEEKLY',
    title: '信息',
    subject: '信息',
    ...{ dayOfWeek: 3, periodNo: 5, weekParity: 'ODD', location: '机房' },
    ...{ targetType: 'KELVO_CLASS', classGroupId: CLASS, classNameSnapshot: '高一1班' },
    remark: '参考班级课表 · 周老师',
  });
  // 130 characters are cut to the 120 that a title may have, since the normaliser refuses a longer
  // one. Without a teacher the remark loses its separator as well.
  expect(untaught).toMatchObject({ title: '长'.repeat(120), remark: '参考班级课表' });
  expect(untaught?.id).not.toBe(taught?.id);
});
