/*
 * Checks a draft announcement before it is published, and words the status of an announcement for
 * the screen. The checks run in order and the first that fails gives the message, so one problem
 * is told at a time.
 */
import {
  ANNOUNCEMENT_MAX_HOURS,
  ANNOUNCEMENT_MAX_LENGTH,
  ANNOUNCEMENT_MAX_PIN_MINUTES,
  type AnnouncementDraft,
  announcementCategories,
  announcementPriorities,
} from '../contract/announcements.ts';

/**
 * Text, NaN and fractions fail `Number.isInteger`, so the casts behind it only meet numbers.
 */
const isWholeWithin = (value: unknown, least: number, most: number) =>
  Number.isInteger(value) && (value as number) >= least && (value as number) <= most;

/** What keeps a draft from being published, or null. The browser and the service ask the same. */
export function validateAnnouncementDraft(draft: AnnouncementDraft): string | null {
  // A missing pin time counts as 0, which passes for every priority.
  const { priority, pinDurationMinutes = 0, category, expiresHours } = draft;
  const { length } = draft.content.trim();
  if (length === 0) return '请填写公告内容。';
  if (length > ANNOUNCEMENT_MAX_LENGTH) return `公告内容不得超过 ${ANNOUNCEMENT_MAX_LENGTH} 个字符。`;
  if (!announcementPriorities.includes(priority)) return '公告优先级无效。';
  if (!isWholeWithin(pinDurationMinutes, 0, ANNOUNCEMENT_MAX_PIN_MINUTES)) return '公告置顶时长无效。';
  if (priority !== 'IMPORTANT' && pinDurationMinutes !== 0) return '置顶时长仅适用于重要公告。';
  if (category !== undefined && !announcementCategories.includes(category)) return '公告分类无效。';
  if (expiresHours !== undefined && !isWholeWithin(expiresHours, 1, ANNOUNCEMENT_MAX_HOURS)) return '公告有效期无效。';
  return null;
}

export function announcementStatusLabel(status: string): string {
  if (status === 'ACTIVE') return '展示中';
  // Whatever is neither ACTIVE nor EXPIRED reads as withdrawn.
  return status === 'EXPIRED' ? '已过期' : '已撤回';
}
