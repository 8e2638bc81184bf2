/*
 * Turns measured runs into badges, in two steps: reachedBadges finds what has been earned so far,
 * and growthBadges lays confirmed awards over the same measures to describe each tier of each
 * family. Measures and awards are looked up by family key without a scope, and some keys occur in
 * both scopes, so callers must pass those of the requested scope only.
 */
import { type BadgeRecord, type BadgeScope, type BadgeTier, badgeTiers } from '../contract/achievements.ts';
import { badgeFamilies } from './badge-families.ts';
import { type BadgeRuns, timesReached } from './badge-runs.ts';

/** By the key of the family. */
export type BadgeMeasures = Readonly<Record<string, BadgeRuns>>;

export interface BadgeAward {
  family: string;
  tier: BadgeTier;
  earnedCount: number;
}

/** The best badges come first where the gallery has nothing else to go by. */
export const badgeId = (family: string, tier: BadgeTier) => `${badgeTiers.length - badgeTiers.indexOf(tier)}.${family}`;

/** All that is reached by now, to be confirmed. */
export function reachedBadges(scope: BadgeScope, measures: BadgeMeasures): BadgeAward[] {
  // A family without measures counts as 0 and drops out. Runs of 5, 21 and 0 days with targets 5
  // and 20 give the first tier twice and the second once.
  return badgeFamilies
    .filter((family) => family.scope === scope)
    .flatMap(({ key, targets }) =>
      badgeTiers.map((tier, step) => ({
        family: key,
        tier,
        earnedCount: timesReached(measures[key] ?? null, targets[step] as number),
      })),
    )
    .filter(({ earnedCount }) => earnedCount > 0);
}

/** Every family with what is confirmed, the one tier to strive for, and those that are a surprise. */
export function growthBadges(
  scope: BadgeScope,
  measures: BadgeMeasures,
  awards: readonly (BadgeAward & { earnedAt: string })[],
): BadgeRecord[] {
  // Filtering comes before numbering: place counts within the scope, and iconIndex is built on it.
  const ofScope = badgeFamilies.filter((family) => family.scope === scope);
  return ofScope.flatMap(({ key, label, names, targets, unit, description, condition }, place) => {
    const runs = measures[key] ?? null;
    const awardOf = (tier: BadgeTier) => awards.find((award) => award.family === key && award.tier === tier);
    // The lowest tier without an award, even if a higher one has it. It is undefined once all are
    // awarded, and then nothing is sealed.
    const next = badgeTiers.find((tier) => !awardOf(tier));
    return badgeTiers.map((tier, step): BadgeRecord => {
      const target = targets[step] as number;
      const award = awardOf(tier);
      const isSealed = !award && tier !== next;
      // Progress stays full once a target was reached, even before the award is confirmed: with
      // runs 7 and 3 and a target of 5 it is 5, while currentProgress shows the present 3. Without
      // runs it is null, even for an earned badge.
      return {
        status: award ? 'EARNED' : isSealed ? 'SEALED' : runs ? 'IN_PROGRESS' : 'UNAVAILABLE',
        iconIndex: place * badgeTiers.length + step,
        id: badgeId(key, tier),
        family: key,
        familyLabel: label,
        tier,
        name: names.split(' ')[step] ?? null,
        description,
        condition: condition(target),
        progress: runs && (award || timesReached(runs, target) > 0 ? target : (runs.at(-1) ?? 0)),
        ...(key === 'attendance' && !isSealed && { currentProgress: runs && (runs.at(-1) ?? 0) }),
        target,
        unit,
        earnedAt: award?.earnedAt ?? null,
        earnedCount: award?.earnedCount ?? 0,
        unavailableReason: runs || isSealed ? null : '还没有点名记录，第一次点名后开始统计。',
      };
    });
  });
}
