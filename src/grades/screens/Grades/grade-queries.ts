import type { UseQueryResult } from '@tanstack/react-query';
import type { ServiceReadResult } from '../../client/request.ts';
import { listExamScores } from '../../client/scores.ts';
import type { ExamScore } from '../../contract/scores.ts';

/** For queries, which want to fail: the error has what `describeServiceError` reads. */
export async function unlessUnavailable<Data extends object>(reading: Promise<ServiceReadResult<Data>>): Promise<Data> {
  const result = await reading;
  if (result.kind === 'ready') return result;
  const { message, httpStatus, code } = result;
  throw Object.assign(new Error(message), { httpStatus, code });
}

/** Going back to an exam shows its scores at once, while they are read again. */
const KEPT_MS = 5 * 60_000;

export const scoresQuery = (root: readonly unknown[], examId: string, enabled: boolean) => ({
  queryKey: [...root, 'scores', examId],
  queryFn: async ({ signal }: { signal: AbortSignal }) =>
    (await unlessUnavailable(listExamScores(examId, signal))).scores,
  enabled: enabled && examId !== '',
  gcTime: KEPT_MS,
});

/** The scores of several exams, read side by side. Each fails on its own. */
export const combineScores = (results: UseQueryResult<ExamScore[]>[]) => ({
  rows: results.map(({ data }) => data),
  errors: results.map(({ error }) => error?.message ?? ''),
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
