/*
 * Turns error records and totals into display texts, with a wording of its own for a route,
 * message or browser that was not recorded.
 */
import { formatMetricNumber } from '../../model/formats.ts';
import type { ErrorTotals } from '../contract/errors.ts';

export const NO_ROUTE = '未记录路由';

/** An error can come without a word. */
export const messageText = (message: string) => message || '未记录文案';

const browsers: Record<string, string> = {
  chrome: 'Chrome',
  safari: 'Safari',
  edge: 'Edge',
  firefox: 'Firefox',
  other: '其他浏览器',
};

/**
 * A name outside the table is shown as it came; only an empty one reads as not recorded.
 */
export const browserText = (browser: string) => browsers[browser] ?? (browser || '未记录');

export const errorTiles = ({ events, affectedUsers, unresolved }: ErrorTotals) => [
  { label: '发生次数', value: formatMetricNumber(events) },
  { label: '受影响用户', value: formatMetricNumber(affectedUsers) },
  { label: '未处理', value: formatMetricNumber(unresolved) },
];
