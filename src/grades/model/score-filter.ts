import type { ExamScore } from '../contract/scores.ts';
import { studentKey } from './statistics/score-rows.ts';

/** What the grade centre shows of an exam. An empty text leaves out nothing. */
export interface ScoreFilter {
  classId: string;
  search: string;
  /** A `ScoreStatus`. */
  status: string;
  /** Who came to the class later isn't missing in an exam, but a score that was forgotten can be entered. */
  withLaterOnes: boolean;
}

export function filterScoreRows(
  rows: readonly ExamScore[],
  { classId, search, status, withLaterOnes }: ScoreFilter,
): ExamScore[] {
  const wanted = search.trim().toLocaleLowerCase();
  return rows.filter(
    (row) =>
      (!classId || row.classGroupId === classId) &&
      (!status || row.scoreStatus === status) &&
      (withLaterOnes || !row.cameLater) &&
      (!wanted || `${row.fullName} ${row.studentNo}`.toLocaleLowerCase().includes(wanted)),
  );
}

/** The students whom an exam lists in a class. */
export const studentsInClass = (rows: readonly ExamScore[], classId: string): ReadonlySet<string> =>
  new Set(rows.flatMap((row) => (row.classGroupId === classId && !row.cameLater ? studentKey(row) : [])));

/**
 * The same of an exam that stands beside the current one. A class that was made or filled anew since has no past of its
 * own: where fewer than half of its present students were in it, they are shown wherever they were.
 */
export function filterOtherExam(
  rows: readonly ExamScore[],
  present: ReadonlySet<string>,
  filter: ScoreFilter,
): ExamScore[] {
  const ofPresent = rows.filter((row) => present.has(studentKey(row)));
  const stayed = ofPresent.filter(({ classGroupId }) => classGroupId === filter.classId).length;
  return stayed * 2 < present.size
    ? filterScoreRows(ofPresent, { ...filter, classId: '' })
    : filterScoreRows(rows, filter);
}
