/*
 * Parses teaching preferences and brings values with the single leave switch into the form with
 * two. Missing fields get defaults, so even an empty object yields a full value.
 */
import * as z from 'zod/mini';
import { attendanceDefaultModes } from '#attendance/model/default-modes.ts';
import { defaultStudentNumberLength, studentNumberLengths } from '#roster/model/student-numbers.ts';

const isOn = z._default(z.boolean(), true);

const stored = z.object({
  defaultClassId: z.nullish(z.string()),
  excludeSuspendedFromDenominator: z.optional(z.boolean()),
  excludeLongLeaveFromDenominator: z.optional(z.boolean()),
  /** One switch for both, in values of earlier days. */
  excludeLeaveFromDenominator: isOn,
  hideLongLeaveFromAttentionRanking: isOn,
  showClubBadgesInAttendance: isOn,
  classStudentNumberLength: z._default(z.literal(studentNumberLengths), defaultStudentNumberLength),
  attendanceDefaultModes: z._default(attendanceDefaultModes, {}),
});

/**
 * The old switch fills in where a newer one is missing and is then left out. With it false and
 * excludeSuspendedFromDenominator true, the result is true for suspended and false for long leave;
 * ?? lets an explicit false stand.
 */
export const teachingPreferences = z.pipe(
  stored,
  z.transform(({ excludeLeaveFromDenominator: excludesBoth, ...value }) => ({
    ...value,
    defaultClassId: value.defaultClassId?.trim() || null,
    excludeSuspendedFromDenominator: value.excludeSuspendedFromDenominator ?? excludesBoth,
    excludeLongLeaveFromDenominator: value.excludeLongLeaveFromDenominator ?? excludesBoth,
  })),
);
export type TeachingPreferences = z.output<typeof teachingPreferences>;
