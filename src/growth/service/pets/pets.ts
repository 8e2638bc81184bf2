/*
 * Lists and changes the pets of a class, the cards that allow a change, and the requests made with
 * them. A request ties one proposed change to one card; a review closes the request and, if it is
 * approved, uses up the card and writes the pet. Asking and reviewing both lock the card row
 * first, as withdrawing a card does, so these steps wait for each other. The lock lasts until the
 * transaction ends, so each of them must run inside one.
 */
import { asc, eq, sql } from 'drizzle-orm';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import { holdInClass } from '#roster/service/in-class.ts';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { NewPetProfile, NewPetRequest, PetRequestReview } from '../../contract/class-pets.ts';
import { defaultPetSpecies } from '../../model/pet-growth.ts';
import { petCards, petProfiles, petRequests } from '../tables.ts';
import { holdCard } from './cards.ts';

export async function listProfiles(db: Db, classId: string) {
  const rows = await db
    .select({
      id: petProfiles.id,
      studentId: petProfiles.studentId,
      speciesKey: petProfiles.speciesKey,
      nickname: petProfiles.nickname,
      version: petProfiles.version,
      updatedAt: petProfiles.updatedAt,
    })
    .from(petProfiles)
    .where(eq(petProfiles.classId, classId));
  // The rows go out with the time as shanghaiTimeOf gives it, not as a Date.
  return rows.map((row) => ({ ...row, updatedAt: shanghaiTimeOf(row.updatedAt) }));
}

/** The first bought first. */
export async function listCards(db: Db, classId: string) {
  const rows = await db
    .select({
      id: petCards.id,
      studentId: petCards.studentId,
      entitlementType: petCards.kind,
      status: petCards.status,
      sourceRedemptionId: petCards.redemptionId,
      version: petCards.version,
      createdAt: petCards.createdAt,
    })
    .from(petCards)
    .where(eq(petCards.classId, classId))
    .orderBy(asc(petCards.createdAt), petCards.id);
  return rows.map((row) => ({ ...row, createdAt: shanghaiTimeOf(row.createdAt) }));
}

/** The first asked first. */
export async function listRequests(db: Db, classId: string) {
  const rows = await db
    .select({
      id: petRequests.id,
      studentId: petRequests.studentId,
      requestKind: petRequests.kind,
      proposedNickname: petRequests.proposedNickname,
      proposedSpeciesKey: petRequests.proposedSpeciesKey,
      entitlementId: petRequests.cardId,
      status: petRequests.status,
      reviewReason: petRequests.reviewReason,
      version: petRequests.version,
      createdAt: petRequests.createdAt,
      updatedAt: petRequests.updatedAt,
    })
    .from(petRequests)
    .where(eq(petRequests.classId, classId))
    .orderBy(asc(petRequests.createdAt), petRequests.id);
  return rows.map((row) => ({
    ...row,
    createdAt: shanghaiTimeOf(row.createdAt),
    updatedAt: shanghaiTimeOf(row.updatedAt),
  }));
}

/** The first pet of a student is the teacher's to set up. */
export async function createProfile(db: Db, profile: NewPetProfile) {
  await holdInClass(db, profile);
  // A second pet for the student runs into the conflict and returns no row, which becomes the
  // error below.
  const [made] = await db.insert(petProfiles).values(profile).onConflictDoNothing().returning({ id: petProfiles.id });
  if (!made) fail(400, 'INVALID_INPUT', '这名学生已有宠物');
}

