import type { Exam } from '../../../contract/exams.ts';
import type { ExamScore } from '../../../contract/scores.ts';
import type { AnalysisFocus, AnalysisViewMode } from '../../../model/analysis-sections.ts';
import type { AbsenceStrategy, StudentOfRow } from '../../../model/statistics/score-rows.ts';

export interface ScoreAnalysisProps {
  exam: Exam;
  exams: readonly Exam[];
  /** Those of the exam that the page's filters leave; not empty. */
  scores: readonly ExamScore[];
  viewMode: AnalysisViewMode;
  focus: AnalysisFocus;
  /** Empty: compared with none. */
  previousExamId: string;
  /** null without a comparison, while it loads and when that failed. */
  previousScores: readonly ExamScore[] | null;
  previousError: string;
  onPreviousExamChange: (examId: string) => void;
  /** Rows of other exams by exam id, under the same filters. */
  scoreSets: ReadonlyMap<string, readonly ExamScore[]>;
  classLabel: string;
  filterDescription: string;
  absenceStrategy: AbsenceStrategy;
  /** As typed. */
  customAbsentScore: string;
  onAbsenceStrategyChange: (strategy: AbsenceStrategy) => void;
  onCustomAbsentScoreChange: (text: string) => void;
  onOpenStudent: (student: Pick<StudentOfRow, 'studentId' | 'fullName' | 'studentNo'>) => void;
}

/** What an exam says, in sections that the teacher chooses. The page makes a new one for each exam (`key`). */
export function ScoreAnalysisSections({ exam }: ScoreAnalysisProps) {
  return <h2 className="text-lead">{exam.title} · 成绩分析</h2>;
}
