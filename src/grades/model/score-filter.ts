import type { ExamScore } from '../contract/scores.ts';

/** What the grade centre shows of an exam. An empty text leaves out nothing. */
export interface ScoreFilter {
  classId: string;
  search: string;
  /** A `ScoreStatus`. */
  status: string;
}

export function filterScoreRows(rows: readonly ExamScore[], { classId, search, status }: ScoreFilter): ExamScore[] {
  const wanted = search.trim().toLocaleLowerCase();
  return rows.filter(
    (row) =>
      (!classId || row.classGroupId === classId) &&
      (!status || row.scoreStatus === status) &&
      (!wanted || `${row.fullName} ${row.studentNo}`.toLocaleLowerCase().includes(wanted)),
  );
}
