import { mondayFirstWeekdayNames } from '#core/time/school-dates.ts';
import type { AutoPhotoMode, AutoPhotoScheduleDraft, QuietScheduleDraft } from '../contract/schedules.ts';
import { minuteText } from './minutes.ts';

// What keeps a schedule from being saved, or null. The browser and the service ask the same.

export function validateQuietSchedule({ weekdays, startMinute, endMinute }: QuietScheduleDraft): string | null {
  if (weekdays.length === 0) return '请至少选择一个生效星期。';
  return endMinute > startMinute ? null : '结束时间需晚于开始时间。';
}

/** Whether the timetable is ready for the lock, only the browser asks. */
export function validateAutoPhotoSchedule(schedule: AutoPhotoScheduleDraft): string | null {
  const { weekdays, startMinute, endMinute, minCount, maxCount } = schedule;
  if (weekdays.length === 0) return '请至少选择一个自动拍照生效星期。';
  if (endMinute <= startMinute) return '自动拍照结束时间需晚于开始时间。';
  return minCount > maxCount ? '最少拍照次数不能超过最多次数。' : null;
}

export function quietScheduleNotice({ enabled, weekdays, startMinute, endMinute }: QuietScheduleDraft): string {
  if (!enabled) return '已保存：晚自习自动检测已关闭。';
  const days = weekdays.map((day) => mondayFirstWeekdayNames[day - 1]).join('、');
  return `已保存：每周${days} ${minuteText(startMinute)}-${minuteText(endMinute)} 自动开启检测。`;
}

const modeWords: Record<AutoPhotoMode, string> = { BREAK: '每个课间', CLASS: '上课时段', CUSTOM: '自定义时段' };

export function autoPhotoScheduleNotice(schedule: AutoPhotoScheduleDraft): string {
  const { enabled, mode, minCount, maxCount, lockEnabled } = schedule;
  const photos = enabled ? `随机拍照已开启（${modeWords[mode]} ${minCount}-${maxCount} 张）` : '随机拍照已关闭';
  return `${photos}；${lockEnabled ? '课表自动锁屏已开启' : '课表自动锁屏已关闭'}。`;
}

/** In a break there is time for two photos at most. */
export function photoModeChange(
  { minCount, maxCount }: AutoPhotoScheduleDraft,
  mode: AutoPhotoMode,
): Partial<AutoPhotoScheduleDraft> {
  if (mode !== 'BREAK') return { mode };
  return { mode, minCount: Math.min(2, minCount), maxCount: Math.min(2, Math.max(minCount, maxCount)) };
}
