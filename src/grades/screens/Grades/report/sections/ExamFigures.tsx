/*
 * Lays out the figures of one exam in three blocks: an overview of the scope, the main metrics,
 * and measures of the paper's quality. Nearly all values are read ready-made from the statistics
 * of the analysis and only formatted here; the number of students covered is the one count taken
 * from the score rows.
 */
import type { ReactNode } from 'react';
import { Fact, Facts } from '#core/kit/Facts.tsx';
import { Figure } from '#core/kit/FigureGrid.tsx';
import { formatRate, formatValue, studentKey } from '../../../../model/statistics/score-rows.ts';
import type { Analysis } from '../use-analysis.ts';

/**
 * Applies to the students counted in the mean and rates: 1 to 29 bring up the warning, 30 do not,
 * and 0 shows none either. The warning's text spells out the 30 itself, so both have to change
 * together.
 */
const SMALL_SAMPLE = 30;

/** The outer lines of the figures lie under the sheet's own edge. */
const Figures = ({ columns, children }: { columns: string; children: ReactNode }) => (
  <div className={`grid grow overflow-hidden border-line border-t ${columns}`}>{children}</div>
);

/**
 * Splits a formatted rate into number and unit, so that a text such as "85%" becomes "85" with "%"
 * passed separately. A null rate gets no unit, which leaves the formatter's placeholder standing
 * alone.
 */
const RateFigure = ({ label, rate }: { label: string; rate: number | null }) => (
  <Figure label={label} value={formatRate(rate).replace('%', '')} unit={rate === null ? undefined : '%'} />
);

/**
 * In class mode the scope is the class label and the subjects are counted by snapshot. In the
 * other mode the scope is a fixed label and the number of subjects is 1.
 */
export function OverviewFigures({ analysis }: { analysis: Analysis }) {
  const { scores, statistics, viewMode, classLabel, counted, snapshots } = analysis;
  const isOfClass = viewMode === 'class';
  // The set counts a student with several rows once, and the filter drops rows whose key is empty,
  // which would otherwise count together as one more student.
  const covered = new Set(scores.map(studentKey).filter(Boolean)).size;
  const scope = isOfClass ? classLabel : '任课教师';
  return (
    <>
      <Figures columns="grid-cols-2 lg:grid-cols-6">
        <Figure
          label={isOfClass ? '分析班级' : '分析范围'}
          // Words need more room than figures.
          value={<span className="block truncate text-dialog leading-7.5">{scope}</span>}
        />
        <Figure label="覆盖学生" value={covered} />
        <Figure label="分析学科" value={isOfClass ? snapshots.length : 1} unit=" 科" />
        <Figure label="本场均分" value={formatValue(statistics.mean)} />
        <RateFigure label="及格率" rate={statistics.passRate} />
        <RateFigure label="优秀率" rate={statistics.excellentRate} />
      </Figures>
      <p className="border-line border-t px-5 py-2.5 text-ink-3 text-note max-md:px-4">
        统计口径：{counted} 人计入均分、及格率和优秀率
        {counted > 0 && counted < SMALL_SAMPLE ? (
          <span className="ml-3 text-warn">样本量较小（少于 30 人），结论仅作参考</span>
        ) : null}
      </p>
    </>
  );
}

export function ExamMetrics({ analysis: { statistics } }: { analysis: Analysis }) {
  return (
    <Figures columns="grid-cols-2">
      <Figure label="平均分" value={formatValue(statistics.mean)} />
      <Figure label="中位数" value={formatValue(statistics.median)} />
      <RateFigure label="及格率" rate={statistics.passRate} />
      <RateFigure label="优秀率" rate={statistics.excellentRate} />
      <Figure label="标准差" value={formatValue(statistics.standardDeviation)} />
      <Figure label="缺考人数" value={statistics.absent} />
    </Figures>
  );
}

export function ExamQuality({ analysis: { statistics } }: { analysis: Analysis }) {
  // There can be several modes, so they are joined, as in 85、90. An empty list joins to an empty
  // text, which the fallback turns into a dash.
  const terms = [
    ['难度系数', formatValue(statistics.difficulty)],
    ['区分度', formatValue(statistics.discrimination)],
    ['偏度', formatValue(statistics.skewness)],
    ['峰度', formatValue(statistics.kurtosis)],
    ['极差', formatValue(statistics.range)],
    ['众数', statistics.mode.join('、') || '—'],
  ];
  return (
    <div className="border-line border-t px-5 py-3 max-md:px-4">
      <Facts>
        {terms.map(([term, value]) => (
          <Fact key={term} label={term}>
            <span className="font-semibold">{value}</span>
          </Fact>
        ))}
      </Facts>
    </div>
  );
}
