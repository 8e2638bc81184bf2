/*
 * Checks the gallery's helpers: that picture numbers neither collide nor lead to missing files,
 * how badges are sorted and filtered, and how progress and streaks are worded. The picture test
 * works on the real lists of families and exam rules, so a new entry there is covered by itself;
 * the others use small made-up badges.
 */
import { existsSync } from 'node:fs';
import { expect, test } from 'vitest';
import { type BadgeRecord, badgeTiers } from '../contract/achievements.ts';
import { badgeFamilies } from './badge-families.ts';
import { badgePicture, badgeRoutes, badgeWarning, progressPercent, shownBadges, streakText } from './badge-gallery.ts';
import { examHonourFamilies, examHonourRules } from './exam-honour-rules.ts';

/**
 * The change is spread last and so wins over the defaults. currentProgress is deliberately absent
 * from them, since undefined and null mean different things to streakText.
 */
const badge = (change: Partial<BadgeRecord>): BadgeRecord => ({
  ...{ status: 'IN_PROGRESS', iconIndex: null, id: 'a', family: 'growth', familyLabel: '成长值', tier: 'BRONZE' },
  ...{ name: null, description: '', condition: '', progress: 7, target: 10, unit: '次', earnedAt: null },
  ...{ earnedCount: 0, unavailableReason: null, ...change },
});

test('every badge has a picture of its own', () => {
  // Both indexes lie in the second run of their scope: 50 + 24 is 74, and 24 + 76 is 100.
  expect(badgePicture('PERSONAL', 50)).toContain('/74.png');
  expect(badgePicture('CLASS', 24)).toContain('/100.png');
  // Repeats the numbering of growthBadges: earlier families of the same scope, times the number of
  // tiers, plus the tier.
  const everyday = badgeFamilies.flatMap(({ scope }, index) => {
    const place = badgeFamilies.slice(0, index).filter((family) => family.scope === scope).length;
    return badgeTiers.map((_, tier) => badgePicture(scope, place * badgeTiers.length + tier));
  });
  // Family keys may recur across scopes, so both are compared before the tier is added to
  // firstIcon.
  const ofExams = examHonourRules.map(({ scope, family, tier }) => {
    const { firstIcon = -1 } =
      examHonourFamilies.find(({ key, ...found }) => key === family && found.scope === scope) ?? {};
    return badgePicture(scope, firstIcon + badgeTiers.indexOf(tier));
  });
  const pictures = [...everyday, ...ofExams];
  expect(new Set(pictures).size).toBe(pictures.length);
  // The path is relative, so the tests must run from the folder that holds public. Comparing with
  // an empty list makes a failure name the missing pictures.
  expect(pictures.filter((picture) => !existsSync(picture.replace('/workbench', 'public')))).toEqual([]);
});

test('what is nearest comes first, what is sealed last; routes are those of open badges', () => {
  const badges = [
    badge({ id: 'sealed', status: 'SEALED', family: 'weeks', familyLabel: '周周闪光' }),
    badge({ id: 'unknown', progress: null }),
    badge({ id: 'earned', status: 'EARNED', progress: 10 }),
    badge({ id: 'far', progress: 3 }),
    badge({ id: 'near', familyLabel: '成长' }),
  ];
  const ids = (status: 'ALL' | 'EARNED', family = 'ALL') => shownBadges(badges, { status, family }).map(({ id }) => id);
  // Near has 70 percent, far 30, and unknown counts as -1. The full progress of the earned one
  // doesn't help it, as status ranks first.
  expect(ids('ALL')).toEqual(['near', 'far', 'unknown', 'earned', 'sealed']);
  expect(ids('EARNED')).toEqual(['earned']);
  expect(ids('ALL', 'weeks')).toEqual(['sealed']);
  // Several badges share the family growth: it is listed once, with the label met last.
  expect(badgeRoutes(badges)).toEqual([{ family: 'growth', label: '成长' }]);
});

test('progress has no share without a target; a streak that is unknown warns, one that is not told does not', () => {
  expect([badge({}), badge({ target: 0 }), badge({ progress: 30 })].map(progressPercent)).toEqual([70, null, 100]);
  const streak = (change: Partial<BadgeRecord>) => {
    const shown = badge({ family: 'attendance', unit: '天', ...change });
    return [streakText(shown), badgeWarning(shown)];
  };
  expect(streak({})).toEqual(['当前连续记录暂未提供', null]);
  expect(streak({ currentProgress: 4 })).toEqual(['当前连续 4天', null]);
  expect(streak({ currentProgress: null })).toEqual(['考勤待核实', '记录还不完整，暂时无法核算。']);
});
