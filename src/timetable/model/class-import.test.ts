import { expect, test } from 'vitest';
import { classTimetableImportPrompt, parseClassTimetableImport } from './class-import.ts';
import { subjectColorSlots, subjectPreferredColorSlot } from './class-lessons.ts';

/** The lessons as short texts, then the errors. */
async function read(text: string | object) {
  const { lessons, errors } = await parseClassTimetableImport(typeof text === 'string' ? text : JSON.stringify(text));
  return [
    ...lessons.map(({ dayOfWeek, periodNo, subject, teacherName, location, weekParity }) =>
      [dayOfWeek, periodNo, subject, teacherName ?? '-', location ?? '-', weekParity].join(' '),
    ),
    ...errors,
  ];
}

const unreadable = (number: number, line: string) =>
  `第 ${number} 行无法识别：「${line}」（格式示例：周一 第1节 数学 数学老师 教室 每周）`;
const badParity = (line: string) => `第 1 行单双周格式无效：「${line}」（只能填写每周、单周或双周）`;

test.each([
  ['周三 5 信息 单周', '3 5 信息 - - ODD'],
  ['星期天，第02节，语文、方老师;301 双 ', '7 2 语文 方老师 301 EVEN'],
  ['礼拜六 1节 数学 周老师 操场 备注 每周', '6 1 数学 周老师 操场 ALL'],
  ['周三 5 单周', unreadable(1, '周三 5 单周')],
  ['周一 第31节 数学', unreadable(1, '周一 第31节 数学')],
  ['周一 第0节 数学', unreadable(1, '周一 第0节 数学')],
  ['周几 节次 学科', unreadable(1, '周几 节次 学科')],
  ['周一|第1节|数学|||双', '1 1 数学 - - EVEN'],
  ['周一 | 第1节 | 数学 | 周老师 | 三 楼', '1 1 数学 周老师 三 楼 ALL'],
  ['周一|第1节|数学|||每周|', badParity('周一|第1节|数学|||每周|')],
  ['周一|第1节|数学|||隔周', badParity('周一|第1节|数学|||隔周')],
  ['周一\t第1节\t数学\t\t301', '1 1 数学 - 301 ALL'],
  ['周二\t2\t信息\t方老师\t \t单周\t', '2 2 信息 方老师 - ODD'],
  ['周二\t第2节 信息', '2 2 信息 - - ALL'],
  ['| 周一 | 第1节 | 数学', unreadable(1, '| 周一 | 第1节 | 数学')],
])('the line %s', async (line, result) => {
  expect(await read(line)).toEqual([result]);
});

test('headers, fences and blank lines are skipped, and lines keep their numbers', async () => {
  expect(await read('星期\t节次\t课程\t教师\t教室\n周一\t1\t数学')).toEqual(['1 1 数学 - - ALL']);
  expect(await read('```text\n星期|节次|学科\n\n周一|1|数学\r\n数学\n```')).toEqual([
    '1 1 数学 - - ALL',
    unreadable(4, '数学'),
  ]);
});

const item = { 星期: '周一', 节次: '第1节', 学科: '语文' };

test.each([
  ['[]', 'JSON 中没有课程条目'],
  ['[{]', 'JSON 格式无效，请粘贴豆包按提示词输出的标准 JSON'],
  [{ entries: [] }, 'JSON 顶层应为课程数组（或含 lessons 数组）'],
  [{ lessons: [{ ...item, 学科: ' ' }] }, '没有可导入的课程：第 1 条缺少学科'],
  [[{ ...item, date: '2026-09-07', 星期: '周三' }], '1 1 语文 - - ALL'],
  [[{ ...item, date: '2026-02-30', 星期: '' }], '没有可导入的课程：第 1 条缺少有效星期（或日期）'],
  [[{ ...item, 星期: '周一至周五' }], '没有可导入的课程：第 1 条缺少有效星期（或日期）'],
  [[{ ...item, 星期: '周一、三' }], '没有可导入的课程：第 1 条缺少有效星期（或日期）'],
  [[{ ...item, 星期: 'constructor' }], '没有可导入的课程：第 1 条缺少有效星期（或日期）'],
  [[{ ...item, 星期: '9月7日（星期一）' }], '1 1 语文 - - ALL'],
  [[{ 'Day of Week': '５', period: 3, SUBJECT: '美术', 教师: '唐老师', parity: 'odd' }], '5 3 美术 唐老师 - ODD'],
  [[{ ...item, 节次: 31 }], '没有可导入的课程：第 1 条节次无效（应为 1-30）'],
  [[{ ...item, 单双周: '隔周' }], '没有可导入的课程：第 1 条单双周标记无效（应为 单周/双周/每周）'],
  [['语文'], '没有可导入的课程：第 1 条不是对象，已跳过'],
])('the JSON %j', async (json, result) => {
  expect(await read(json)).toEqual([result]);
});

