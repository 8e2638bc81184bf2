/*
 * Checks a student's protected profile on its way in and the changes on their way out. Unlocking
 * sends a purpose and a confirmation, and yields a grant with a token and an end; the profile or
 * the seating snapshot is then read with schemas of their own. Schemas for one student's profile
 * are functions of the student's id, so that an answer about somebody else fails. The seating
 * features are defined once and shared by the snapshot and the observations sent.
 */
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { isWithoutRepeats, number, time, whole } from './values.ts';

/**
 * Protected data of a student. It travels only to who holds a grant, and a record with one wrong field is refused as a
 * whole: part of a private profile would be taken for all of it. What is not known is null, never absent.
 */

export const PROFILE_DIMENSION_KEYS = ['height_cm', 'front_seat_need', 'talking_tendency'] as const;
export const PROFILE_POLICY = 'student-profile-v1';
export const SEATING_PROFILE_POLICY = 'seating-profile-snapshot-v1';
export const PROFILE_CONFIRMATION = 'VIEW_PRIVATE_PROFILE';
export const SEATING_PROFILE_CONFIRMATION = 'OKZ_VZKFNUR_CGRONWH_UIT_TABFEYJ';
export const GRANT_TOKEN_PATTERN = /^[\w-]{43}$/;
export const SEATING_SNAPSHOT_ID_PATTERN = /^sps_[0-9a-f]{64}$/;

const textOrNull = z.nullable(z.string());
/**
 * The clock is read when the schema runs, so the same answer can pass now and fail later. Text
 * that is no date parses to NaN, which is not greater than anything, and is refused.
 */
const timeToCome = z.string().check(z.refine((text) => Date.parse(text) > Date.now()));
const grantToken = z.string().check(z.regex(GRANT_TOKEN_PATTERN));
const dimensionKey = z.enum(PROFILE_DIMENSION_KEYS);
/**
 * Null stands for unknown; 0 and 1 themselves are allowed, 1.2 is not.
 */
const confidence = z.nullable(z.pipe(number, z.number().check(z.minimum(0), z.maximum(1))));

/**
 * Tells how complete a profile is without its values: 2 of 3 passes, 4 of 3 is refused.
 */
export const profileSummary = z.object({
  locked: z.literal(true),
  completeness: z
    .object({ completed: whole(0), total: whole(0) })
    .check(z.refine(({ completed, total }) => completed <= total)),
  updatedAt: textOrNull,
  canUnlock: z.boolean(),
  canEdit: z.boolean(),
});

/**
 * Editing includes viewing: `PROFILE_EDIT` alone is refused, and so is an action listed twice.
 */
export const profileGrant = z.object({
  grantToken,
  expiresAt: timeToCome,
  allowedActions: z
    .array(z.enum(['PROFILE_VIEW', 'PROFILE_EDIT']))
    .check(z.refine((actions) => actions.includes('PROFILE_VIEW') && isWithoutRepeats(actions))),
  policyVersion: z.literal(PROFILE_POLICY),
});

/**
 * The id is a literal in `scope`, so one dimension of another student makes the whole profile
 * fail.
 */
const profileDimension = (studentId: string) =>
  z.object({
    key: z.string(),
    label: z.string(),
    valueType: z.enum(['NUMBER', 'ENUM', 'ORDINAL']),
    value: z.union([z.string(), z.number(), z.null()]),
    unit: textOrNull,
    sensitivity: z.literal('PRIVATE'),
    scope: z.object({ kind: z.literal('STUDENT'), id: z.literal(studentId) }),
    source: z.nullable(z.enum(['TEACHER_OBSERVATION', 'IMPORT', 'SYSTEM'])),
    observedAt: textOrNull,
    confidence,
    version: z.nullable(whole(1)),
  });

export const privateProfile = (studentId: string) =>
  z.object({
    studentId: z.literal(studentId),
    version: whole(0),
    updatedAt: textOrNull,
    dimensions: z.array(profileDimension(studentId)),
  });

/**
 * A saved profile has version 1 or more, whereas `privateProfile` also accepts 0. At least one
 * dimension must have changed, and none may be listed twice.
 */
export const privateProfileSaved = (studentId: string) =>
  z.object({
    studentId: z.literal(studentId),
    version: whole(1),
    updatedAt: time,
    updatedDimensionKeys: z.array(dimensionKey).check(z.minLength(1), z.maxLength(3), z.refine(isWithoutRepeats)),
    idempotentReplay: z.boolean(),
  });

