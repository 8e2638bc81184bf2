import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** Classes that only a teacher's own timetable knows, as an evening course. */

export const LONGEST_TIMETABLE_CLASS_NAME = 20;
export const LONGEST_TIMETABLE_CLASS_SUBJECT = 100;

const expectedVersion = z.int().check(z.minimum(1));
const change = {
  displayName: trimmedText(LONGEST_TIMETABLE_CLASS_NAME),
  subject: z.nullable(trimmedText(LONGEST_TIMETABLE_CLASS_SUBJECT)),
};

export const newTimetableClass = z.object(change);
export const timetableClassPatch = z.object({ ...change, expectedVersion });
export const timetableClassVersion = z.object({ expectedVersion });
export const timetableClassLink = z.object({ expectedVersion, linkedClassId: z.uuid() });

export type NewTimetableClass = z.output<typeof newTimetableClass>;
export type TimetableClassPatch = z.output<typeof timetableClassPatch>;
export type TimetableClassVersion = z.output<typeof timetableClassVersion>;
export type TimetableClassLink = z.output<typeof timetableClassLink>;

export interface TimetableClass {
  id: string;
  ownerUserId: number;
  displayName: string;
  subject: string | null;
  /** A class of the workbench. */
  linkedClassId: string | null;
  /** ARCHIVED, LINKED, or anything else for an ordinary one. */
  status: string;
  createdAt: string;
  updatedAt: string;
  version: number;
}
