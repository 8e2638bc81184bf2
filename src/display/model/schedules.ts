import type { AutoPhotoScheduleDraft, QuietScheduleDraft } from '../contract/schedules.ts';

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
