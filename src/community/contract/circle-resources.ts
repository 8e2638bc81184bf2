import * as z from 'zod/mini';
import { DOCX, PPTX, XLSX } from '#core/files/office-types.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';

export const resourceCategories = ['LESSON_PLAN', 'PRESENTATION', 'WORKSHEET', 'SCHOOL_TEMPLATE', 'OTHER'] as const;
export type CircleResourceCategory = (typeof resourceCategories)[number];

export type CircleResourceStatus = 'DRAFT' | 'PENDING_REVIEW' | 'PUBLISHED' | 'REJECTED' | 'WITHDRAWN' | 'REMOVED';

export const reportReasons = ['PRIVACY', 'COPYRIGHT', 'UNSAFE', 'OTHER'] as const;
export type CircleResourceReportReason = (typeof reportReasons)[number];

const MIB = 1024 * 1024;
export const resourceLimits = {
  search: 200,
  title: 60,
  description: 500,
  reason: 500,
  files: 5,
  fileBytes: 50 * MIB,
  circleBytes: 5 * 1024 * MIB,
  /** What a page of the published resources holds. */
  page: 50,
};

export const resourceFileTypes = ['application/pdf', DOCX, XLSX, PPTX, 'image/jpeg', 'image/png'];
export const ACCEPTED_FILES = '.pdf,.docx,.xlsx,.pptx,.jpg,.jpeg,.png';
/** These open in the browser. */
export const previewTypes = ['application/pdf', 'image/png', 'image/jpeg'];
/** These may be recommended to the public resource centre. */
export const publicTypes = ['application/pdf', DOCX, XLSX];
export const PUBLIC_FILE_BYTES = 20 * MIB;

export interface CircleResourceFile {
  id: string;
  name: string;
  size: number;
  /** What the bytes are, whatever the name says. */
  mimeType: string;
  /** Only a `READY` one can be had. */
  status: string;
}

export interface CircleResource {
  id: string;
  title: string;
  description: string;
  category: CircleResourceCategory;
  status: CircleResourceStatus;
  author: { userId: string; displayName: string };
  files: CircleResourceFile[];
  moderationReason: string | null;
  createdAt: string;
  submittedAt?: string | null;
  publishedAt?: string | null;
}

export interface CircleResourceSpace {
  usedBytes: number;
  quotaBytes: number;
  remainingBytes: number;
}

export interface CircleResourcePage {
  items: CircleResource[];
  quota: CircleResourceSpace;
}

export interface CircleResourceReport {
  id: string;
  resourceId: string;
  resourceTitle: string;
  reason: CircleResourceReportReason;
  description: string;
}

export interface CircleResourceModerationQueue {
  items: CircleResource[];
  reports: CircleResourceReport[];
}

/** Counts only what went to members other than the author. */
export interface CircleResourceReuseMetrics {
  contributionsReused: number;
  otherMemberRecipients: number;
  contributorsReused: number;
  otherMemberCompleted: number;
  transferInterrupted: number;
  transferFailed: number;
  collectionStartedAt: string | null;
}

export const resourceFields = z.object({
  title: trimmedText(resourceLimits.title),
  description: trimmedText(resourceLimits.description, 0),
  category: z.enum(resourceCategories),
});
export type CircleResourceFields = z.output<typeof resourceFields>;

export const moderationReason = z.object({ reason: trimmedText(resourceLimits.reason) });
export const resourceReport = z.object({
  reason: z.enum(reportReasons),
  description: trimmedText(resourceLimits.description, 0),
});

const isTrue = z.literal(true);
/** What the author says about a document that she recommends to everybody. */
export const publicRecommendationFields = z.object({
  fileId: z.uuid(),
  rightsBasis: z.enum(['ORIGINAL', 'AUTHORIZED']),
  rightsStatement: trimmedText(500, 10),
  sourceNote: trimmedText(500, 5),
  usageLicense: trimmedText(500, 5),
  attribution: trimmedText(150, 2),
  publicRightsConfirmed: isTrue,
  privacyConfirmed: isTrue,
});
export type PublicRecommendationFields = z.output<typeof publicRecommendationFields>;

export interface PublicRecommendation {
  id: string;
  /** `RESERVED`: the copy is being made. `READY`: it exists, whatever the platform says of it. */
  status: 'RESERVED' | 'READY' | 'WITHDRAWN';
  publicStatus: string;
  publicSlug?: string | null;
}

/** One in the list of all that its author has recommended. */
export interface OwnRecommendation extends PublicRecommendation {
  title: string;
  circleId: string;
  resourceId: string;
}
