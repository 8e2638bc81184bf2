import type { Announcement, AnnouncementCategory, AnnouncementPriority } from '../../../contract/announcements.ts';
import { announcementStatusLabel } from '../../../model/announcements.ts';
import { shortMoment } from '../../../model/short-moment.ts';

export type AnnouncementKind = 'NOTICE' | 'UPDATE';

export const announcementKinds = {
  NOTICE: { word: '公告', category: 'CLASS_NOTICE', example: '例如：明天上午八点操场集合，请穿校服。' },
  UPDATE: { word: '动态', category: 'CLASS_UPDATE', example: '例如：今天我们完成了班级图书角的整理。' },
} as const;

export const priorityChoices: readonly { value: AnnouncementPriority; label: string }[] = [
  { value: 'NORMAL', label: '普通' },
  { value: 'IMPORTANT', label: '重要' },
  { value: 'SUPER', label: '超强提醒' },
];

/** In minutes. */
export const pinChoices = [
  { value: 0, label: '不置顶' },
  { value: 1, label: '1 分钟' },
  { value: 5, label: '5 分钟' },
  { value: 10, label: '10 分钟' },
  { value: 30, label: '30 分钟' },
  { value: 60, label: '1 小时' },
  { value: 120, label: '2 小时' },
];

/** In hours. */
export const validityChoices = [
  { value: 12, label: '12 小时' },
  { value: 24, label: '1 天' },
  { value: 72, label: '3 天' },
  { value: 168, label: '7 天' },
  { value: 720, label: '1 个月' },
];

const categoryLabels: Record<AnnouncementCategory, string> = {
  CLASS_NOTICE: '班级通知',
  PERSONAL_NOTICE: '个人公开提醒',
  CLASS_UPDATE: '班级动态',
  CLASS_PRAISE: '好人好事',
  CLASS_GOAL: '风向标 / 共同目标',
};

/** What is worth knowing of an announcement, its state first. */
export function announcementFacts(announcement: Announcement): string[] {
  const { status, priority, pinDurationMinutes, category, marquee, createdAt } = announcement;
  return [
    announcementStatusLabel(status),
    priority === 'SUPER' ? '超强提醒' : priority === 'IMPORTANT' ? '重要' : '',
    priority === 'IMPORTANT' && pinDurationMinutes > 0 ? `置顶 ${pinDurationMinutes} 分钟` : '',
    categoryLabels[category],
    marquee ? '跑马灯' : '',
    shortMoment(createdAt),
  ].filter(Boolean);
}
