import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/request/text-of.ts';
import { wordOf } from './read.ts';

export const ANNOUNCEMENT_MAX_LENGTH = 1000;
export const ANNOUNCEMENT_MAX_PIN_MINUTES = 120;
export const ANNOUNCEMENT_MAX_HOURS = 720;
export const ANNOUNCEMENT_IMAGE_MAX_BYTES = 5 * 1024 * 1024;
export const announcementImageTypes = ['image/jpeg', 'image/png', 'image/webp'];

export const announcementPriorities = ['NORMAL', 'IMPORTANT', 'SUPER'] as const;
export type AnnouncementPriority = (typeof announcementPriorities)[number];

export const announcementCategories = [
  'CLASS_NOTICE',
  'PERSONAL_NOTICE',
  'CLASS_UPDATE',
  'CLASS_GOAL',
  'CLASS_PRAISE',
] as const;
export type AnnouncementCategory = (typeof announcementCategories)[number];

const announcementStatuses = ['ACTIVE', 'EXPIRED', 'RETIRED'] as const;
export type AnnouncementStatus = (typeof announcementStatuses)[number];

/** What a teacher publishes. */
export interface AnnouncementDraft {
  content: string;
  /** Runs across the screen instead of standing there. */
  marquee: boolean;
  priority: AnnouncementPriority;
  /** How long an IMPORTANT one stays on top. */
  pinDurationMinutes?: number;
  category?: AnnouncementCategory;
  expiresHours?: number;
  imageFileId?: string;
}

/** A notice that the displays of a class show. */
export interface Announcement {
  id: string;
  classGroupId: string;
  content: string;
  marquee: boolean;
  pinDurationMinutes: number;
  priority: AnnouncementPriority;
  category: AnnouncementCategory;
  status: AnnouncementStatus;
  expiresAt: string | null;
  createdAt: string | null;
  version: number;
  imageFileId: string | null;
}

export interface AnnouncementImage {
  id: string;
  mimeType: string;
  size: number;
  name: string;
  expiresAt: string;
}

function pinOf(priority: AnnouncementPriority, sent: unknown): number {
  const minutes = priority === 'IMPORTANT' ? Number(sent) : 0;
  return Number.isFinite(minutes) ? Math.min(Math.max(Math.floor(minutes), 0), ANNOUNCEMENT_MAX_PIN_MINUTES) : 0;
}

/** Null for what is no announcement. */
export function normalizeAnnouncement(value: unknown): Announcement | null {
  if (!isRecord(value)) return null;
  const id = textOf(value.id);
  const content = textOf(value.content);
  const priority = wordOf(announcementPriorities, value.priority);
  const status = wordOf(announcementStatuses, value.status);
  if (!id || !content || !priority || !status) return null;
  const version = Number(value.version);
  return {
    id,
    classGroupId: textOf(value.classGroupId),
    content,
    marquee: value.marquee === true,
    pinDurationMinutes: pinOf(priority, value.pinDurationMinutes),
    priority,
    category: wordOf(announcementCategories, value.category) ?? 'CLASS_NOTICE',
    status,
    expiresAt: textOf(value.expiresAt) || null,
    createdAt: textOf(value.createdAt) || null,
    version: Number.isSafeInteger(version) && version >= 1 ? version : 1,
    imageFileId: textOf(value.imageFileId) || null,
  };
}
