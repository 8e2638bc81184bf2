import { compareNames } from '#core/name-order.ts';
import type { Exam } from '../../contract/exams.ts';
import type { ExamScore } from '../../contract/scores.ts';
import { computeExamStatistics } from './exam-statistics.ts';
import { latestExamPerSubject, subjectKeyOf } from './related-exams.ts';
import { type AbsenceStrategy, isScored, studentKey } from './score-rows.ts';

/** A subject by its latest exam. */
export interface SubjectSnapshot {
  label: string;
  exam: Exam;
  rows: readonly ExamScore[];
  mean: number | null;
  /** The mean as a share of the full score, in whole percent. */
  normalizedMean: number | null;
  passRate: number | null;
}

/** `scoreSets` has the rows of each exam by its id; an exam without rows has no snapshot. */
export function computeSubjectSnapshots(
  exams: readonly Exam[],
  current: Exam,
  scoreSets: ReadonlyMap<string, readonly ExamScore[]>,
  strategy: AbsenceStrategy = 'exclude',
  customAbsentScore = 0,
): SubjectSnapshot[] {
  const seen = new Set<string>();
  return latestExamPerSubject(exams, current).flatMap((exam) => {
    const rows = scoreSets.get(exam.id);
    const key = subjectKeyOf(exam) || exam.id;
    if (!rows?.length || seen.has(key)) return [];
    seen.add(key);
    const { fullScore } = exam;
    const { mean, passRate } = computeExamStatistics(rows, fullScore, strategy, Math.min(customAbsentScore, fullScore));
    return {
      label: exam.subjectName || exam.subjectCode || exam.title,
      exam,
      rows,
      mean,
      normalizedMean: mean === null || fullScore <= 0 ? null : Math.round((mean / fullScore) * 100),
      passRate,
    };
  });
}

export interface PanoramaStudent {
  /** The student's key. */
  id: string;
  name: string;
  studentNo: string;
  className: string;
}

/** Everybody who stands in one of the snapshots, by name. */
export function panoramaStudents(snapshots: readonly SubjectSnapshot[]): PanoramaStudent[] {
  const students = new Map<string, PanoramaStudent>();
  for (const { rows } of snapshots) {
    for (const row of rows) {
      const id = studentKey(row);
      const { fullName: name, studentNo, className } = row;
      if (id && !students.has(id)) students.set(id, { id, name, studentNo, className });
    }
  }
  return [...students.values()].sort((a, b) => compareNames(a.name, b.name));
}

/** A score as whole percent of the full score, between 0 and 100; null without one. */
export function heatPercent(row: ExamScore | undefined, fullScore: number): number | null {
  if (!row || !isScored(row) || fullScore <= 0) return null;
  return Math.min(100, Math.max(0, Math.round((row.rawScore / fullScore) * 100)));
}
