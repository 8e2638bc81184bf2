/*
 * Words the retention figures for the summary and the weekly table, and colours the cells of the
 * latter. The state of a metric decides first and its numbers are read after that, so people still
 * being observed are not shown as a share of 0%.
 */
import type { RetentionMetric } from '../contract/behavior.ts';

const figure = new Intl.NumberFormat('zh-CN');

/** A share is only told of those for whom the day is over. */
export function summaryValue(metric: RetentionMetric | undefined): string {
  // A missing metric, another state and a null value all end in the dash.
  return metric?.state === 'MATURE' && metric.value !== null ? `${metric.value}%` : '—';
}

export function summaryNote(metric: RetentionMetric | undefined): string {
  if (!metric) return '暂无数据';
  const observing = figure.format(metric.observingUsers);
  if (metric.state === 'NO_DATA') return '窗口内暂无首个行为 cohort';
  // The mature denominator is 0 in this state, so the number still observed is told instead of a
  // share.
  if (metric.state === 'OBSERVING') return `成熟分母为 0，${observing} 个账号仍在观察中`;
  const [active, denominator] = [metric.activeUsers, metric.denominator].map((count) => figure.format(count));
  return `活跃 ${active} / 成熟分母 ${denominator} · 观察中 ${observing}`;
}

export function cohortCell(metric: RetentionMetric | undefined): string {
  if (!metric || metric.state === 'NO_DATA') return '—';
  if (metric.state === 'OBSERVING') return `观察中（${metric.observingUsers}）`;
  // Here a null value reads 0%, with the counts beside it, unlike in the summary.
  return `${metric.value ?? 0}%（${metric.activeUsers}/${metric.denominator}）`;
}

/** The ground of a cell in the weekly table: the more came back, the stronger. */
export function retentionCellColor(value: number | null): string | undefined {
  if (value === null) return undefined;
  // Held to 0 to 100 before it becomes a fraction: 50 gives 0.08 + 0.14 = 0.22, and 120 gives the
  // full 0.36.
  const part = Math.min(Math.max(value, 0), 100) / 100;
  return `rgba(13, 148, 136, ${(0.08 + part * 0.28).toFixed(2)})`;
}

export function weeklyStateLabel(state: string): string {
  const labels: Record<string, string> = { OBSERVING: '观察中', UNKNOWN: '历史数据未知', NO_DATA: '暂无 cohort' };
  // Any state not listed reads as mature.
  return labels[state] ?? '已成熟';
}
