/*
 * Formats the figures of interfaces and picks the one that the trend shows. A missing figure stays
 * null until it is formatted and then reads as a dash, while 0 keeps its unit.
 */
import { formatMetricNumber } from '../../model/formats.ts';
import type { InterfaceCoverage, InterfaceMetrics, InterfaceOrder } from '../contract/interfaces.ts';

/** What the trend can show: of the ranking's orders all but the slow answers. */
export type InterfaceTrendMetric = Exclude<InterfaceOrder, 'slow'>;

export const TREND_METRICS = [
  { value: 'requests', label: '请求数' },
  { value: 'errors', label: '5xx 次数' },
  { value: 'latency', label: '平均耗时' },
] as const satisfies readonly { value: InterfaceTrendMetric; label: string }[];

type Figure = number | null | undefined;
const withUnit = (value: Figure, unit: string) => (value == null ? '—' : `${formatMetricNumber(value)}${unit}`);

export const formatPercent = (value: Figure) => withUnit(value, '%');
export const formatMilliseconds = (value: Figure) => withUnit(value, ' ms');

/**
 * Only latency has another name in the metrics; requests and errors are read under their own. Null
 * metrics give null, not 0.
 */
export const trendValue = (metrics: InterfaceMetrics | null, metric: InterfaceTrendMetric): number | null =>
  metrics?.[metric === 'latency' ? 'avgDurationMs' : metric] ?? null;

/**
 * Both counts must reach the minutes of the window: with 60 minutes, 60 complete ones and 59 for
 * interfaces are still incomplete.
 */
export const isCoverageIncomplete = ({ minutes, completeMinutes, interfaceMinutes }: InterfaceCoverage) =>
  completeMinutes < minutes || interfaceMinutes < minutes;
