import * as z from 'zod/mini';
import { numberOr, numberOrNull, textOrEmpty, textOrNull, trueOrFalse } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { petSpeciesKeys } from '../model/pet-species.ts';
import { expectedVersion, reason } from './growth-rules.ts';

export const LONGEST_PET_NAME = 12;

const ofStudent = { classId: z.uuid(), studentId: z.uuid() };
const nickname = z.nullable(trimmedText(LONGEST_PET_NAME));
const speciesKey = z.enum(petSpeciesKeys);

export const newPetProfile = z.object({ ...ofStudent, speciesKey, nickname });
export const newPetRequest = z.object({
  ...ofStudent,
  entitlementId: z.uuid(),
  proposedNickname: nickname,
  proposedSpeciesKey: z.nullable(speciesKey),
});
export const petRequestReview = z.object({ expectedVersion, approve: z.boolean(), reason });

/** What is stored of the students' pets; level, stage and mood follow from the growth value. */
export const petProfiles = listOf(
  rowOf({
    id: z.string(),
    studentId: z.string(),
    speciesKey: z.string(),
    nickname: textOrNull,
    version: numberOr(1),
    updatedAt: textOrEmpty,
  }),
);

/** The pets as the students' own island game has them. */
export const petIsland = listOf(
  rowOf({
    studentId: z.string(),
    hatched: trueOrFalse,
    intelligence: numberOr(0),
    health: numberOr(0),
    sick: trueOrFalse,
    mood: numberOrNull,
    cleanliness: numberOrNull,
    hunger: numberOrNull,
    /** 星粒 of the game, not of the ledger. */
    beans: numberOr(0),
    title: z.pipe(
      textOrEmpty,
      z.transform((title) => title.trim() || null),
    ),
    visitedCount: numberOr(0),
    souvenirCount: numberOr(0),
    updatedAt: textOrNull,
  }),
);

/** Cards that students bought: for a new name or another species. */
export const petEntitlements = listOf(
  rowOf({
    id: z.string(),
    studentId: z.string(),
    entitlementType: textOrEmpty,
    /** ISSUED: can still be used. */
    status: textOrEmpty,
    sourceRedemptionId: textOrEmpty,
    version: numberOr(1),
    createdAt: textOrEmpty,
  }),
);

/** Requests to use a card, which the teacher reviews. */
export const petRequests = listOf(
  rowOf({
    id: z.string(),
    studentId: z.string(),
    requestKind: textOrEmpty,
    proposedNickname: textOrNull,
    proposedSpeciesKey: textOrNull,
    entitlementId: z.string(),
    status: textOrEmpty,
    reviewReason: textOrNull,
    version: numberOr(1),
    createdAt: textOrEmpty,
    updatedAt: textOrEmpty,
  }),
);

/** A quiet time of the whole class that pays wood into the store of its island. */
export interface HushGroveSession {
  id: string;
  /** RUNNING while it lasts. */
  status: string;
  woodReward: number;
}

export const newHushGroveSession = z.object({ durationMinutes: z.int().check(z.minimum(5), z.maximum(24 * 60)) });

export type PetProfile = z.output<typeof petProfiles>[number];
export type PetIslandState = z.output<typeof petIsland>[number];
export type PetEntitlement = z.output<typeof petEntitlements>[number];
export type PetNomination = z.output<typeof petRequests>[number];
export type NewPetProfile = z.output<typeof newPetProfile>;
export type NewPetRequest = z.output<typeof newPetRequest>;
export type PetRequestReview = z.output<typeof petRequestReview>;