export const seatingProfileGrant = z.object({
  grantToken,
  expiresAt: timeToCome,
  policyVersion: z.literal(SEATING_PROFILE_POLICY),
});

/**
 * The number of fields in `seatingFeatures`. Add a feature there and this must grow too, or the
 * coverage check below refuses the new snapshots.
 */
const FEATURES = 3;
const seatingFeatures = z.object({
  heightCm: z.nullable(z.number().check(z.minimum(80), z.maximum(220))),
  frontSeatNeed: z.nullable(z.enum(['NONE', 'PREFER', 'REQUIRED'])),
  talkingTendency: z.nullable(z.enum(['LOW', 'MEDIUM', 'HIGH'])),
});

/**
 * The coverage must agree with itself and with the list. For 2 students, `valuesPossible` must be
 * 3 × 2 = 6, `valuesPresent` at most 6, and `students` must hold two entries with different ids.
 */
export const seatingProfileSnapshot = z
  .object({
    snapshotId: z.string().check(z.regex(SEATING_SNAPSHOT_ID_PATTERN)),
    policyVersion: z.literal(SEATING_PROFILE_POLICY),
    generatedAt: time,
    expiresAt: timeToCome,
    coverage: z.object({
      studentsTotal: whole(0),
      studentsWithProfile: whole(0),
      valuesPresent: whole(0),
      valuesPossible: whole(0),
    }),
    students: z.array(z.object({ studentId: z.string(), features: seatingFeatures })),
  })
  .check(
    z.refine(
      ({ coverage: { studentsTotal, studentsWithProfile, valuesPresent, valuesPossible }, students }) =>
        studentsWithProfile <= studentsTotal &&
        valuesPossible === FEATURES * studentsTotal &&
        valuesPresent <= valuesPossible &&
        students.length === studentsTotal &&
        isWithoutRepeats(students.map(({ studentId }) => studentId)),
    ),
  );

export type ProfileSummary = z.infer<typeof profileSummary>;
export type ProfileGrant = z.infer<typeof profileGrant>;
/**
 * Inferred through `ReturnType`, because the schema is made by a function.
 */
export type ProfileDimension = z.infer<ReturnType<typeof profileDimension>>;
export type PrivateProfile = z.infer<ReturnType<typeof privateProfile>>;
export type PrivateProfileSaveResult = z.infer<ReturnType<typeof privateProfileSaved>>;
export type SeatingProfileGrant = z.infer<typeof seatingProfileGrant>;
export type SeatingProfileSnapshot = z.infer<typeof seatingProfileSnapshot>;

/** Somebody wanted to see a student's details. */
export interface ProfileAccessLogEntry {
  id: string;
  studentName: string;
  /** Null until it is confirmed. */
  confirmAt: string | null;
  confirmByName: string | null;
}

// What is sent

const purpose = trimmedText(500, 2);

/**
 * The literal must be sent exactly; the grant for seating has another one, so neither confirmation
 * unlocks the other.
 */
export const profileUnlocking = z.object({ purpose, confirmation: z.literal(PROFILE_CONFIRMATION) });
export const seatingProfileUnlocking = z.object({ purpose, confirmation: z.literal(SEATING_PROFILE_CONFIRMATION) });

/**
 * Spread into the three kinds of observation below, whose values reuse the limits of
 * `seatingFeatures`: a height outside 80 to 220 can be neither sent nor read.
 */
const observed = { observedAt: time, confidence };
/** null takes a value back. */
const profileObservation = z.discriminatedUnion('dimensionKey', [
  z.object({ dimensionKey: z.literal('height_cm'), value: seatingFeatures.shape.heightCm, ...observed }),
  z.object({ dimensionKey: z.literal('front_seat_need'), value: seatingFeatures.shape.frontSeatNeed, ...observed }),
  z.object({ dimensionKey: z.literal('talking_tendency'), value: seatingFeatures.shape.talkingTendency, ...observed }),
]);
/**
 * Version 0 is allowed, so a profile at its starting version can be changed. A dimension may occur
 * once, as two observations of it would leave open which one counts.
 */
export const privateProfileChange = z.object({
  expectedVersion: z.int().check(z.minimum(0)),
  reason: purpose,
  observations: z.array(profileObservation).check(
    z.minLength(1),
    z.maxLength(3),
    z.refine((observations) => isWithoutRepeats(observations.map((one) => one.dimensionKey))),
  ),
});

export type PrivateProfileChange = z.infer<typeof privateProfileChange>;
