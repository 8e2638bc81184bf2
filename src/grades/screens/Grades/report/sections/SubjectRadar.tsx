import { useMemo } from 'react';
import { Chart } from '../chart/Chart.tsx';
import { colour, tooltip } from '../chart/chart-looks.ts';
import type { Analysis } from '../use-analysis.ts';

interface RadarPoint {
  /**
   * Used as the axis name, and also in the tooltip and the text label.
   */
  label: string;
  /**
   * A percentage from 0 to 100, because each axis of the radar ends at 100.
   */
  value: number;
}

/**
 * Gives the radar one axis to draw when there are no subjects. It goes to the chart alone, since
 * the list tests the snapshots themselves.
 */
const NO_SUBJECT: RadarPoint = { label: '暂无学科', value: 0 };

function SubjectRadarChart({ points }: { points: readonly RadarPoint[] }) {
  // Axes and values are mapped from the same points, as ECharts matches them by position. The
  // common maximum of 100 makes subjects with different full scores comparable: a mean rate of 75
  // reaches three quarters of the way out on any axis.
  const option = useMemo(
    () => ({
      animation: false,
      radar: {
        indicator: points.map(({ label }) => ({ name: label, max: 100 })),
        radius: '68%',
        // One or two subjects span no polygon.
        shape: points.length < 3 ? 'circle' : 'polygon',
        axisName: { color: colour('ink-2'), fontSize: 12 },
        axisLine: { lineStyle: { color: colour('line') } },
        splitLine: { lineStyle: { color: colour('line') } },
        splitArea: { show: false },
      },
      tooltip: tooltip(() => points.map(({ label, value }) => `${label} 平均得分率 ${value}%`).join('\n')),
      series: [
        {
          type: 'radar',
          name: '得分率',
          symbolSize: 5,
          data: [{ name: '得分率', value: points.map(({ value }) => value) }],
          lineStyle: { color: colour('chart-1'), width: 2 },
          itemStyle: { color: colour('chart-1') },
          areaStyle: { color: colour('chart-1'), opacity: 0.18 },
          emphasis: { disabled: true },
        },
      ],
    }),
    [points],
  );
  return <Chart option={option} label={points.map(({ label, value }) => `${label} 得分率 ${value}%`).join('，')} />;
}

/** Each subject by its latest exam. */
export function SubjectRadar({ analysis: { snapshots } }: { analysis: Analysis }) {
  const points = useMemo(() => {
    // A null mean becomes 0 for the chart only; the list below reads normalizedMean itself and
    // prints a dash.
    const ofSubjects = snapshots.map(({ label, normalizedMean }) => ({ label, value: normalizedMean ?? 0 }));
    return ofSubjects.length > 0 ? ofSubjects : [NO_SUBJECT];
  }, [snapshots]);
  return (
    <div className="grid items-center gap-x-6 border-line border-t px-5 py-3 max-md:px-4 md:grid-cols-2">
      <SubjectRadarChart points={points} />
      <ul>
        {snapshots.map(({ label, exam, rows, normalizedMean }) => (
          <li key={exam.id} className="flex items-center gap-3 border-line border-b py-1.5 last:border-b-0">
            <div className="min-w-0 flex-1">
              <p className="font-semibold text-ink">{label}</p>
              <p className="truncate text-ink-3 text-note">
                {exam.title} · {exam.occurredOn} · 满分 {exam.fullScore} · {rows.length} 人
              </p>
            </div>
            <span className="font-semibold text-ink">{normalizedMean === null ? '—' : `${normalizedMean}%`}</span>
          </li>
        ))}
        {snapshots.length === 0 ? <li className="text-small">正在等待其他学科成绩…</li> : null}
      </ul>
    </div>
  );
}
