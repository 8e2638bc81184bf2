import type { PowerPolicy } from '../contract/power-policy.ts';
import type { WatchMedia, WatchQuotaItem } from '../contract/watch.ts';

const FRESH_MS = 20_000;

/** Whether a picture still shows the room as it is. `now` is the service's time. */
export const isFrameFresh = (frame: Pick<WatchMedia, 'createdAt'> | null, now: number): boolean =>
  frame !== null && now - Date.parse(frame.createdAt) < FRESH_MS;

interface WatchState {
  liveView: boolean;
  /** There is a live picture. */
  isConnected: boolean;
  isOnline: boolean;
  isReading: boolean;
  error: string;
}

export function watchStatusText({ liveView, isConnected, isOnline, isReading, error }: WatchState): string {
  if (isConnected && liveView) return '实时巡视中';
  if (error) return liveView ? '画面连接异常' : '状态读取失败';
  if (isReading) return '正在读取设备状态';
  if (liveView) return isOnline ? '正在连接画面' : '等待设备连接';
  return isOnline ? '设备在线' : '设备离线';
}

export function shoutQuotaText(shout: WatchQuotaItem | null | undefined): string {
  if (!shout) return '暂不可用';
  return shout.unlimited ? `不限 · 已用 ${shout.used}` : `${shout.used}/${shout.limit ?? 0}`;
}

/** Weekdays count in their order. */
export const samePowerPolicy = (a: PowerPolicy, b: PowerPolicy): boolean =>
  (Object.keys(a) as (keyof PowerPolicy)[]).every((name) => String(a[name]) === String(b[name]));

/** The computer would be off before the lock could show. */
export const doPoliciesClash = (policy: PowerPolicy): boolean =>
  policy.shutdownEnabled &&
  policy.lockEnabled &&
  policy.shutdownTimeMinute === policy.lockTimeMinute &&
  policy.shutdownWeekdays.some((day) => policy.lockWeekdays.includes(day));
