/*
 * Puts an exam's analysis on the page: a heading with its controls, then a grid of sections. The
 * props go through useAnalysis once, and each section draws from that one analysis object. What
 * appears depends on the teacher's ticks, the current focus and the view mode, and the columns are
 * worked out from the sections that remain. The ticks are state kept here, while the absence
 * strategy belongs to the parent and changes only through its callbacks. The export takes the
 * props instead of the analysis, so it works on the scores as they came in.
 */
import { Download, SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import type { Exam } from '../../../contract/exams.ts';
import type { ExamScore } from '../../../contract/scores.ts';
import {
  ANALYSIS_SECTIONS,
  type AnalysisFocus,
  type AnalysisSectionId,
  type AnalysisViewMode,
  defaultSectionVisibility,
  isInFocus,
  type SectionVisibility,
} from '../../../model/analysis-sections.ts';
import type { AbsenceStrategy, StudentOfRow } from '../../../model/statistics/score-rows.ts';
import { AnalysisSection } from './AnalysisSection.tsx';
import { exportScores } from './export-scores.ts';
import { arrange, REPORT_SECTIONS } from './sections.ts';
import { useAnalysis } from './use-analysis.ts';

export interface ScoreAnalysisProps {
  exam: Exam;
  exams: readonly Exam[];
  /** Those of the exam that the page's filters leave; not empty. */
  scores: readonly ExamScore[];
  viewMode: AnalysisViewMode;
  /**
   * Picks the subtitle and, through isInFocus, which of the ticked sections this tab shows.
   */
  focus: AnalysisFocus;
  /** Empty: compared with none. */
  previousExamId: string;
  /** null without a comparison, while it loads and when that failed. */
  previousScores: readonly ExamScore[] | null;
  previousError: string;
  onPreviousExamChange: (examId: string) => void;
  /** Rows of other exams by exam id, under the same filters. */
  scoreSets: ReadonlyMap<string, readonly ExamScore[]>;
  /**
   * Stands in the heading and in the name of the exported file.
   */
  classLabel: string;
  /**
   * Written into every exported row, so that the file itself tells which filters it was made
   * under.
   */
  filterDescription: string;
  absenceStrategy: AbsenceStrategy;
  /** As typed. */
  customAbsentScore: string;
  onAbsenceStrategyChange: (strategy: AbsenceStrategy) => void;
  onCustomAbsentScoreChange: (text: string) => void;
  /**
   * Asks for three fields only, so that a score row, an attention item or a student of a band flow
   * can be handed over as it is.
   */
  onOpenStudent: (student: Pick<StudentOfRow, 'studentId' | 'fullName' | 'studentNo'>) => void;
}

/**
 * Keyed by focus: a new AnalysisFocus doesn't compile until it has a subtitle here.
 */
const SUBTITLES: Record<AnalysisFocus, string> = {
  overview: '先看整体表现，再定位需要关注的学生。',
  analysis: '选择对比考试，查看分数段流动与班级变化。',
};

/**
 * These take effect from the xl breakpoint up, where the grid has two columns; below it the
 * sections simply follow one another. The class names are written out whole because Tailwind finds
 * them by scanning the source, so they can't be put together from pieces.
 */
const COLUMNS = { left: 'xl:col-start-1', right: 'xl:col-start-2', both: 'xl:col-span-2' };

/** What an exam says, in sections that the teacher chooses. The page makes a new one for each exam (`key`). */
export function ScoreAnalysisSections(props: ScoreAnalysisProps) {
  const { exam, focus, viewMode } = props;
  const analysis = useAnalysis(props);
  // Lasts as long as this instance: when the key changes, the next exam starts from the defaults
  // again.
  const [visible, setVisible] = useState(defaultSectionVisibility);
  const [isChoosing, setChoosing] = useState(false);
  // Serves both the hide button of a section and the checkboxes of the menu, which is how a hidden
  // section comes back. It works from the previous state, so two toggles in one batch both count.
  const toggle = (id: AnalysisSectionId) => setVisible((before) => ({ ...before, [id]: !before[id] }));
  // A filter, so the order of REPORT_SECTIONS stays the order on the page. A section must pass all
  // three tests: outside the class view the radar and the matrix are left out even while ticked,
  // and their ticks are kept for the return.
  const shown = REPORT_SECTIONS.filter(
    ({ id, isForClassesOnly }) => visible[id] && isInFocus(id, focus) && (viewMode === 'class' || !isForClassesOnly),
  );
  // Made from the shown sections and not from the full list, so hiding one pairs the others anew
  // and leaves no gap. A section missing from the map takes both columns.
  const columns = arrange(shown);
  return (
    <>
      <header className="flex flex-wrap items-end gap-x-6 gap-y-3 max-md:px-4">
        <div className="min-w-0">
          <h2 className="font-semibold text-dialog text-ink">
            {exam.title} · 成绩分析
            <span className="ml-3 font-normal text-ink-3 text-small">
              {props.classLabel} · {exam.subjectName}
            </span>
          </h2>
          <p className="text-small">{SUBTITLES[focus]} 缺考策略只影响本页分析，不改写原始成绩。</p>
        </div>
        <div className="ml-auto flex flex-wrap items-center justify-end gap-2">
          <AbsenceCounting {...props} />
          <ExportButton {...props} />
          <Button variant="secondary" aria-expanded={isChoosing} onClick={() => setChoosing(!isChoosing)}>
            <SlidersHorizontal />
            显示模块
          </Button>
        </div>
      </header>
      {isChoosing ? <SectionMenu visible={visible} onToggle={toggle} /> : null}
      <div className="grid grid-flow-row-dense gap-4 max-md:gap-2 xl:grid-cols-[minmax(0,1fr)_320px]">
        {shown.map(({ id, title, hint, Body, Aside }) => (
          <AnalysisSection
            key={id}
            title={title}
            hint={hint?.(analysis)}
            name={id === 'metrics' ? '核心指标' : title}
            onHide={() => toggle(id)}
            aside={Aside ? <Aside analysis={analysis} /> : null}
            className={COLUMNS[columns.get(id) ?? 'both']}
          >
            <Body analysis={analysis} />
          </AnalysisSection>
        ))}
      </div>
    </>
  );
}

/**
 * Holds no state: both fields show what the parent passes and report each change. The cast isn't
 * checked at run time, so the option values must stay those of AbsenceStrategy. The custom score
 * goes up as text, exactly as the field gives it, which can be an empty string while the teacher
 * is typing.
 */
function AbsenceCounting(props: ScoreAnalysisProps) {
  const { absenceStrategy, customAbsentScore, exam } = props;
  return (
    <>
      <Select
        aria-label="缺考统计方式"
        className="w-44"
        value={absenceStrategy}
        onChange={(event) => props.onAbsenceStrategyChange(event.target.value as AbsenceStrategy)}
      >
        <option value="exclude">缺考不计入统计</option>
        <option value="zero">缺考按 0 分统计</option>
        <option value="custom">缺考按自定义分统计</option>
      </Select>
      {absenceStrategy === 'custom' ? (
        <TextInput
          type="number"
          inputMode="decimal"
          aria-label="缺考自定义分数"
          min={0}
          max={exam.fullScore}
          value={customAbsentScore}
          onChange={(event) => props.onCustomAbsentScoreChange(event.target.value)}
          className="w-24"
        />
      ) : null}
    </>
  );
}

/**
 * The empty fallback marks an error without words of its own, and the sentence then leaves the
 * reason out. With the reason "网络中断" it reads "导出失败：网络中断，请重试。", without one "导出失败，请重试。".
 */
function exportFailure(error: unknown): string {
  const reason = messageOf(error, '');
  return reason ? `导出失败：${reason}，请重试。` : '导出失败，请重试。';
}

/**
 * Exports the rows that the filters leave, and can't be pressed when there are none. The message
 * is a sibling of the button, not wrapped with it: as an item of the header's wrapping flex row it
 * can go last and take a line of its own below all the controls.
 */
function ExportButton(props: ScoreAnalysisProps) {
  const { isSaving, message, setMessage, save } = useSaving({ wordsFor: exportFailure });
  const exportAll = () =>
    save(async () => {
      // Awaited before the message is set: a failed export throws here and never reports success.
      await exportScores(props);
      setMessage(`已导出 ${props.scores.length} 条原始成绩；缺考模拟分不会写入文件。`);
    }, '');
  return (
    <>
      <Button
        variant="secondary"
        loading={isSaving}
        loadingText="正在导出…"
        disabled={props.scores.length === 0}
        onClick={exportAll}
      >
        <Download />
        导出 Excel
      </Button>
      {message ? (
        <p role="status" className="order-last basis-full text-right text-note">
          {message}
        </p>
      ) : null}
    </>
  );
}

/** Those that this tab doesn't show stand here, too: they are for the other one. */
function SectionMenu({ visible, onToggle }: { visible: SectionVisibility; onToggle: (id: AnalysisSectionId) => void }) {
  // Ticks follow the visibility alone, not the focus or the view mode. Ticking a section of the
  // other tab therefore changes nothing on the current one, but it is there after switching.
  return (
    <Sheet aria-label="显示模块" className="px-5 py-3 max-md:px-4">
      <h3 className="mb-2 font-semibold text-ink text-small">选择显示的分析模块</h3>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(10.5rem,1fr))] gap-x-4 gap-y-1.5">
        {ANALYSIS_SECTIONS.map(({ id, label }) => (
          <Checkbox key={id} checked={visible[id]} onChange={() => onToggle(id)}>
            {label}
          </Checkbox>
        ))}
      </div>
    </Sheet>
  );
}
