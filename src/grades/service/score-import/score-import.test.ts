/*
 * Runs score imports through the client functions against a test service, from the batch to the
 * commit. Before each test there is a school with two teachers, a class for each of them and one
 * exam, and the homeroom teacher is signed in. The helper check() creates a batch, stages the rows
 * and prechecks them, which is the order an import takes; a test then commits the batch or reads
 * the results. Several tests change the data or the user between precheck and commit, since the
 * commit has to judge anew.
 */
import { eq, sql } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { students } from '#roster/service/tables.ts';
import { buildClass, buildStudent } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import {
  commitScoreImport,
  createScoreImportBatch,
  listScoreImportRowResults,
  precheckScoreImport,
  stageScoreImportRows,
} from '../../client/score-import.ts';
import { getScoreDetail, listExamScores, listScoreRevisions } from '../../client/scores.ts';
import type { StagedScoreRow } from '../../contract/score-import.ts';
import { scoreImports } from '../tables.ts';
import { buildExam, buildScore, buildSubjectTeacher } from '../testing.ts';
import { forgetScoreSheets } from './score-imports.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let colleague: BuiltTeacher;
let accountId: string;
let classId: string;
let otherClassId: string;
let examId: string;

beforeEach(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  colleague = await buildTeacher(db);
  // The teachers have to exist before the school that takes them in. The parentheses let the
  // destructuring assign to the variable declared above.
  ({ accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [homeroom, colleague] }));
  classId = await buildClass(db, accountId, homeroom, { name: '初二7班' });
  otherClassId = await buildClass(db, accountId, colleague, { name: '初二1班' });
  examId = await buildExam(db, accountId, homeroom);
  // Client calls act for whoever signed in last, so a test can switch to the colleague halfway.
  signInAs(service, homeroom, accountId);
});

/** [number, name, score]; a text in place of the score is the status. */
type Row = [studentNo: string, fullName: string, score: number | string, classGroupId?: string];

/**
 * Numbers start at 2, as in a sheet whose first line is the heading. A row without a class of its
 * own goes to the homeroom teacher's.
 */
const staged = (rows: Row[]): StagedScoreRow[] =>
  rows.map(([schoolStudentNo, fullName, score, classGroupId = classId], index) => ({
    rowNumber: index + 2,
    fullName,
    classGroupId,
    className: '',
    identifiers: { schoolStudentNo },
    scoreStatus: typeof score === 'number' ? 'PRESENT' : score,
    scores: { raw: typeof score === 'number' ? score : null },
    items: [],
  }));

async function check(rows: Row[]) {
  const batchId = await createScoreImportBatch(examId, '期中.xlsx · 数学', 'a'.repeat(64));
  await stageScoreImportRows(batchId, staged(rows));
  return { batchId, summary: await precheckScoreImport(batchId) };
}

const member = (studentNo: string, fullName: string, more: Partial<typeof students.$inferInsert> = {}) =>
  buildStudent(service.db, accountId, classId, { studentNo, fullName, ...more });