test('a day left out is that of the last lesson of the same class', async () => {
  const rows = [
    { ...item, 班级: '初一1班' },
    { ...item, 星期: '周二', 班级: '初一2班', 节次: 5 },
    { 节次: 2, 学科: '数学', 班级: '初一1班' },
    { ...item, 星期: '周三', 班级: '初一1班', 学科: '' },
    { 节次: 3, 学科: '英语', 班级: '初一1班' },
  ];
  expect(await read(rows)).toEqual([
    '1 1 语文 - - ALL',
    '1 2 数学 - - ALL',
    '1 3 英语 - - ALL',
    '2 5 语文 - - ALL',
    '第 4 条缺少学科',
  ]);
});

test('a class that has two lessons at once is refused whole', async () => {
  const clash = '周一第1节 存在时段冲突（单双周与每周课程不能同时占用）';
  expect(await read([item, { ...item, 单双周: '单周' }])).toEqual([`当前班级${clash}`]);
  const ofClass = { ...item, 班级: '初一1班' };
  expect(await read([ofClass, ofClass, item])).toEqual([`「初一1班」${clash}`]);
  expect(
    await read([
      { ...item, 单双周: '单周' },
      { ...item, 单双周: 2 },
    ]),
  ).toHaveLength(2);
});

test('the example of the prompt can be read', async () => {
  const example = /示例：(.*)/.exec(classTimetableImportPrompt())?.[1] ?? '';
  expect(await read(`\`\`\`json\n${example}\n\`\`\``)).toEqual([
    '1 1 数学 数学老师 三(2)班教室 ALL',
    '3 5 信息 - - ODD',
  ]);
});

test('every colour is used before two subjects share one', () => {
  const subjects = '语文 数学 英语 物理 化学 生物 历史 地理 体育 语文'.split(' ');
  const slots = subjectColorSlots(subjects, 8);
  expect(slots.size).toBe(9);
  expect(new Set(slots.values()).size).toBe(8);
  expect(subjectColorSlots([' 语文 ', ''], 8)).toEqual(new Map([['语文', subjectPreferredColorSlot('语文', 8)]]));
  expect(subjectPreferredColorSlot('语文', 0)).toBe(0);
});

const period = (label: string, index: number) => ({
  periodNo: index + 1,
  label,
  startTime: '',
  endTime: '',
  dayPart: 'MORNING' as const,
  breakLabel: null,
});

test.each([
  ['周一 第1节 数学', '2 数学'],
  ['周一 第三节 体育', '4 体育'],
  ['周四 早读 语文', '1 语文'],
  ['周四\t课后 服务\t社团', '5 社团'],
  ['周一 4节 体育', '5 体育'],
  ['周一 2 英语', '「周一 第2节 英语」：学校的节次中没有第2节'],
  [[{ ...item, 节次: '早读' }], '1 语文'],
  [[{ ...item, 节次: '第三节' }], '4 语文'],
  [[{ ...item, 节次: 2 }], '「周一 第2节 语文」：学校的节次中没有第2节'],
])('in a school whose day begins with 早读, %j stands in the row that is called so', async (text, result) => {
  const periods = ['早读', '第1节', '晨会', '第3节', '课后 服务'].map(period);
  const pasted = typeof text === 'string' ? text : JSON.stringify(text);
  const { lessons, errors } = await parseClassTimetableImport(pasted, periods);
  expect([...lessons.map(({ periodNo, subject }) => `${periodNo} ${subject}`), ...errors]).toEqual([result]);
});
