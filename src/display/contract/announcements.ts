/*
 * Holds the words, limits and shapes of class announcements and reads the service's answers into
 * them. The lists of words serve twice, as types and as what the `announcement` schema accepts. A
 * draft is what gets sent; `Announcement` is derived from the schema's output, so changing the
 * schema changes the type as well. Of the limits, only the one for pin minutes is applied here.
 */
import * as z from 'zod/mini';
import {
  fieldBy,
  filledText,
  filledTextOrNull,
  textOrEmpty,
  trueOrFalse,
  wordOf,
} from '#core/request/answer-fields.ts';
import { readCount } from '#core/request/read-number.ts';
import { wholeOrNull } from './read.ts';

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

export interface AnnouncementImage {
  id: string;
  mimeType: string;
  size: number;
  name: string;
  expiresAt: string;
}

/**
 * Whole minutes from 0 to 120, and 0 for all but IMPORTANT ones. For those "15.9" gives 15, 500
 * gives 120 and -3 gives 0; a missing value becomes NaN and so 0.
 */
function pinOf(priority: AnnouncementPriority, sent: unknown): number {
  const minutes = priority === 'IMPORTANT' ? Number(sent) : 0;
  return Number.isFinite(minutes) ? Math.min(Math.max(Math.floor(minutes), 0), ANNOUNCEMENT_MAX_PIN_MINUTES) : 0;
}

/**
 * An unknown category falls back to CLASS_NOTICE, and a version of 0 counts as 1. The pin minutes
 * are let in as anything, since they can be judged only in the transform, once the priority is
 * known.
 */
const announcement = z.pipe(
  z.object({
    id: filledText,
    classGroupId: textOrEmpty,
    content: filledText,
    marquee: trueOrFalse,
    pinDurationMinutes: z.optional(z.unknown()),
    priority: wordOf(announcementPriorities),
    category: z.catch(wordOf(announcementCategories), 'CLASS_NOTICE'),
    status: wordOf(announcementStatuses),
    expiresAt: filledTextOrNull,
    createdAt: filledTextOrNull,
    version: fieldBy((value) => readCount(value) || 1),
    imageFileId: filledTextOrNull,
  }),
  z.transform(({ pinDurationMinutes, ...notice }) => ({
    ...notice,
    pinDurationMinutes: pinOf(notice.priority, pinDurationMinutes),
  })),
);

/** A notice that the displays of a class show. */
export type Announcement = z.output<typeof announcement>;

export const normalizeAnnouncement = wholeOrNull(announcement);
