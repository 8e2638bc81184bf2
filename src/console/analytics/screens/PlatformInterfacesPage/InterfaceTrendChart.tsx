/*
 * Draws one chosen metric of a series of time buckets as a curve, and offers the switch that
 * chooses it. The metric is held by the caller and given to both, so several charts can follow one
 * choice. Buckets are keyed by index, and a press turns that index back into its bucket.
 */
import { formatBeijingTime, formatMetricNumber } from '../../../model/formats.ts';
import { PressGroup } from '../../../parts/widgets/PressGroup.tsx';
import type { InterfaceBucket } from '../../contract/interfaces.ts';
import {
  formatMilliseconds,
  type InterfaceTrendMetric,
  isCoverageIncomplete,
  TREND_METRICS,
  trendValue,
} from '../../model/interface-texts.ts';
import { MetricCurve } from '../../parts/MetricCurve.tsx';

export function TrendMetricSwitch({
  metric,
  onChange,
}: {
  metric: InterfaceTrendMetric;
  onChange: (metric: InterfaceTrendMetric) => void;
}) {
  return <PressGroup label="接口趋势指标" options={TREND_METRICS} value={metric} onPress={onChange} />;
}

/** With `onSelect` each time that was reported can be chosen, by its end. */
export function InterfaceTrendChart({
  series,
  metric,
  selectedUntil,
  onSelect,
  className,
}: {
  series: readonly InterfaceBucket[];
  metric: InterfaceTrendMetric;
  /**
   * Compared with the end of each bucket. Without a match findIndex gives -1, which equals no
   * bucket's key.
   */
  selectedUntil?: string | null;
  onSelect?: (bucket: InterfaceBucket) => void;
  className?: string;
}) {
  const label = TREND_METRICS.find(({ value }) => value === metric)?.label;
  // Latency is the one metric formatted as milliseconds; the others go through the plain number
  // format.
  const format = metric === 'latency' ? formatMilliseconds : formatMetricNumber;
  // Both are undefined for an empty series, and the axis then shows dashes. Otherwise it runs from
  // the start of the first bucket to the end of the last.
  const [first, last] = [series[0], series.at(-1)];
  return (
    <MetricCurve
      label={`${label}趋势`}
      className={className}
      // By their place: the times move on with each reading, and the keyboard's focus must stay where it is.
      buckets={series.map((bucket, index) => {
        const value = trendValue(bucket.metrics, metric);
        const tooltip = [
          `${formatBeijingTime(bucket.since)} – ${formatBeijingTime(bucket.until)}`,
          `${label} ${format(value)}`,
          ...(isCoverageIncomplete(bucket.coverage) ? ['覆盖不完整'] : []),
        ].join('，');
        return { key: index, value, tooltip, name: onSelect ? `${tooltip}，查看时段明细` : tooltip };
      })}
      emptyLabel={metric === 'latency' ? '该时段没有有效耗时样本' : '该时段暂无已上报数据'}
      axisLabels={[first ? formatBeijingTime(first.since) : '—', last ? formatBeijingTime(last.until) : '—']}
      selectedKey={series.findIndex(({ until }) => until === selectedUntil)}
      onSelect={
        onSelect &&
        ((index) => {
          // The key is made a number again to index the series; one with no bucket behind it is
          // ignored.
          const bucket = series[Number(index)];
          if (bucket) onSelect(bucket);
        })
      }
      pressAnywhere={Boolean(onSelect)}
    />
  );
}
