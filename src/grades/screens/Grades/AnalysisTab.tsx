/*
 * Shows the analysis of the chosen exam's scores, for one of two focuses, under notices about data
 * that failed or is still being read. Exam, scores and comparison come from the grade centre. How
 * absent students count is state that the caller holds through `useAbsenceCounting` and passes in.
 * Where there is no exam or no score, a panel says why.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { AnalysisFocus } from '../../model/analysis-sections.ts';
import type { AbsenceStrategy } from '../../model/statistics/score-rows.ts';
import { type ScoreAnalysisProps, ScoreAnalysisSections } from './report/ScoreAnalysisSections.tsx';
import type { GradeCentre } from './use-grade-centre.ts';

/** How absent students count in the analysis. */
export function useAbsenceCounting() {
  // The custom score is kept as text, '0' at first. The four names are those of the props of
  // `ScoreAnalysisSections`, which gets them spread.
  const [absenceStrategy, onAbsenceStrategyChange] = useState<AbsenceStrategy>('exclude');
  const [customAbsentScore, onCustomAbsentScoreChange] = useState('0');
  return { absenceStrategy, onAbsenceStrategyChange, customAbsentScore, onCustomAbsentScoreChange };
}

/** The tabs 概览 and 对比分析. */
export function AnalysisTab({
  centre,
  focus,
  absence,
  onOpenStudent,
}: {
  centre: GradeCentre;
  focus: AnalysisFocus;
  absence: ReturnType<typeof useAbsenceCounting>;
  onOpenStudent: ScoreAnalysisProps['onOpenStudent'];
}) {
  const { analysis, currentExam, scores } = centre;
  const retry = (label: string) => (
    <Button variant="secondary" size="sm" onClick={centre.reload}>
      {label}
    </Button>
  );
  // On an error nothing is drawn here, because the page has its own panel for it. Scores that are
  // there are still analysed.
  if (!currentExam || !scores?.length) return centre.error ? null : <NothingToAnalyse centre={centre} />;
  // The key gives another exam fresh sections. After a failed comparison the compared scores are
  // passed as null, so that no figures appear next to the error.
  return (
    <>
      {focus === 'analysis' && analysis.comparisonError ? (
        <StatusPanel
          compact
          tone="error"
          title="对比成绩读取失败"
          description={analysis.comparisonError}
          action={retry('重新读取对比成绩')}
        />
      ) : null}
      {focus === 'overview' && analysis.subjectErrors.length > 0 ? (
        <StatusPanel
          compact
          tone="error"
          title="部分学科读取失败"
          description={analysis.subjectErrors.join('；')}
          action={retry('重试学科读取')}
        />
      ) : null}
      {focus === 'overview' && analysis.isReadingSubjects ? (
        <p role="status" className="text-note max-md:px-4">
          正在读取各科快照，当前结果尚未完整…
        </p>
      ) : null}
      <ScoreAnalysisSections
        key={currentExam.id}
        exam={currentExam}
        exams={analysis.exams}
        scores={scores}
        viewMode={centre.viewMode}
        focus={focus}
        previousExamId={analysis.comparedExamId}
        previousScores={analysis.comparisonError ? null : analysis.comparedScores}
        previousError={analysis.comparisonError}
        onPreviousExamChange={analysis.compareWith}
        scoreSets={analysis.scoreSets}
        classLabel={centre.classLabel}
        filterDescription={centre.filterDescription}
        onOpenStudent={onOpenStudent}
        {...absence}
      />
    </>
  );
}

function NothingToAnalyse({ centre: { exams, currentExam, currentScores } }: { centre: GradeCentre }) {
  // With an exam chosen its scores are awaited, without one the list of exams.
  const isReading = currentExam ? !currentScores.data : !exams;
  // These words fit an exam without scores; the cases below replace what differs.
  let title = '这场考试还没有成绩';
  let description = currentExam ? '可以导入成绩，或在成绩明细中补录。' : '新建考试或导入成绩后，即可查看分析。';
  if (isReading) title = '正在读取成绩…';
  else if (!currentExam) title = '还没有考试';
  else if (currentScores.data?.length) {
    // Rows were read for the exam, yet `scores` is empty: say 40 were read and none passed the
    // filters.
    title = '当前筛选没有匹配成绩';
    description = '调整班级、学生或状态筛选后重试。';
  }
  return <StatusPanel compact tone={isReading ? 'loading' : 'empty'} title={title} description={description} />;
}
