/*
 * Checks what follows from the choices of an import: how students are matched, which problem is
 * named, which columns are left behind, and what survives a change of sheet. Most cases build
 * choices from pasted text and pass them to `readChoices`, `withTyped` or `withTable`, which
 * return new values, so no setup is shared but constants. The last test goes on to
 * `readSubjectPlans` with a small roster.
 */
import { expect, test } from 'vitest';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import type { RosterEntry } from '../../../model/score-sheet/match-score-rows.ts';
import { type ImportChoices, newChoices, readChoices, withTable, withTyped } from './import-choices.ts';
import { readSubjectPlans } from './read-subject-plans.ts';

/**
 * Spaces become tabs, so sheets can be written legibly, but no cell can hold a space and two
 * spaces make an empty cell. `part` is spread last and may override anything.
 */
const pasted = (text: string, part: Partial<ImportChoices> = {}): ImportChoices => ({
  ...newChoices('multi', ''),
  source: 'paste',
  pastedText: text.replaceAll(' ', '\t'),
  ...part,
});

test('a sheet without classes or numbers is matched by the roster, unless the teacher says otherwise', () => {
  const read = (choices: ImportChoices) => readChoices(choices, [], []).matchMode;
  const scores = '姓名 语文 数学\n孙逸 90 80';
  expect(read(pasted(scores))).toBe('student');
  expect(read(pasted('班级 学号 姓名 语文\n初二7班 1 孙逸 90'))).toBe('class');
  expect(read(pasted('班级 姓名 语文\n初二7班 孙逸 90'))).toBe('student');
  // One of two rows names a class, and 1 * 2 > 2 is false: half of the rows is not enough for
  // matching by class.
  expect(read(pasted('班级 学号 姓名 语文\n初二7班 1 孙逸 90\n\t2\t李娜\t80'))).toBe('student');
  expect(read(pasted(scores, { matchMode: 'class' }))).toBe('class');
  // Without a table there is nothing to judge by, and `class` is the default.
  expect(read(newChoices('multi', ''))).toBe('class');
});

/**
 * Filled in so that the cases below get past the checks of title and subject. Only the first
 * problem is returned, in the order table, score columns, exam, so each case must be in order up
 * to the one it is about; an empty match means that nothing is wrong.
 */
const form = { ...newChoices('multi', '').form, title: '期中', subjectName: '数学' };
test.each<[RegExp, ImportChoices]>([
  [/请先选择.*成绩文件/, newChoices('multi', '')],
  [/请先粘贴/, pasted('')],
  [/至少需要一行表头/, pasted('学号 姓名 语文')],
  [/至少一个学科成绩列.*单学科导入/, pasted('学号 姓名 成绩\n1 孙逸 90', { form })],
  [/「姓名、分数」/, pasted('学号 语文\n1 90', { form })],
  [/“科目”列中不止一项/, pasted('姓名 科目 分数\n孙逸 语文 90\n李娜 数学 80', { form, importMode: 'single' })],
  [/“考试”列中不止一项/, pasted('姓名 考试 语文\n孙逸 期中 90\n李娜 期末 80', { form })],
  [/^$/, pasted('姓名 科目 语文\n孙逸 物理 90\n李娜 历史 80', { form })],
  [/语文、英语有多列成绩/, pasted('姓名 语文期中 语文期末 数学 英语 英语\n孙逸 90 80 70 60 50', { form })],
  [/^$/, pasted('姓名 语文期中 语文期末 数学\n孙逸 90 80 70', { form, subjectColumns: { 语文: '' } })],
  [/请选择数学成绩列/, pasted('姓名 期中成绩 期末成绩\n孙逸 90 80', { form, importMode: 'single' })],
  [/^$/, pasted('姓名 期中成绩 期末成绩\n孙逸 90 80', { form, importMode: 'single', scoreColumn: '期末成绩' })],
  [/请填写考试名称/, pasted('姓名 语文\n孙逸 90')],
  [/请填写学科/, pasted('姓名 成绩\n孙逸 90', { importMode: 'single', form: { ...form, subjectName: ' ' } })],
  [/满分必须是正数/, pasted('姓名 语文\n孙逸 90', { form, subjectFullScores: { 语文: '0' } })],
  [/学年请写成/, pasted('姓名 语文\n孙逸 90', { form: { ...form, academicYear: '2026' } })],
  [/^$/, pasted('初二7班期中成绩\n姓名 语文\n孙逸 90', { form })],
])('what keeps an import from being checked is said: %s', (problem, choices) => {
  expect(readChoices(choices, [], []).problem).toMatch(problem);
});

