/*
 * Reads the pets of a class, their island, the cards and the requests to use them, and sends the
 * writes that belong to them. A card's id from `listPetEntitlements` goes into `submitPetRequest`;
 * the request then turns up in `listPetRequests`, whose id and version `reviewPetRequest` needs.
 * The writes return nothing, so a caller that wants the new state reads the list again.
 */
import { dailyWorkWrite, ofClass, readDailyWork } from '#core/request/daily-work.ts';
import { petEntitlements, petIsland, petProfiles, petRequests } from '../contract/class-pets.ts';

export const listPetProfiles = (classId: string, signal?: AbortSignal) =>
  readDailyWork(petProfiles, ofClass(classId, 'pet-profiles'), { signal });

export const listPetIsland = (classId: string, signal?: AbortSignal) =>
  readDailyWork(petIsland, ofClass(classId, 'pet-island'), { signal });

export const listPetEntitlements = (classId: string, signal?: AbortSignal) =>
  readDailyWork(petEntitlements, ofClass(classId, 'pet-entitlements'), { signal });

export const listPetRequests = (classId: string, signal?: AbortSignal) =>
  readDailyWork(petRequests, ofClass(classId, 'pet-requests'), { signal });

export async function createPetProfile(
  classId: string,
  studentId: string,
  speciesKey: string,
  nickname: string | null,
) {
  // A null `nickname` is allowed by the contract; one that is given has at most 12 characters.
  await dailyWorkWrite('POST', 'pet-profiles', { classId, studentId, speciesKey, nickname });
}

/** On the student's behalf, with one of the student's cards: a name or a species, whichever the card is for. */
export async function submitPetRequest(
  classId: string,
  studentId: string,
  entitlementId: string,
  proposedNickname: string | null,
  proposedSpeciesKey: string | null,
) {
  // Both proposals are always sent, with null for the one that the card isn't for.
  const request = { classId, studentId, entitlementId, proposedNickname, proposedSpeciesKey };
  await dailyWorkWrite('POST', 'pet-requests', request);
}

export async function reviewPetRequest(requestId: string, expectedVersion: number, approve: boolean, reason: string) {
  const path = `pet-requests/${encodeURIComponent(requestId)}/review`;
  // `expectedVersion` is the version of the request that the teacher saw when deciding.
  await dailyWorkWrite('POST', path, { expectedVersion, approve, reason });
}
