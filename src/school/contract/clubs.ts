/*
 * Describes clubs, their members and staff as the service answers them, and the bodies for
 * changing them. The readers fall back for lesser fields but throw when an essential one is wrong,
 * so a caller gets the full list or an error.
 */
import * as z from 'zod/mini';
import { numberOr, textOrEmpty } from '#core/request/answer-fields.ts';
import { listOrEmpty } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { reason } from './units.ts';

export const CLUB_STATES = ['ACTIVE', 'ARCHIVED'] as const;
/** Of clubs and of those who belong to them. */
export type ClubState = (typeof CLUB_STATES)[number];

const actions = listOrEmpty(z.string());

/**
 * A status outside CLUB_STATES is not replaced by a default; it fails the reading.
 */
const club = z.object({
  id: z.string(),
  name: z.string(),
  status: z.enum(CLUB_STATES),
  activeMemberCount: numberOr(0),
  archivedMemberCount: numberOr(0),
  version: numberOr(1),
  allowedActions: actions,
});
/** A group that gathers students of several classes. */
export type Club = z.output<typeof club>;

/**
 * Two ids stand side by side: `id` is the student's, `membershipId` belongs to the place in the
 * club, and the version goes with the latter.
 */
const clubMember = z.object({
  /** Of the student. */
  id: z.string(),
  fullName: z.string(),
  studentNo: textOrEmpty,
  membershipId: z.string(),
  membershipVersion: numberOr(1),
});
export type ClubMember = z.output<typeof clubMember>;

const clubStaff = z.object({
  id: z.string(),
  displayName: z.string(),
  /** As it is shown. */
  role: textOrEmpty,
  version: numberOr(1),
  allowedActions: actions,
});
export type ClubStaff = z.output<typeof clubStaff>;

/**
 * A plain array, so one malformed entry fails the whole list instead of being dropped. Each row
 * wraps its record in `detail`, which the readers take off.
 */
const clubEntries = z.array(z.object({ detail: club }));
const memberEntries = z.array(z.object({ detail: clubMember }));

export const readClubs = (answer: unknown): Club[] => clubEntries.parse(answer).map(({ detail }) => detail);
export const readClubMembers = (answer: unknown): ClubMember[] =>
  memberEntries.parse(answer).map(({ detail }) => detail);
/**
 * Staff rows come without the `detail` wrapper.
 */
export const readClubStaff = (answer: unknown): ClubStaff[] => z.array(clubStaff).parse(answer);

export const SHORTEST_CLUB_NAME = 2;
export const LONGEST_CLUB_NAME = 191;

/**
 * A version must be a whole number from 1 up; 0 and 1.5 are refused.
 */
const expected = z.int().check(z.minimum(1));
/**
 * `code` has to be present and null; leaving it out does not pass.
 */
export const newClub = z.object({
  name: trimmedText(LONGEST_CLUB_NAME, SHORTEST_CLUB_NAME),
  code: z.null(),
});
export const newClubMember = z.object({ studentId: trimmedText(200, 0), reason });
export const membershipChange = z.object({ expectedMembershipVersion: expected, reason });
export const newAdvisor = z.object({ userId: z.number(), role: z.literal('CLUB_ADVISOR') });
