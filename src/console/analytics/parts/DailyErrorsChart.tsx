/*
 * Draws the errors of each day as a small chart, or a figure with a text when there is nothing to
 * draw. The peak is worked out first, decides between the two and is labelled in both. A day's
 * date is the key of its point, which ties the chart's selection to `selectedKey`.
 */
import { formatMetricNumber } from '../../model/formats.ts';
import { type ChartVariant, MiniChart } from '../../parts/widgets/MiniChart.tsx';

/** Errors of each day, which can be pressed with `onSelect`; the empty text in their place when there was none at all. */
export function DailyErrorsChart({
  daily,
  title,
  valueLabel = '错误数',
  variant = 'line',
  emptyLabel = '窗口内没有错误。',
  onSelect,
  selectedKey,
}: {
  daily: readonly { date: string; events: number }[];
  title: string;
  valueLabel?: string;
  variant?: ChartVariant;
  emptyLabel?: string;
  selectedKey?: string | null;
  onSelect?: (date: string) => void;
}) {
  // The leading 0 covers an empty list, for which Math.max alone would give -Infinity.
  const peak = Math.max(0, ...daily.map(({ events }) => events));
  const peakLabel = `峰值 ${formatMetricNumber(peak)}`;
  // No days and days without errors end here alike.
  if (peak === 0) {
    return (
      <figure>
        <figcaption className="flex min-h-7 items-center gap-3 text-small">
          <span className="font-semibold text-ink">{title}</span>
          <span className="ml-auto text-ink-3 text-note">{peakLabel}</span>
        </figcaption>
        <p className="flex h-20 items-center justify-center text-ink-3 text-small">{emptyLabel}</p>
      </figure>
    );
  }
  // The axis drops the year, 2024-03-05 becoming 03-05; the tooltip keeps the whole date.
  const points = daily.map(({ date, events }) => ({
    key: date,
    value: events,
    axisLabel: date.slice(5),
    tooltipTitle: date,
    tooltipRows: [{ label: valueLabel, value: formatMetricNumber(events) }],
  }));
  return (
    <>
      <MiniChart
        title={title}
        variant={variant}
        points={points}
        peakLabel={peakLabel}
        onSelect={onSelect}
        selectedKey={selectedKey}
      />
      {onSelect ? <p className="mt-2 text-ink-3 text-note">点击日期点查看当天错误 · 北京时间（UTC+8）</p> : null}
    </>
  );
}
