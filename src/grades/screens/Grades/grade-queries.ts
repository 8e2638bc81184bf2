import type { UseQueryResult } from '@tanstack/react-query';
import { messageOf } from '#core/request/errors.ts';
import { listExamScores } from '../../client/scores.ts';
import type { ExamScore } from '../../contract/scores.ts';

/** Going back to an exam shows its scores at once, while they are read again. */
const KEPT_MS = 5 * 60_000;

export const scoresQuery = (root: readonly unknown[], examId: string, enabled: boolean) => ({
  queryKey: [...root, 'scores', examId],
  queryFn: ({ signal }: { signal: AbortSignal }) => listExamScores(examId, signal),
  enabled: enabled && examId !== '',
  gcTime: KEPT_MS,
});

/** Why scores couldn't be read; empty when they could. */
export const scoresProblem = (error: unknown) => (error ? messageOf(error, '暂时无法读取成绩') : '');

/** The scores of several exams, read side by side. Each fails on its own. */
export const combineScores = (results: UseQueryResult<ExamScore[]>[]) => ({
  rows: results.map(({ data }) => data),
  errors: results.map(({ error }) => scoresProblem(error)),
  isLoading: results.some(({ isLoading }) => isLoading),
});

const classesByRows = new WeakMap<readonly ExamScore[], Map<string, string>>();

/** The names of the classes in the rows, by id. */
export function classesOf(rows: readonly ExamScore[]): Map<string, string> {
  const classes = classesByRows.get(rows) ?? new Map(rows.map((row) => [row.classGroupId, row.className]));
  classes.delete('');
  classesByRows.set(rows, classes);
  return classes;
}
