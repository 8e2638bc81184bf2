/*
 * Turns the hours of a day into points for MetricCurve, one for each hour given, with the chosen
 * metric as the height. The key of a point is its hour, which comes back as a number when the
 * point is selected.
 */
import { formatHourLabel, formatHourRange } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import type { TrafficHour, TrafficMetric } from '../../contract/traffic.ts';
import { MetricCurve } from '../../parts/MetricCurve.tsx';
import { TRAFFIC_METRICS } from './traffic-texts.ts';

/**
 * The last step is five hours, not six, because the day's last hour is 23.
 */
const AXIS = [0, 6, 12, 18, 23].map(formatHourLabel);

export function HourlyTrafficChart({
  hourly,
  metric,
  selectedHour,
  onSelect,
}: {
  hourly: readonly TrafficHour[];
  metric: TrafficMetric;
  selectedHour: number | null;
  onSelect: (hour: number) => void;
}) {
  const label = TRAFFIC_METRICS.find(({ key }) => key === metric)?.label ?? '';
  const buckets = hourly.map(({ hour, status, metrics }) => {
    // An unavailable hour has no value at all, which keeps it apart from an hour with a measured
    // zero.
    const shown = status === 'unavailable' ? null : metrics;
    const range = `${formatHourRange(hour)}${status === 'in_progress' ? ' · 进行中' : ''}`;
    // The tooltip lists all metrics, whichever one the curve shows.
    const lines = shown ? TRAFFIC_METRICS.map((one) => `${one.label}：${countText(shown[one.key])}`) : [];
    return {
      key: hour,
      value: shown?.[metric],
      tooltip: [range, ...lines, '点击查看明细'].join('\n'),
      name: `${range}，${label} ${countText(shown?.[metric] ?? 0)}，查看明细`,
    };
  });
  return (
    <MetricCurve
      label={`${label}小时曲线`}
      buckets={buckets}
      emptyLabel="尚无可展示的小时数据"
      axisLabels={AXIS}
      selectedKey={selectedHour}
      onSelect={(hour) => onSelect(Number(hour))}
    />
  );
}
