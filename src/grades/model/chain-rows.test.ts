/*
 * Sorts four submissions with toChainRows and checks counts, filters and search on the result,
 * then the file names on their own.
 */
import { expect, test } from 'vitest';
import type { SubmissionStatus, TaskSubmission } from '../contract/checkin.ts';
import { chainCounts, chainFileName, findChainRows, toChainRows } from './chain-rows.ts';

const row = (name: string, studentNo: string, status: SubmissionStatus) =>
  ({ studentId: name, student: { name, studentNo, enrollmentType: 'NORMAL' }, status }) as TaskSubmission;

const rows = toChainRows([
  row('李雨桐', '10', 'REVISION_REQUIRED'),
  row('插班', ' ', 'PENDING'),
  row('王子墨', '2', 'APPROVED'),
  row('陈思远', '1', 'SUBMITTED'),
]);
const names = (found: typeof rows) => found.map(({ submission }) => submission.studentId);

test('students are numbered by their numbers; who must correct something still counts as open', () => {
  expect(names(rows)).toEqual(['陈思远', '王子墨', '李雨桐', '插班']);
  // 李雨桐 is counted under both PENDING and EXCEPTION, so the three counts add up to 5, not to ALL.
  expect(chainCounts(rows)).toEqual({ ALL: 4, COMPLETED: 2, PENDING: 2, EXCEPTION: 1, completionRate: 50 });
  expect(chainCounts([]).completionRate).toBe(0);
  expect(names(findChainRows(rows, 'PENDING', ''))).toEqual(['李雨桐', '插班']);
  // The trimmed 1 is found in the student numbers 1 and 10; 王子墨 has 2 as number and place, 插班 only
  // the place 4.
  expect(names(findChainRows(rows, 'ALL', ' 1 '))).toEqual(['陈思远', '李雨桐']);
});

test.each([
  ['5/12 作业: 打卡', '5_12 作业_ 打卡-打卡结果.csv'],
  ['  ', '打卡-打卡结果.csv'],
  ['长'.repeat(100), `${'长'.repeat(80)}-打卡结果.csv`],
])('the results of "%s" are saved as %s', (name, file) => {
  expect(chainFileName(name)).toBe(file);
});
