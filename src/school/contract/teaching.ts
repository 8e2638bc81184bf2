/*
 * Reads teacher profiles and teaching assignments from untyped rows, and describes what is sent to
 * create an assignment or end a relation. Reading is lenient: some fields have defaults, and a row
 * that still doesn't fit is left out. Writing is strict, with uuids for ids and ISO dates for
 * days.
 */
import * as z from 'zod/mini';
import { dayOf, numberOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf } from '#core/request/answer-rows.ts';
import { ending, reason, SHORTEST_REASON } from './units.ts';

/**
 * A principalId of "7" is read as 7 and one of "x" as 0, and a missing version becomes 1, so none
 * of these costs the row. A missing id or displayName does.
 */
const teacherProfile = z.object({
  id: z.string(),
  /** The `id` of the teacher's session. */
  principalId: numberOr(0),
  displayName: z.string(),
  staffNo: textOrNull,
  status: textOrEmpty,
  version: numberOr(1),
});
export type TeacherProfile = z.output<typeof teacherProfile>;

export const DUTIES = ['HOMEROOM', 'SUBJECT', 'ASSISTANT'] as const;
export type TeachingDuty = (typeof DUTIES)[number];

/**
 * dayOf cuts off a time: "2027-01-31 00:00" becomes "2027-01-31". A missing endsOn ends up as null
 * through the catch; startsOn has no such fallback.
 */
const teachingAssignment = z.object({
  id: z.string(),
  teacherProfileId: z.string(),
  teacherName: textOrEmpty,
  classId: z.string(),
  academicYearId: z.string(),
  termId: textOrNull,
  subjectId: textOrNull,
  subjectName: textOrNull,
  duty: z.enum(DUTIES),
  startsOn: dayOf,
  endsOn: z.catch(z.nullable(dayOf), null),
  status: z.enum(['PLANNED', 'ACTIVE', 'ENDED', 'REVOKED']),
  version: numberOr(1),
});
/** What a teacher is charged with in a class. */
export type TeachingAssignment = z.output<typeof teachingAssignment>;

const profiles = listOf(teacherProfile);
const assignments = listOf(teachingAssignment);

export const normalizeTeacherProfiles = (rows: unknown[]): TeacherProfile[] => profiles.parse(rows);
export const normalizeTeachingAssignments = (rows: unknown[]): TeachingAssignment[] => assignments.parse(rows);

/** Homeroom teachers are named where the members of a class are. */
export const newTeachingAssignment = z.object({
  teacherProfileId: z.uuid(),
  classId: z.uuid(),
  academicYearId: z.uuid(),
  termId: z.uuid(),
  subjectId: z.uuid(),
  duty: z.enum(['SUBJECT', 'ASSISTANT']),
  startsOn: z.iso.date(),
  endsOn: z.optional(z.iso.date()),
  reason,
});
export type NewTeachingAssignment = z.output<typeof newTeachingAssignment>;

/** Here the reason may be as long as it takes. */
export const relationEnding = z.extend(ending, { reason: z.string().check(z.trim(), z.minLength(SHORTEST_REASON)) });
