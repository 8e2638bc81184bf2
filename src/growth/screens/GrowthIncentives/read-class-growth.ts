/*
 * Loads what the growth page shows of a class with nine parallel reads under one abort signal, and
 * adds the active part of the rules. One failed read fails the whole load, except that the island
 * list becomes empty when its error code says that guests cannot read it.
 */
import { isRecord } from '#core/is-record.ts';
import { listPetEntitlements, listPetIsland, listPetProfiles, listPetRequests } from '../../client/class-pets.ts';
import { listClassRewards, listRedemptions, listRewardSchemes } from '../../client/class-shop.ts';
import { listGrowthBalances } from '../../client/growth-ledger.ts';
import { listGrowthRules } from '../../client/growth-rules.ts';
import type { PetIslandState } from '../../contract/class-pets.ts';

/** Everything that the page shows of a class, read at once: it fits together or is not shown. */
export async function readClassGrowth(classId: string, signal: AbortSignal) {
  // Names and calls are matched by position alone, so a new read must take the same place in both
  // lists.
  const [rules, balances, rewards, redemptions, schemes, petProfiles, petCards, petRequests, islandPets] =
    await Promise.all([
      listGrowthRules(classId, true, signal),
      listGrowthBalances(classId, signal),
      listClassRewards(classId, signal),
      listRedemptions(classId, signal),
      listRewardSchemes(classId, signal),
      listPetProfiles(classId, signal),
      listPetEntitlements(classId, signal),
      listPetRequests(classId, signal),
      listPetIsland(classId, signal).catch(noneForGuests),
    ]);
  const activeRules = rules.filter(({ status }) => status === 'ACTIVE');
  return {
    rules,
    activeRules,
    balances,
    rewards,
    redemptions,
    schemes,
    petProfiles,
    petCards,
    petRequests,
    islandPets,
  };
}

export type ClassGrowth = Awaited<ReturnType<typeof readClassGrowth>>;

function noneForGuests(error: unknown): PetIslandState[] {
  // Other errors, an abort among them, are thrown on and make Promise.all reject.
  if (isRecord(error) && error.code === 'GUEST_READ_UNAVAILABLE') return [];
  throw error;
}