/** Asks for the change that the card is for. The card stays with the student until somebody agrees. */
export async function createRequest(db: Db, request: NewPetRequest) {
  const { classId, studentId, entitlementId: cardId, proposedNickname, proposedSpeciesKey } = request;
  const card = await holdCard(db, eq(petCards.id, cardId));
  // A card that does not exist and one of another class or student get the same answer, so the
  // caller cannot tell them apart.
  if (card?.classId !== classId || card.studentId !== studentId) return notFound('宠物卡');
  // Checked under the lock, so the card cannot be used or withdrawn between this check and the
  // insert.
  if (card.status !== 'ISSUED') conflict('这张宠物卡已不能使用');
  // Exactly the field that fits the card must be filled. A PET_RENAME card with the nickname Momo
  // and no species gives { proposedNickname: 'Momo' }; with a species as well, or without a
  // nickname, the result is falsy and the request is refused.
  const change =
    card.kind === 'PET_RENAME'
      ? proposedNickname && !proposedSpeciesKey && { proposedNickname }
      : proposedSpeciesKey && !proposedNickname && { proposedSpeciesKey };
  if (!change) return fail(400, 'INVALID_INPUT', card.kind === 'PET_RENAME' ? '请填写新昵称' : '请选择新的宠物');
  // The kind is copied from the card, not taken from the caller.
  const [made] = await db
    .insert(petRequests)
    .values({ ...change, classId, studentId, cardId, kind: card.kind })
    .onConflictDoNothing()
    .returning({ id: petRequests.id });
  if (!made) fail(400, 'INVALID_INPUT', '这张宠物卡已有待审核的提名，请先审核');
}

/**
 * Gives a request or ends in notFound, so callers need no check of their own.
 */
async function findRequest(db: Db, requestId: string) {
  const [request] = await db.select().from(petRequests).where(eq(petRequests.id, requestId));
  return request ?? notFound('提名');
}

export async function reviewRequest(
  db: Db,
  ctx: AccountContext,
  requestId: string,
  { expectedVersion, approve, reason }: PetRequestReview,
) {
  // This first read only tells which card to lock and which class to ask the right for. Its status
  // may be out of date by the time the lock is held.
  const { cardId, classId } = await findRequest(db, requestId);
  await demand(db, ctx, 'POINTS_RECORD', { classId });
  await holdCard(db, eq(petCards.id, cardId));
  const request = await findRequest(db, requestId); // as whoever held the card before has left it
  // A request that was approved, rejected or voided in the meantime stops here, before anything is
  // written.
  if (request.status !== 'PENDING') conflict('这份提名已经处理');
  await updateVersioned(db, petRequests, requestId, expectedVersion, {
    status: approve ? 'APPROVED' : 'REJECTED',
    reviewReason: reason,
    updatedAt: new Date(),
  });
  // A rejection leaves the card as ISSUED, so the student can ask again with it.
  if (approve) {
    await db
      .update(petCards)
      .set({ status: 'USED', version: sql`${petCards.version} + 1` })
      .where(eq(petCards.id, cardId));
    // Uses the row read under the lock, so what is applied is what was stored with the request.
    await changePet(db, request);
  }
  await audit(db, ctx, {
    action: approve ? 'PET_REQUEST_APPROVED' : 'PET_REQUEST_REJECTED',
    target: requestId,
    reason,
  });
}

async function changePet(
  db: Db,
  { classId, studentId, proposedNickname, proposedSpeciesKey }: typeof petRequests.$inferSelect,
) {
  // Spreading null adds nothing, so only the proposed field is in the change and the other one
  // stays out of the update.
  const change = {
    ...(proposedNickname && { nickname: proposedNickname }),
    ...(proposedSpeciesKey && { speciesKey: proposedSpeciesKey }),
  };
  // Without a pet, one is made with the default species, unless the change brings its own. With a
  // pet, only the change is set: renaming a fox leaves it a fox, as the default is not part of the
  // update.
  await db
    .insert(petProfiles)
    .values({ classId, studentId, speciesKey: defaultPetSpecies(studentId).key, ...change })
    .onConflictDoUpdate({
      target: [petProfiles.classId, petProfiles.studentId],
      set: { ...change, version: sql`${petProfiles.version} + 1`, updatedAt: new Date() },
    });
}
