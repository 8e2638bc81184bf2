import { formatFenAsYuan } from '../../../model/formats.ts';
import { countText } from '../../../model/people-texts.ts';
import type { TrafficComparison, TrafficMetric } from '../../contract/traffic.ts';

export const TRAFFIC_METRICS: readonly { key: TrafficMetric; label: string; unit: string }[] = [
  { key: 'uv', label: '访客数', unit: '位浏览器访客' },
  { key: 'visits', label: '访问次数', unit: '次访问' },
  { key: 'pv', label: '页面浏览量', unit: '次浏览' },
];

const percent = (value: number, base: number, decimals: number) => {
  const change = ((value - base) / base) * 100;
  return `${change > 0 ? '+' : ''}${change.toFixed(decimals)}%`;
};

export interface Change {
  text: string;
  reason: string;
}

/** Today's figure beside that of the same part of another day. */
export function changeSince(value: number, { metrics, reason }: TrafficComparison, metric: TrafficMetric): Change {
  if (!metrics || reason === 'insufficient_history') return { text: '—', reason: '历史采集不足' };
  if (metrics[metric] === 0) return { text: '—', reason: '同期基数为零' };
  return { text: percent(value, metrics[metric], 1), reason: '同时间段比较' };
}

/** Yesterday's figure beside that of a day before; `trend` says whether it has grown. */
export function dayChange(value: number | null, base: number | null): Change & { trend: number } {
  if (value === null || base === null) return { text: '—', reason: '流量采集不足或超出30天保留期', trend: 0 };
  if (base === 0) return { text: '—', reason: '比较基数为0', trend: 0 };
  return { text: percent(value, base, 2), reason: '', trend: Math.sign(value - base) };
}

/** Amounts are named so that they end in `Fen`. */
export function summaryValue(key: string, value: number | null): string {
  if (value === null) return '—';
  return key.endsWith('Fen') ? formatFenAsYuan(value) : countText(value);
}