// One row for each outcome: 王伟 is matched despite the zeros and the space, 李静 has a MISSING record
// to fill, 新同学 is made, and the last row is skipped though the roster has no such student.
test('a sheet arrives once, each score with the right child', async () => {
  await member('12', '王伟');
  const late = await member('13', '李静');
  await buildScore(service.db, examId, classId, late, 'MISSING');
  const { batchId, summary } = await check([
    ['0012', '王 伟', 86.5],
    ['13', '李静', 'ABSENT'],
    ['14', '新同学', 70],
    ['15', '没考', 'MISSING'],
  ]);
  // The three ready rows are one first score for a listed student, one new student and one update;
  // the skipped row is in the total alone.
  expect(summary).toEqual({ total: 4, ready: 3, conflicts: 0, create: 1, update: 1 });
  const before = await listExamScores(examId);
  // A precheck writes nothing: 新同学 is not listed yet, and 王伟, who has no record, is shown as
  // MISSING.
  expect(before).toMatchObject([{ scoreStatus: 'MISSING' }, { scoreStatus: 'MISSING' }]);

  const key = `${batchId}:commit`;
  const written = { applied: 3, createdStudents: 1 };
  expect(await commitScoreImport(batchId, key)).toEqual({ ...written, alreadyCommitted: false });
  expect(await commitScoreImport(batchId, key)).toEqual({ ...written, alreadyCommitted: true });
  // A repeated commit returns the first result, with the same key or with none.
  expect(await commitScoreImport(batchId)).toEqual({ ...written, alreadyCommitted: true });

  const after = await listExamScores(examId);
  expect(after.map(({ fullName, rawScore, scoreStatus }) => [fullName, rawScore, scoreStatus])).toEqual([
    ['王伟', 86.5, 'PRESENT'],
    ['李静', null, 'ABSENT'],
    ['新同学', 70, 'PRESENT'],
  ]);
  const [first, second] = after.map(({ id }) => id ?? '');
  // A first import gives version 1, and the points are kept as the item TOTAL as well.
  expect(await getScoreDetail(first ?? '')).toMatchObject({ version: 1, items: [{ code: 'TOTAL', score: 86.5 }] });
  expect(await listScoreRevisions(second ?? '')).toMatchObject([{ reason: '导入成绩：期中.xlsx · 数学' }]);
  const [newcomer] = await service.db.select().from(students).where(eq(students.fullName, '新同学'));
  expect(newcomer).toMatchObject({ status: 'PROVISIONAL', studentNo: '14' });

  // Both have a score by now, the student made by the first import included, so each row is
  // refused. The commit still succeeds and applies nothing.
  const again = await check([
    ['12', '王伟', 90],
    ['14', '新同学', 70],
  ]);
  expect(again.summary).toMatchObject({ ready: 0, conflicts: 2 });
  expect(await commitScoreImport(again.batchId)).toMatchObject({ applied: 0, createdStudents: 0 });
});

test('what does not fit is kept out, row by row, with its reason', async () => {
  const scored = await member('1', '已有成绩');
  await buildScore(service.db, examId, classId, scored, 60);
  await member('2', '王伟');
  await member('3', '李静', { status: 'ARCHIVED' });
  await member('4', '张敏');
  // Has number 9 in the colleague's class, so that a row for the homeroom class finds the child
  // elsewhere.
  await buildStudent(service.db, accountId, otherClassId, { studentNo: '9', fullName: '转走的' });
  const clubId = await buildClass(service.db, accountId, homeroom, { name: '合唱团', type: 'CLUB' });
  // The teacher's own class, but in their personal account while the exam is of the school: the
  // mismatch is reported although they lead it.
  const atHomeId = await buildClass(service.db, homeroom.accountId, homeroom, { name: '晚托班' });
  // A string must equal all errors joined by commas; a pattern is for refusals in words, of which
  // a part is enough.
  const cases: [Row, string | RegExp][] = [
    [['1', '已有成绩', 80], 'EXAM_SCORE_ALREADY_EXISTS'],
    [['2', '王芳', 80], /学号 2 是王伟.*匹配名册/],
    [['20', '王伟', 80], /王伟的学号是 2/],
    [['3', '李静', 80], /已归档/],
    [['9', '转走的', 80], /在初二1班的名册中/],
    [['4', '张敏', 80], 'DUPLICATE_STUDENT_IN_BATCH'],
    [['04', '张敏', 81], 'DUPLICATE_STUDENT_IN_BATCH'],
    [['30', '同号甲', 80], 'DUPLICATE_STUDENT_IN_BATCH'],
    [['30', '同号乙', 80], 'DUPLICATE_STUDENT_IN_BATCH'],
    [['31', '超分', 100.5], 'RAW_SCORE_INVALID'],
    [['应考', '实考', 48], /不是学生/],
    [['', '', 80], 'FULL_NAME_REQUIRED,IDENTIFIER_REQUIRED'],
    [['32', '别班的', 80, otherClassId], 'CLASS_WRITE_SCOPE_UNAVAILABLE'],
    [['33', '社团的', 80, clubId], /社团/],
    [['36', '校外的', 80, atHomeId], 'CLASS_ORGANIZATION_MISMATCH'],
    [['34', '没有班级', 80, crypto.randomUUID()], 'CLASS_ID_NOT_FOUND'],
    [['35', '班级写错', 80, '初二7班'], 'CLASS_ID_INVALID'],
  ];
  const { batchId, summary } = await check(cases.map(([row]) => row));
  // Nothing is counted under `create`, though the two rows with number 30 would each have made a
  // student had they come alone.
  expect(summary).toEqual({ total: 17, ready: 0, conflicts: 17, create: 0, update: 0 });
  const results = await listScoreImportRowResults(batchId);
  cases.forEach(([[studentNo, name], reason], index) => {
    // Number and name stand on both sides of the comparison, so a failure shows which row it is
    // about.
    const said = `${studentNo} ${name}: ${results[index]?.errors.join()}`;
    expect(said).toEqual(reason instanceof RegExp ? expect.stringMatching(reason) : `${studentNo} ${name}: ${reason}`);
  });
});

