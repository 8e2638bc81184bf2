/*
 * Lets the user pick an earlier exam and lists how each matched student changed since then.
 * ComparisonSelect reports the pick to the analysis, which supplies previousScores and progress to
 * ProgressTable in return. The table renders only the rows near the visible part of its scroller
 * and fills the rest with gap rows. Whether changes are shown in points or in percentage points
 * hangs on one flag, comparesRates, in the heading, the note and the lines alike.
 */
import { ArrowRight, Minus, TrendingDown, TrendingUp } from 'lucide-react';
import { useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Select } from '#core/kit/Select.tsx';
import { Table } from '#core/kit/Table.tsx';
import { RowGap, useRowsInView } from '#core/kit/use-rows-in-view.tsx';
import { formatSignedDelta } from '#core/signed-delta.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { comparableEarlierExams } from '../../../../model/statistics/related-exams.ts';
import type { ScoreProgressRow } from '../../../../model/statistics/score-progress.ts';
import { isScored, studentKey } from '../../../../model/statistics/score-rows.ts';
import type { Analysis } from '../use-analysis.ts';
import { StudentButton } from './StudentButton.tsx';

/**
 * The hook reckons with this one height for all rows. If the content of a ProgressLine makes it
 * taller or shorter, this has to follow, or the gaps no longer fit the rows and scrolling drifts.
 */
const ROW_HEIGHT = 44;

/**
 * The select holds no state of its own: its value comes from the analysis and a change goes back
 * there. The first option hands over an empty id, which ProgressTable takes as no exam chosen.
 */
export function ComparisonSelect({ analysis }: { analysis: Analysis }) {
  const { exams, exam, previousExamId, onPreviousExamChange } = analysis;
  const options = useMemo(() => comparableEarlierExams(exams, exam), [exams, exam]);
  return (
    <Select
      aria-label="对比考试"
      className="w-70 max-w-full"
      value={previousExamId}
      onChange={(event) => onPreviousExamChange(event.target.value)}
    >
      <option value="">选择对比考试（如上学期月考）</option>
      {options.map(({ id, title, occurredOn }) => (
        <option key={id} value={id}>
          {title} · {occurredOn}
        </option>
      ))}
    </Select>
  );
}

/** Each student in both exams, who moved up most first. */
export function ProgressTable({ analysis }: { analysis: Analysis }) {
  const { scores, previousScores, previousExamId, previousError, progress, comparesRates } = analysis;
  // The indexes point into progress. The heights above and below stand in for the rows left out,
  // which keeps the scrollbar in proportion to the full list.
  const { attachScroller, indexes, above, below } = useRowsInView(progress.length, ROW_HEIGHT);
  // A dash stands here while there are no earlier scores, because 0 would say that nobody had a
  // normal score.
  const presentBefore = previousScores ? previousScores.filter(isScored).length : '—';

  // The order of the tests matters. Without a chosen exam nothing is being read, so that comes
  // first; missing scores then mean either an error or reading still under way; only with both
  // lists there can an empty progress mean that no student matched. Null means that the rows need
  // no message.
  function message() {
    if (!previousExamId) return '选择一场同学科考试后自动对比历史差值。';
    if (!previousScores) return previousError || '正在读取对比考试成绩…';
    return progress.length === 0 ? '两场考试暂无可匹配的正常成绩。' : null;
  }

  return (
    <>
      <p className="flex flex-wrap justify-between gap-x-6 px-5 pb-2.5 text-note max-md:px-4">
        <span className="text-ink">
          本次正常 {scores.filter(isScored).length} 人 · 比较正常 {presentBefore} 人 · 两次匹配 {progress.length} 人。
        </span>
        <span className="text-ink-3">
          名次为各次当前样本内排名，人数变化会影响名次。
          {comparesRates ? '满分不同，主要显示得分率变化（百分点）。' : '分数变化为原始分差。'}
        </span>
      </p>
      <div ref={attachScroller} className="max-h-[344px] overflow-y-auto border-line border-t [--top-bar:0px]">
        <Table aria-rowcount={progress.length + 1}>
          <thead>
            <tr>
              <th>学生</th>
              <th className="max-md:hidden">班级</th>
              <th data-number>历史分 / 本次分</th>
              <th data-number>{comparesRates ? '得分率变化（百分点）' : '分数变化'}</th>
              <th data-number className="max-md:hidden">
                名次浮动
              </th>
            </tr>
          </thead>
          <tbody>
            <RowGap height={above} columns={5} />
            {indexes.map((index) => {
              // An index beyond the end of progress gives no line instead of an error.
              const row = progress[index];
              return row ? <ProgressLine key={studentKey(row)} analysis={analysis} row={row} index={index} /> : null;
            })}
            <RowGap height={below} columns={5} />
            {message() ? (
              <tr>
                <td colSpan={5} className="text-center!">
                  {message()}
                </td>
              </tr>
            ) : null}
          </tbody>
        </Table>
      </div>
    </>
  );
}

/**
 * The row index counts from 1 and the heading is row 1, so index 0 becomes row 2, in step with the
 * table's row count of length + 1. Assistive technology needs these numbers because only some of
 * the rows are in the DOM. On narrow screens the class and rank columns are hidden, and the rank
 * change moves under the score change.
 */
function ProgressLine({ analysis, row, index }: { analysis: Analysis; row: ScoreProgressRow; index: number }) {
  // A missing rate change counts as 0 and so gets the level icon and the neutral tone. Icon, tone
  // and text all follow this one number.
  const change = analysis.comparesRates ? (row.rateChange ?? 0) : row.scoreChange;
  const Icon = change > 0 ? TrendingUp : change < 0 ? TrendingDown : Minus;
  return (
    <tr aria-rowindex={index + 2}>
      <th scope="row">
        <span className="flex items-center gap-2.5">
          <StudentAvatar
            studentId={row.studentId}
            studentName={row.fullName}
            gender={row.gender}
            className="size-7 shrink-0 rounded-full max-md:hidden"
          />
          <StudentButton analysis={analysis} student={row} isBesideNumber />
          <span className="font-normal text-ink-3 text-note max-md:hidden">{row.studentNo}</span>
        </span>
      </th>
      <td className="max-md:hidden">{row.className || '—'}</td>
      <td data-number className="whitespace-nowrap">
        {row.previousScore} <ArrowRight aria-label="→" className="inline size-3" />{' '}
        <span className="font-semibold text-ink">{row.currentScore}</span>
      </td>
      <td data-number className={classNames('whitespace-nowrap', toneOf(change))}>
        <Icon className="mr-1 inline size-3.5" />
        {formatSignedDelta(change)}
        {analysis.comparesRates ? ' 个百分点' : ' 分'}
        <span className="block text-note md:hidden">
          <RankChange change={row.rankChange} />
        </span>
      </td>
      <td data-number className="whitespace-nowrap max-md:hidden">
        <RankChange change={row.rankChange} />
      </td>
    </tr>
  );
}

/**
 * Serves score and rank changes alike, which works because a positive number is an improvement in
 * both.
 */
const toneOf = (change: number) => (change > 0 ? 'text-good' : change < 0 ? 'text-bad' : 'text-ink-3');

/**
 * The words carry the direction, so the minus sign is dropped: 3 reads as up 3 places, -3 as down
 * 3, and 0 as level.
 */
function RankChange({ change }: { change: number }) {
  const text = change > 0 ? `▲ 上升 ${change} 名` : change < 0 ? `▼ 下降 ${-change} 名` : '— 持平';
  return <span className={toneOf(change)}>{text}</span>;
}
