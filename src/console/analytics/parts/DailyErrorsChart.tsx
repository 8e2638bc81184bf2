import { formatMetricNumber } from '../../model/formats.ts';
import { type ChartVariant, MiniChart } from '../../parts/widgets/MiniChart.tsx';

/** Errors of each day. */
export function DailyErrorsChart({
  daily,
  title,
  valueLabel = '错误数',
  variant = 'line',
  ...rest
}: {
  daily: readonly { date: string; events: number }[];
  title: string;
  valueLabel?: string;
  variant?: ChartVariant;
  emptyLabel?: string;
  selectedKey?: string | null;
  onSelect?: (date: string) => void;
}) {
  const points = daily.map(({ date, events }) => ({
    key: date,
    value: events,
    axisLabel: date.slice(5),
    tooltipTitle: date,
    tooltipRows: [{ label: valueLabel, value: formatMetricNumber(events) }],
  }));
  const peak = Math.max(0, ...daily.map(({ events }) => events));
  return (
    <MiniChart
      {...rest}
      title={title}
      variant={variant}
      points={points}
      peakLabel={`峰值 ${formatMetricNumber(peak)}`}
    />
  );
}
