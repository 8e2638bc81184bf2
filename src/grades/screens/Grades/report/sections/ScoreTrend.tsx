/*
 * Compares the mean, pass rate and excellent rate of two exams as three lines in one chart. The
 * trend points are computed once and feed the axis, the series, the tooltip and the text label, so
 * these cannot disagree. The earlier exam comes in as raw scores along with the absence settings,
 * while the current one brings finished statistics. Without earlier scores a hint takes the place
 * of the chart.
 */
import { useMemo } from 'react';
import { computeTrendPoints, type TrendPoint } from '../../../../model/statistics/score-trend.ts';
import { NothingToShow } from '../AnalysisSection.tsx';
import { Chart } from '../chart/Chart.tsx';
import { categoryAxis, colour, grid, tooltip, valueAxis } from '../chart/chart-looks.ts';
import type { Analysis } from '../use-analysis.ts';

/** The class of both exams in three lines. */
export function ScoreTrend({ analysis }: { analysis: Analysis }) {
  const { statistics, exam, previousExam, previousScores, absenceStrategy, absentScore, comparesRates } = analysis;
  // Option and label are built in one memo because both need the points and the same wording from
  // tell.
  const { option, label } = useMemo(() => {
    const points = computeTrendPoints(statistics, exam, previousExam, previousScores, absenceStrategy, absentScore);
    // Order here sets the order of the series and of the lines in the tooltip. The type leaves out
    // the label of a TrendPoint, so that only its value fields can be plotted. The first name
    // follows comparesRates, and the numbers come from the model as they are.
    const lines: { name: string; field: Exclude<keyof TrendPoint, 'label'>; token: string }[] = [
      { name: comparesRates ? '平均得分率%' : '平均分', field: 'mean', token: 'chart-1' },
      { name: '及格率%', field: 'passRate', token: 'chart-3' },
      { name: '优秀率%', field: 'excellentRate', token: 'chart-2' },
    ];
    // A missing value is written as a dash in the texts, but the series gets it unchanged, so it
    // is not drawn as a zero.
    const tell = (point: TrendPoint) => lines.map(({ name, field }) => `${name}: ${point[field] ?? '—'}`);
    return {
      label: points.map((point) => `${point.label} ${tell(point).join('，')}`).join('；'),
      option: {
        animation: false,
        grid: { ...grid, top: 40 },
        legend: {
          top: 0,
          right: 0,
          itemWidth: 10,
          itemHeight: 10,
          icon: 'rect',
          textStyle: { color: colour('ink-2') },
        },
        xAxis: { ...categoryAxis(points.map((point) => point.label)), boundaryGap: false },
        yAxis: valueAxis,
        tooltip: {
          trigger: 'axis',
          ...tooltip(([{ dataIndex }]: [{ dataIndex: number }]) => {
            // The index is safe to use on points because the axis and the series are mapped from
            // that same array, one entry per exam.
            const point = points[dataIndex] as TrendPoint;
            return [point.label, ...tell(point)].join('\n');
          }),
        },
        series: lines.map(({ name, field, token }) => ({
          name,
          type: 'line',
          smooth: true,
          data: points.map((point) => point[field]),
          symbol: 'circle',
          symbolSize: 7,
          lineStyle: { width: 2, color: colour(token) },
          itemStyle: { color: colour(token) },
          areaStyle: { color: colour(token), opacity: 0.08 },
          emphasis: { disabled: true },
        })),
      },
    };
  }, [statistics, exam, previousExam, previousScores, absenceStrategy, absentScore, comparesRates]);
  // An empty list is treated like a missing one. The test stands after the memo so that the order
  // of hooks does not depend on it.
  if (!previousScores?.length) {
    return <NothingToShow>在「历史对比与进步榜」中选择对比考试后显示趋势。</NothingToShow>;
  }
  return (
    <div className="px-5 pb-4 max-md:px-4">
      <Chart option={option} label={label} />
    </div>
  );
}
