/*
 * Plots the change in score against the change in rank for the students matched between two exams.
 * The progress rows give both the points and the tooltip texts, tied together only by their
 * position in the array. When the analysis compares rates, the horizontal axis, its name and the
 * tooltip's unit all switch to percentage points together.
 */
import { useMemo } from 'react';
import { formatSignedDelta } from '#core/signed-delta.ts';
import { NothingToShow } from '../AnalysisSection.tsx';
import { Chart } from '../chart/Chart.tsx';
import { colour, grid, tooltip, valueAxis } from '../chart/chart-looks.ts';
import type { Analysis } from '../use-analysis.ts';

/** A point for each student in both exams: right is more points, up a better place. */
export function ProgressScatter({ analysis: { progress, comparesRates } }: { analysis: Analysis }) {
  const option = useMemo(() => {
    // The points keep the order and number of the progress rows, since the tooltip finds its
    // student by index. Sorting or filtering here alone would put the wrong name on a point.
    const points = progress.map(({ rateChange, scoreChange, rankChange }) => [
      comparesRates ? rateChange : scoreChange,
      rankChange,
    ]);
    const describe = ({ dataIndex }: { dataIndex: number }) => {
      const row = progress[dataIndex];
      if (!row) return '';
      // A missing rate change reads as 0 in the tooltip, while the point above keeps the missing
      // value.
      const change = (comparesRates ? row.rateChange : row.scoreChange) ?? 0;
      const unit = comparesRates ? '个百分点' : '分';
      const facts = `${comparesRates ? '得分率' : '分数'} ${formatSignedDelta(change)} ${unit} · 名次 ${formatSignedDelta(row.rankChange)}`;
      return `${row.fullName} ${row.className}\n${facts}`;
    };
    // The two mark lines at zero cut the plot into quarters: a student with +5 points and +3
    // places lies in the upper right one.
    return {
      animation: false,
      grid: { ...grid, top: 32, right: 24, bottom: 28 },
      xAxis: {
        ...valueAxis,
        name: comparesRates ? '得分率变化（百分点）' : '分数变化',
        nameLocation: 'middle',
        nameGap: 28,
      },
      yAxis: { ...valueAxis, name: '名次变化' },
      tooltip: { trigger: 'item', ...tooltip(describe) },
      series: [
        {
          type: 'scatter',
          data: points,
          symbolSize: 9,
          itemStyle: { color: colour('chart-1'), opacity: 0.7 },
          emphasis: { disabled: true },
          markLine: {
            silent: true,
            symbol: 'none',
            label: { show: false },
            lineStyle: { color: colour('field'), type: 'solid' },
            data: [{ xAxis: 0 }, { yAxis: 0 }],
          },
        },
      ],
    };
  }, [progress, comparesRates]);
  // This return has to stay below useMemo, because React needs the same hooks to run in each
  // render.
  if (progress.length === 0) return <NothingToShow>选择一场对比考试后显示进退步散点。</NothingToShow>;
  return (
    <div className="px-5 pb-4 max-md:px-4">
      <Chart option={option} label={`${progress.length} 名学生的分数与名次变化`} />
    </div>
  );
}
