import { dailyWorkRequest, dailyWorkWrite, numberOr, numberOrNull, readRows } from '#core/request/daily-work.ts';
import { textOf, textOrNull } from '#core/request/text-of.ts';

/** What is stored of a student's pet; level, stage and mood follow from the growth value. */
export interface PetProfile {
  id: string;
  studentId: string;
  speciesKey: string;
  nickname: string | null;
  version: number;
  updatedAt: string;
}

/** The pet as the students' own island game has it. */
export interface PetIslandState {
  studentId: string;
  hatched: boolean;
  intelligence: number;
  health: number;
  sick: boolean;
  mood: number | null;
  cleanliness: number | null;
  hunger: number | null;
  /** 星粒 of the game, not of the ledger. */
  beans: number;
  title: string | null;
  visitedCount: number;
  souvenirCount: number;
  updatedAt: string | null;
}

/** A card that a student bought: a new name or another species. */
export interface PetEntitlement {
  id: string;
  studentId: string;
  entitlementType: string;
  /** ISSUED: can still be used. */
  status: string;
  sourceRedemptionId: string;
  version: number;
  createdAt: string;
}

/** A request to use a card, which the teacher reviews. */
export interface PetNomination {
  id: string;
  studentId: string;
  requestKind: string;
  proposedNickname: string | null;
  proposedSpeciesKey: string | null;
  entitlementId: string;
  status: string;
  reviewReason: string | null;
  version: number;
  createdAt: string;
  updatedAt: string;
}

async function readClassList<Row>(
  classId: string,
  path: string,
  read: (row: Record<string, unknown>) => Row | null,
  signal?: AbortSignal,
): Promise<Row[]> {
  return readRows(await dailyWorkRequest(`classes/${encodeURIComponent(classId)}/${path}`, { signal }), read);
}

export const listPetProfiles = (classId: string, signal?: AbortSignal) =>
  readClassList(classId, 'pet-profiles', readPetProfile, signal);

function readPetProfile(row: Record<string, unknown>): PetProfile | null {
  const { id, student_id: studentId, species_key: speciesKey } = row;
  if (typeof id !== 'string' || typeof studentId !== 'string' || typeof speciesKey !== 'string') return null;
  return {
    id,
    studentId,
    speciesKey,
    nickname: textOrNull(row.nickname),
    version: numberOr(row.version, 1),
    updatedAt: textOf(row.updated_at),
  };
}

export const listPetIsland = (classId: string, signal?: AbortSignal) =>
  readClassList(classId, 'pet-island', readPetIslandState, signal);

function readPetIslandState(row: Record<string, unknown>): PetIslandState | null {
  if (typeof row.student_id !== 'string') return null;
  return {
    studentId: row.student_id,
    hatched: row.hatched === true,
    intelligence: numberOr(row.intelligence, 0),
    health: numberOr(row.health, 0),
    sick: row.sick === true,
    mood: numberOrNull(row.mood),
    cleanliness: numberOrNull(row.cleanliness),
    hunger: numberOrNull(row.hunger),
    beans: numberOr(row.beans, 0),
    title: textOf(row.title).trim() || null,
    visitedCount: numberOr(row.visited_count, 0),
    souvenirCount: numberOr(row.souvenir_count, 0),
    updatedAt: textOrNull(row.updated_at),
  };
}

export const listPetEntitlements = (classId: string, signal?: AbortSignal) =>
  readClassList(classId, 'pet-entitlements', readPetEntitlement, signal);

function readPetEntitlement(row: Record<string, unknown>): PetEntitlement | null {
  const { id, student_id: studentId } = row;
  if (typeof id !== 'string' || typeof studentId !== 'string') return null;
  return {
    id,
    studentId,
    entitlementType: textOf(row.entitlement_type),
    status: textOf(row.status),
    sourceRedemptionId: textOf(row.source_redemption_id),
    version: numberOr(row.version, 1),
    createdAt: textOf(row.created_at),
  };
}

export const listPetRequests = (classId: string, signal?: AbortSignal) =>
  readClassList(classId, 'pet-requests', readPetNomination, signal);

function readPetNomination(row: Record<string, unknown>): PetNomination | null {
  const { id, student_id: studentId, entitlement_id: entitlementId } = row;
  if (typeof id !== 'string' || typeof studentId !== 'string' || typeof entitlementId !== 'string') return null;
  return {
    id,
    studentId,
    requestKind: textOf(row.request_kind),
    proposedNickname: textOrNull(row.proposed_nickname),
    proposedSpeciesKey: textOrNull(row.proposed_species_key),
    entitlementId,
    status: textOf(row.status),
    reviewReason: textOrNull(row.review_reason),
    version: numberOr(row.version, 1),
    createdAt: textOf(row.created_at),
    updatedAt: textOf(row.updated_at),
  };
}

export async function createPetProfile(
  classId: string,
  studentId: string,
  speciesKey: string,
  nickname: string | null,
) {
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
  const request = { classId, studentId, entitlementId, proposedNickname, proposedSpeciesKey };
  await dailyWorkWrite('POST', 'pet-requests', request);
}

export async function reviewPetRequest(requestId: string, expectedVersion: number, approve: boolean, reason: string) {
  const path = `pet-requests/${encodeURIComponent(requestId)}/review`;
  await dailyWorkWrite('POST', path, { expectedVersion, approve, reason });
}
