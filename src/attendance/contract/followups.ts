import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** Class business about one or more students that a teacher keeps open until it is done. */

export const LONGEST_FOLLOWUP_TEXT = 500;
const MOST_STUDENTS = 500;

const written = trimmedText(LONGEST_FOLLOWUP_TEXT);
const studentIds = z.array(z.uuid()).check(
  z.minLength(1),
  z.maxLength(MOST_STUDENTS),
  z.refine((ids) => new Set(ids).size === ids.length),
);
const dueDate = z.nullable(z.iso.date());
const expectedVersion = z.int().check(z.minimum(1));

export const newFollowup = z.object({
  classId: z.uuid(),
  /** In the order in which they were chosen; the first is the one that lists name. */
  studentIds,
  description: written,
  tag: z.nullable(trimmedText(40)),
  dueDate,
  sharedWithClass: z.boolean(),
});

/** Completing needs a summary, reopening a reason. Without a new date a past one is dropped. */
export const followupTransition = z.discriminatedUnion('targetStatus', [
  z.object({ expectedVersion, targetStatus: z.literal('DONE'), summary: written }),
  z.object({ expectedVersion, targetStatus: z.literal('IN_PROGRESS'), reopenReason: written, dueDate }),
]);
export const followupNote = z.object({ expectedVersion, note: written });
export const followupStudentsChange = z.object({ expectedVersion, studentIds });

export type NewFollowup = z.infer<typeof newFollowup>;
export type FollowupTransitionBody = z.infer<typeof followupTransition>;
export type FollowupStudentsChange = z.infer<typeof followupStudentsChange>;

export type FollowupStatus = 'IN_PROGRESS' | 'DONE';

export interface FollowupStudent {
  studentId: string;
  fullName: string;
  studentNo: string;
}

/** Named after its first student. */
export interface StudentFollowup extends FollowupStudent {
  id: string;
  status: FollowupStatus;
  description: string;
  tag: string | null;
  /** The next day to look at it, as 2026-09-01. */
  dueDate: string | null;
  remindOnDue: boolean;
  /** Otherwise only its creator sees it. */
  sharedWithClass: boolean;
  canEdit: boolean;
  version: number;
  studentIds: string[];
  students: FollowupStudent[];
  createdAt: string;
  updatedAt: string;
  closedAt: string | null;
}

export interface FollowupEvent {
  id: string;
  eventType: string;
  /** By the clock of the school, as 2026-09-01T07:30:00+08:00. */
  createdAt: string;
  actorDisplayName: string;
  payload?: { summary?: string; note?: string; reason?: string };
}
