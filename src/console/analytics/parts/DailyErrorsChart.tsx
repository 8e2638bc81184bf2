import { formatMetricNumber } from '../../model/formats.ts';
import { type ChartVariant, MiniChart } from '../../parts/widgets/MiniChart.tsx';

/** Errors of each day; its empty text when there was none at all. */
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
  const peak = Math.max(0, ...daily.map(({ events }) => events));
  const points = (peak > 0 ? daily : []).map(({ date, events }) => ({
    key: date,
    value: events,
    axisLabel: date.slice(5),
    tooltipTitle: date,
    tooltipRows: [{ label: valueLabel, value: formatMetricNumber(events) }],
  }));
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
