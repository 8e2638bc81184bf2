/*
 * Shows how the scores of an exam are spread: as a histogram of scores, as a histogram of T
 * scores, and as a strip of five segments. The model does the binning in each case. The two
 * histograms differ only in their bins, name and tooltip text and share Bars for the chart, while
 * the strip is plain markup without a chart.
 */
import { useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import {
  computeScoreHistogram,
  computeScoreSegments,
  computeTScoreHistogram,
  computeTScores,
  type ScoreBin,
} from '../../../../model/statistics/score-bins.ts';
import { Chart } from '../chart/Chart.tsx';
import { categoryAxis, colour, grid, tooltip, valueAxis } from '../chart/chart-looks.ts';
import type { Analysis } from '../use-analysis.ts';

export function ScoreHistogram({ analysis: { sample } }: { analysis: Analysis }) {
  const bins = useMemo(() => computeScoreHistogram(...sample), [sample]);
  return <Bars bins={bins} name="成绩分布" describe={describeScores} />;
}

/**
 * Works in two steps, first a T score from the rows and then the bins. It starts from the scores,
 * not from the sample tuple that the other two components use.
 */
export function TScoreHistogram({ analysis: { scores } }: { analysis: Analysis }) {
  const bins = useMemo(() => computeTScoreHistogram(computeTScores(scores)), [scores]);
  return <Bars bins={bins} name="T 分数分布" describe={describeTScores} />;
}

/**
 * Both describers live outside the components so that their identity stays the same. Bars has
 * describe among its memo dependencies, and a function written inline would rebuild the chart
 * option in each render.
 */
const describeScores = ({ label, count }: ScoreBin) => `${label}\n人数: ${count} 人`;
const describeTScores = ({ label, count }: ScoreBin) => `T 分数 ${label}\n${count} 人`;

function Bars({
  bins,
  name,
  describe,
}: {
  bins: readonly ScoreBin[];
  name: string;
  describe: (bin: ScoreBin) => string;
}) {
  // With an axis trigger ECharts hands the formatter an array with an entry per series; there is
  // one series here, so the first entry is enough. Its dataIndex leads back to the bin because
  // axis labels and bars are both mapped from bins in the same order. The minimum interval of 1
  // keeps fractions of a student off the axis.
  const option = useMemo(
    () => ({
      animation: false,
      grid,
      xAxis: categoryAxis(bins.map(({ label }) => label)),
      yAxis: { ...valueAxis, minInterval: 1 },
      tooltip: {
        trigger: 'axis',
        axisPointer: { type: 'shadow', shadowStyle: { color: colour('sunken'), opacity: 1 } },
        ...tooltip(([{ dataIndex }]: [{ dataIndex: number }]) => describe(bins[dataIndex] as ScoreBin)),
      },
      series: [
        {
          type: 'bar',
          data: bins.map(({ count }) => count),
          barMaxWidth: 24,
          itemStyle: { color: colour('chart-1'), borderRadius: [3, 3, 0, 0] },
          emphasis: { disabled: true },
        },
      ],
    }),
    [bins, describe],
  );
  // Puts the whole chart into words, bin by bin, so that it can be understood without the drawing.
  const label = `${name}：${bins.map((bin) => `${bin.label} ${bin.count} 人`).join('，')}`;
  return (
    <div className="px-5 pb-4 max-md:px-4">
      <Chart option={option} label={label} />
    </div>
  );
}

/**
 * Matched to the segments by index, so its length has to equal their number. The strip also rounds
 * its right end at index 4 and has five grid columns, so another number of segments means changing
 * all three.
 */
const SEGMENT_COLOURS = ['bg-bad', 'bg-bad', 'bg-warn', 'bg-primary', 'bg-primary'];

/** Five equal parts of the full score, by colour from what fails to what is good. */
export function ScoreSegments({ analysis: { sample } }: { analysis: Analysis }) {
  // Segments without students stay in the strip, only fainter, so that the others keep their place
  // and colour.
  const segments = useMemo(() => computeScoreSegments(...sample), [sample]);
  return (
    <ol className="grid grid-cols-5 gap-0.5 px-5 pt-1 pb-4 max-md:px-4">
      {segments.map(({ label, count }, index) => (
        <li key={label} className="text-center">
          <span
            className={classNames(
              'grid h-10 place-items-center font-semibold text-sheet',
              SEGMENT_COLOURS[index],
              index === 0 && 'rounded-l-control',
              index === 4 && 'rounded-r-control',
              count === 0 ? 'opacity-25' : 'opacity-90',
            )}
          >
            {count}
          </span>
          <span className="text-ink-3 text-note">{label}</span>
        </li>
      ))}
    </ol>
  );
}
