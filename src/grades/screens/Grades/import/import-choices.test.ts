import { expect, test } from 'vitest';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import type { RosterEntry } from '../../../model/score-sheet/match-score-rows.ts';
import { type ImportChoices, newChoices, readChoices } from './import-choices.ts';
import { readSubjectPlans } from './read-subject-plans.ts';

const pasted = (text: string, part: Partial<ImportChoices> = {}): ImportChoices => ({
  ...newChoices('multi', ''),
  source: 'paste',
  pastedText: text.replaceAll(' ', '\t'),
  ...part,
});

test('a sheet without classes is matched by the roster, unless the teacher says otherwise', () => {
  const read = (choices: ImportChoices) => readChoices(choices, [], []).matchMode;
  const scores = '姓名 语文 数学\n孙逸 90 80';
  expect(read(pasted(scores))).toBe('student');
  expect(read(pasted('班级 学号 姓名 语文\n初二7班 1 孙逸 90'))).toBe('class');
  expect(read(pasted(scores, { matchMode: 'class' }))).toBe('class');
  expect(read(newChoices('multi', ''))).toBe('class');
});

const form = { ...newChoices('multi', '').form, title: '期中', subjectName: '数学' };
test.each<[RegExp, ImportChoices]>([
  [/请先选择.*成绩文件/, newChoices('multi', '')],
  [/请先粘贴/, pasted('')],
  [/至少需要一行表头/, pasted('学号 姓名 语文')],
  [/至少一个学科成绩列.*单学科导入/, pasted('学号 姓名 成绩\n1 孙逸 90', { form })],
  [/「姓名、分数」/, pasted('学号 语文\n1 90', { form })],
  [/请填写考试名称/, pasted('姓名 语文\n孙逸 90')],
  [/请填写学科/, pasted('姓名 成绩\n孙逸 90', { importMode: 'single', form: { ...form, subjectName: ' ' } })],
  [/满分必须是正数/, pasted('姓名 语文\n孙逸 90', { form, subjectFullScores: { 语文: '0' } })],
  [/学年请写成/, pasted('姓名 语文\n孙逸 90', { form: { ...form, academicYear: '2026' } })],
  [/^$/, pasted('初二7班期中成绩\n姓名 语文\n孙逸 90', { form })],
])('what keeps an import from being checked is said: %s', (problem, choices) => {
  expect(readChoices(choices, [], []).problem).toMatch(problem);
});

const classes = [{ id: 'seven', name: '初二7班', status: 'ACTIVE' } as ClassRecord];
const roster = ['王伟', '李娜', '孙逸'].map((fullName, index): RosterEntry => {
  const studentNo = String(index + 1);
  return { id: fullName, studentNo, fullName, classGroupId: 'seven', className: '初二7班' };
});

test.each([
  ['学号 1 王伟 2 李娜 3 孙逸', 'class', ''],
  // The numbers of the exam stand in the roster, too, as those of others.
  ['考号 3 王伟 1 李娜 2 孙逸', 'student', '“考号”列不是名册中的学号'],
  ['学号 3.30102E+17 王伟 3.30102E+17 李娜 3.30102E+17 孙逸', 'student', '截短了学号'],
  ['学号  王伟  李娜  孙逸', 'student', '“学号”列没有填写'],
  // A class that is not in the roster yet.
  ['学号 11 陈思远 12 李希文 13 孙逸', 'class', ''],
])('numbers that tell nobody leave the names to decide: %s', async (list, matchMode, note) => {
  const [header, ...cells] = list.split(' ');
  const lines = [0, 2, 4].map((at) => `初二7班 ${cells[at]} ${cells[at + 1]} 9${at}`);
  const choices = pasted([`班级 ${header} 姓名 语文`, ...lines].join('\n'), { form });
  const read = readChoices(choices, [], classes);
  const sheet = await readSubjectPlans(choices, read, classes, async () => roster);
  expect(sheet).toMatchObject({ matchMode, matchNote: expect.stringContaining(note) });
  const found = sheet.plans[0]?.importable.map(({ studentNo, fullName, rawScore }) => [studentNo, fullName, rawScore]);
  const numberOf = (name = '') => roster.find(({ fullName }) => fullName === name)?.studentNo;
  expect(found).toEqual(
    [0, 2, 4].map((at) => [matchMode === 'class' ? cells[at] : numberOf(cells[at + 1]), cells[at + 1], 90 + at]),
  );
});
