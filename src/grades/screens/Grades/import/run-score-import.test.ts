/*
 * Runs the import steps against a fake service and checks, by the order and keys of its calls,
 * where a retry goes on. The record is all that links one run to the next: `runScoreImport`
 * changes it in place, so handing in the same object again is the retry.
 */
import { expect, test } from 'vitest';
import { runScoreImport, type ScoreImportExecution, type ScoreImportOperations } from './run-score-import.ts';

const input = { code: 'IMP-1', subjectCode: 'MATH', fullScore: 120 } as ScoreImportExecution['input'];
const summary = { total: 450, ready: 450, conflicts: 0, create: 0, update: 450 };

const newRecord = (given: Partial<ScoreImportExecution> = {}): ScoreImportExecution => ({
  key: 'k',
  input,
  examId: '',
  batchId: '',
  staged: 0,
  sourceFilename: '月考.xlsx · 数学',
  sourceFingerprint: '',
  mapping: {} as ScoreImportExecution['mapping'],
  rows: Array(450).fill({}),
  ...given,
});

/** Answers every call and lists it; the calls named in `failing` fail once. */
function fakeService(failing: string[] = [], exams: object[] = []) {
  const calls: string[] = [];
  // A call is listed before it can fail, so the failed one and its repeat both show. Its name is
  // taken out of `failing` when it fails.
  const answer = async (call: string, result: unknown) => {
    calls.push(call);
    const index = failing.indexOf(call);
    if (index === -1) return result as never;
    failing.splice(index, 1);
    throw new Error(`${call} failed`);
  };
  const operations: ScoreImportOperations = {
    createExam: () => answer('exam', 'e1'),
    findExams: () => answer('find', exams),
    createBatch: (examId, _name, _fingerprint, _mapping, key) => answer(`batch of ${examId} ${key}`, 'b1'),
    stage: (_, rows, key) => answer(`${rows.length} rows ${key}`, undefined),
    precheck: (_, key) => answer(`precheck ${key}`, summary),
    readRows: () => answer('results', []),
  };
  return { calls, operations };
}

// The 450 rows go as 200, 200 and 50, keyed by where each part starts. When the second part fails,
// `staged` stays at 200 and the next run sends it again under the same key. The fourth run finds
// everything filled in and adds no call.
test('a failed import goes on where it broke off, and a finished one asks for nothing', async () => {
  const { calls, operations } = fakeService(['200 rows k:rows:200', 'precheck k:precheck']);
  const record = newRecord();
  await expect(runScoreImport(record, operations)).rejects.toThrow('200 rows');
  expect(record.staged).toBe(200);
  await expect(runScoreImport(record, operations)).rejects.toThrow('precheck');
  await runScoreImport(record, operations);
  await runScoreImport(record, operations);
  expect(record).toMatchObject({ summary, results: [] });
  expect(calls).toEqual([
    'exam',
    'batch of e1 k:batch',
    '200 rows k:rows:0',
    '200 rows k:rows:200',
    '200 rows k:rows:200',
    '50 rows k:rows:400',
    'precheck k:precheck',
    'precheck k:precheck',
    'results',
  ]);
});

// `e0` differs only in its full score, 100 against 120, so `e7` is taken. When the search finds
// nothing or fails itself, the error of the creation comes out.
test('an exam whose answer was lost is found again, another one of its code is not', async () => {
  const found = fakeService(
    ['exam'],
    [
      { ...input, id: 'e0', fullScore: 100 },
      { ...input, id: 'e7' },
    ],
  );
  const record = newRecord();
  await runScoreImport(record, found.operations);
  expect(record.examId).toBe('e7');
  for (const failing of [['exam'], ['exam', 'find']]) {
    await expect(runScoreImport(newRecord(), fakeService(failing).operations)).rejects.toThrow('exam failed');
  }
});

test('an exam that exists is not created', async () => {
  const { calls, operations } = fakeService();
  await runScoreImport(newRecord({ examId: 'e5', rows: [] }), operations);
  expect(calls).toEqual(['batch of e5 k:batch', 'precheck k:precheck', 'results']);
});
