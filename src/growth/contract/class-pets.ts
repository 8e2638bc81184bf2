import * as z from 'zod/mini';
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

/** A quiet time of the whole class that pays wood into the store of its island. */
export interface HushGroveSession {
  id: string;
  /** RUNNING while it lasts. */
  status: string;
  woodReward: number;
}

export const newHushGroveSession = z.object({ durationMinutes: z.int().check(z.minimum(5), z.maximum(24 * 60)) });

export type NewPetProfile = z.output<typeof newPetProfile>;
export type NewPetRequest = z.output<typeof newPetRequest>;
export type PetRequestReview = z.output<typeof petRequestReview>;