test('scores that are not imported are named, but no ranks and no words', () => {
  const sheet = '姓名 语文 语文作文 语文排名 语文老师 物理/历史 音乐 数学\n孙逸 90 40 1 王老师 80 95 70';
  const leftOut = (part: Partial<ImportChoices>) => readChoices(pasted(sheet, part), [], []).leftOut;
  // 数学 is named because its column was deliberately dropped, while 语文 is imported and its ranks
  // and teacher are no scores.
  expect(leftOut({ subjectColumns: { 数学: '' } })).toEqual(['语文作文', '物理/历史', '音乐', '数学']);
  // A single import looks only for further columns of its own subject, and 数学 has just the one.
  expect(leftOut({ importMode: 'single', form })).toEqual([]);
  const short = pasted('姓名 政 音 美 社会 理综 化学 化学赋分 班\n孙逸 90 80 70 60 250 50 40 3');
  expect(readChoices(short, [], []).leftOut).toEqual(['音', '美', '社会', '理综', '化学赋分']);
});

test('what one sheet told or was asked is gone with it, and what the teacher typed stays', () => {
  const told = '考试\t学科\t满分\t日期\t姓名\t分数\n期中\t历史\t80\t2025-11-05\t孙逸\t70';
  // The sheet wins over what was typed before it: 120 gives way to 80 for as long as this sheet is
  // there.
  const first = withTable(withTyped(pasted(''), { termName: '第二学期', fullScore: '120' }), { pastedText: told });
  expect(first).toMatchObject({ form: { title: '期中', subjectName: '历史', fullScore: '80' }, sheetMode: 'single' });
  const corrected = withTyped({ ...first, scoreColumn: '分数' }, { title: '期中考试', subjectName: '历史' });
  // The added space changes the text but not what it tells of the exam, so the corrections stay.
  expect(withTable(corrected, { pastedText: `${told} ` }).form).toEqual(corrected.form);

  // This sheet tells nothing, so the form falls back to what was typed: the full score is 120
  // again, not the 80 of the last sheet, and the date, which was only told, returns to the
  // default.
  const next = withTable(corrected, { pastedText: '姓名\t语文\n孙逸\t90' });
  const { occurredOn, academicYear } = newChoices('multi', '').form;
  expect(next).toMatchObject({ sheetMode: null, scoreColumn: null, subjectColumns: {} });
  expect(next.form).toEqual({
    ...{ title: '期中考试', subjectName: '历史', fullScore: '120', termName: '第二学期' },
    ...{ occurredOn, academicYear },
  });
});

test('a column stays chosen while the subject is typed, unless it is that of another', () => {
  const scoreColumnOf = (scoreColumn: string) =>
    withTyped(pasted('', { scoreColumn }), { subjectName: '数学' }).scoreColumn;
  // 期末成绩 names no subject and 数学期末 names the typed one, so both stay; 语文成绩 belongs to another and
  // is cleared.
  expect(['期末成绩', '数学期末', '语文成绩'].map(scoreColumnOf)).toEqual(['期末成绩', '数学期末', null]);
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
  // The list is a header and then pairs of number and name, so pairs begin at 0, 2 and 4. Two
  // spaces in a row yield an empty number.
  const [header, ...cells] = list.split(' ');
  // The position also makes the score: 90, 92 and 94.
  const lines = [0, 2, 4].map((at) => `初二7班 ${cells[at]} ${cells[at + 1]} 9${at}`);
  const choices = pasted([`班级 ${header} 姓名 语文`, ...lines].join('\n'), { form });
  const read = readChoices(choices, [], classes);
  // The mode is taken from this result, as only the roster can show whether the numbers belong to
  // the names.
  const sheet = await readSubjectPlans(choices, read, classes, async () => roster);
  expect(sheet).toMatchObject({ matchMode, matchNote: expect.stringContaining(note) });
  const found = sheet.plans[0]?.importable.map(({ studentNo, fullName, rawScore }) => [studentNo, fullName, rawScore]);
  const numberOf = (name = '') => roster.find(({ fullName }) => fullName === name)?.studentNo;
  // Matching by class keeps the number of the sheet; matching by roster takes the one found by
  // name, so 王伟 with 考号 3 is expected as number 1.
  expect(found).toEqual(
    [0, 2, 4].map((at) => [matchMode === 'class' ? cells[at] : numberOf(cells[at + 1]), cells[at + 1], 90 + at]),
  );
});
