/*
 * Turns raw invitation values into what the panels show: texts for rates, times and places, the
 * link for a code, and bar lengths. What is unknown gets words of its own instead of an empty
 * cell.
 */
import type { InvitationDay, InvitationRate } from '../../contract/referrals.ts';

/**
 * The value is already a percentage: 12.3 reads 12.3%, and 0.123 would read 0.1%.
 */
export const rateText = ({ value }: InvitationRate) => (value === null ? '暂无足够数据' : `${value.toFixed(1)}%`);

/**
 * The fixed time zone gives each reader the same time, wherever the browser is.
 */
const moment = new Intl.DateTimeFormat('zh-CN', { timeZone: 'Asia/Shanghai', dateStyle: 'short', timeStyle: 'short' });

export function lastText(time: string | null): string {
  if (!time) return '暂无';
  const at = new Date(time);
  // The check has to come first, as formatting an invalid date throws a RangeError.
  return Number.isNaN(at.getTime()) ? '—' : moment.format(at);
}

const KINDS = ['claimed', 'effective', 'paid'] as const;

/** How long the bars of each day are, in percent: one person is still seen beside hundreds. */
export function barsOf(trend: readonly InvitationDay[]) {
  // The 1 keeps the scale above zero when the trend is empty or has only zeros.
  const scale = Math.max(1, ...trend.flatMap((day) => KINDS.map((kind) => day[kind])));
  const length = (count: number) => (count === 0 ? 0 : Math.max(3, (count / scale) * 100));
  return trend.map((day) => ({ day, bars: KINDS.map((kind) => ({ kind, length: length(day[kind]) })) }));
}

/**
 * Encoding keeps characters such as & or # in a code from ending the parameter early.
 */
export const linkOf = (code: string) => `${window.location.origin}/workbench/?ref=${encodeURIComponent(code)}`;

export const placeText = (province: string, city: string) => (province || city ? `${province} ${city}` : '未采集');