test('a score is for the present student, though a graduate of the class had her number and name', async () => {
  // The graduate is built first, so that simply taking the first match could pick the archived
  // student and refuse the row.
  await member('1', '王伟', { status: 'ARCHIVED' });
  await member('1', '王伟');
  expect((await check([['1', '王伟', 80]])).summary).toMatchObject({ ready: 1, conflicts: 0 });
});

test('whoever teaches one subject adds no students; what has changed since the precheck counts', async () => {
  const studentId = await member('1', '王伟');
  await member('2', '李静');
  // Lets the colleague write 数学 scores in a class that they do not lead. Known students are
  // accepted, and the unknown one is refused instead of made.
  await buildSubjectTeacher(service.db, accountId, classId, colleague, '数学');
  signInAs(service, colleague, accountId);
  const { batchId, summary } = await check([
    ['1', '王伟', 80],
    ['2', '李静', 85],
    ['3', '新同学', 70],
  ]);
  expect(summary).toMatchObject({ ready: 2, conflicts: 1, create: 0 });
  expect((await listScoreImportRowResults(batchId))[2]?.errors).toEqual(['名册中没有新同学，请先由班主任添加']);

  // Arrives after the precheck found the row ready. The commit applies one row instead of two, and
  // the 60 is not replaced by 80.
  await buildScore(service.db, examId, classId, studentId, 60);
  expect(await commitScoreImport(batchId)).toMatchObject({ applied: 1 });
  expect(await listExamScores(examId)).toMatchObject([{ rawScore: 60 }, { rawScore: 85 }]);
});

test('a sheet is forgotten after a day, but not that it was imported', async () => {
  await member('1', '王伟');
  // Both are prechecked before either is committed, so the same row is ready in each; what differs
  // later is only that one was committed.
  const [done, left] = [await check([['1', '王伟', 80]]), await check([['1', '王伟', 80]])];
  await commitScoreImport(done.batchId);
  // Makes every import 25 hours old, just past the day that sheets are kept.
  await service.db.update(scoreImports).set({ createdAt: new Date(Date.now() - 25 * 3_600_000) });
  await forgetScoreSheets(service.db);
  expect(await listScoreImportRowResults(done.batchId)).toEqual([]);
  // The rows are gone, yet the result is still known. The import that was never committed can't be
  // found any more.
  expect(await commitScoreImport(done.batchId)).toMatchObject({ applied: 1, alreadyCommitted: true });
  await expect(commitScoreImport(left.batchId)).rejects.toMatchObject({ status: 404 });
});

test('an import holds one sheet, in however many parts it comes', async () => {
  const { batchId } = await check([['1', '王伟', 80]]);
  // Copies the one staged row, number 2, to the numbers 4 to 10003, which makes 10001 rows in all
  // and leaves number 3 free.
  await service.db.execute(sql`insert into score_import_rows (import_id, row_number, content)
    select import_id, number, content from score_import_rows, generate_series(4, 10003) number where import_id = ${batchId}`);
  const rows = staged([
    ['1', '王伟', 81],
    ['2', '李静', 82],
  ]);
  // Sending row 2 again replaces it and adds nothing, so it is accepted even at this size. The
  // next call brings row 3 as well, and that one is too many.
  await stageScoreImportRows(batchId, rows.slice(0, 1));
  await expect(stageScoreImportRows(batchId, rows)).rejects.toThrow('请分批导入');
});

// The colleague belongs to the same school, which is not enough: the batch was started by somebody
// else.
test('nobody goes on with the import of another', async () => {
  const { batchId } = await check([['1', '王伟', 80]]);
  signInAs(service, colleague, accountId);
  await expect(commitScoreImport(batchId)).rejects.toMatchObject({ status: 403 });
});
