/*
 * Turns one reading of the growth ledger into the growth section of a profile. The capped list of
 * entries is only shown, while scores, months and the entry count are worked out from the sums,
 * which tell month and dimension apart. A class target, where there is one, sets the scale of a
 * dimension's score.
 */
import { eq } from 'drizzle-orm';
import { todayIn } from '#core/service/catalogue.ts';
import { addCalendarMonths, formatCalendarDate, monthOfDate } from '#core/time/school-dates.ts';
import {
  type GrowthDimensionKey,
  GrowthDimensions,
  growthDimensionLabel,
  isGrowthDimensionKey,
} from '#growth/model/growth-dimensions.ts';
import type { GrowthAccount } from '#growth/service/ledger/balances.ts';
import { readAccount } from '#growth/service/ledger/read-ledger.ts';
import type { Db } from '#service/database/db.ts';
import type { GrowthDimensionScore, GrowthMonth, GrowthSummary } from '../../contract.ts';
import { growthTargets } from '../tables.ts';

const STANDARD_TARGET = 100;
const MONTHS = 6;

type Sums = Awaited<ReturnType<typeof readAccount>>['sums'];

/** What a student has gained in the class, measured by what the class wants to reach. */
export async function readGrowth(db: Db, timeZone: string, account: GrowthAccount, mostEntries: number) {
  // Neither query needs the other's result, so they run side by side; if one fails, the whole
  // reading fails.
  const [{ growthValueBalance, beanBalance, entries, sums }, targets] = await Promise.all([
    readAccount(db, timeZone, account, mostEntries),
    db.select().from(growthTargets).where(eq(growthTargets.classId, account.classId)),
  ]);
  const summary: GrowthSummary = {
    growthValueBalance,
    beanBalance,
    recentTransactions: entries.map((entry) => ({
      evaluationId: entry.id,
      occurredAt: entry.occurredAt,
      growthValueDelta: entry.growthValueDelta,
      beanDelta: entry.beanDelta,
      ruleName: entry.ruleName,
      dimensionKey: isGrowthDimensionKey(entry.dimensionKey) ? entry.dimensionKey : null,
      dimensionLabel: entry.dimensionKey && growthDimensionLabel(entry.dimensionKey),
      evaluatorName: entry.evaluatorName,
      reversed: entry.isReversed,
      reason: entry.reason,
    })),
    dimensions: GrowthDimensions.map(({ key }) => scoreOf(key, sums, targets)),
    monthlyTrend: lastMonths(todayIn(timeZone)).map((month) => monthOf(month, sums)),
  };
  // Counted from the sums and not from the listed entries, whose number mostEntries limits.
  return { summary, entryCount: sums.reduce((count, sum) => count + sum.entryCount, 0) };
}

function scoreOf(
  dimensionKey: GrowthDimensionKey,
  sums: Sums,
  targets: (typeof growthTargets.$inferSelect)[],
): GrowthDimensionScore {
  const target = targets.find((one) => one.dimensionKey === dimensionKey);
  // A dimension without a target of the class is measured against 100, and targetVersion then
  // stays null.
  const targetValue = target?.targetValue ?? STANDARD_TARGET;
  const rawValue = sumOf(sums.filter((sum) => sum.dimensionKey === dimensionKey));
  // The score is held between 0 and 100: 30 gained of 40 gives 75, 50 of 40 gives 100, and a
  // negative sum gives 0. rawValue keeps the unclamped sum.
  return {
    dimensionKey,
    label: growthDimensionLabel(dimensionKey),
    rawValue,
    targetValue,
    targetVersion: target?.version ?? null,
    normalizedScore: Math.min(100, Math.max(0, (rawValue / targetValue) * 100)),
    targetSource: target ? 'CLASS' : 'DEFAULT',
  };
}

const sumOf = (sums: Sums) => sums.reduce((total, { growthValueDelta }) => total + growthValueDelta, 0);

function monthOf(month: string, sums: Sums): GrowthMonth {
  // A month without entries still gets its row, with zero deltas and no dimensions. Sums under an
  // unknown dimension count in the month's totals but are missing from its breakdown.
  const ofMonth = sums.filter((sum) => sum.month === month);
  return {
    month,
    growthValueDelta: sumOf(ofMonth),
    beanDelta: ofMonth.reduce((total, { beanDelta }) => total + beanDelta, 0),
    dimensions: ofMonth.flatMap(({ dimensionKey, growthValueDelta }) =>
      isGrowthDimensionKey(dimensionKey) ? { dimensionKey, value: growthValueDelta } : [],
    ),
  };
}

/** As 2026-11, the present one last. */
const lastMonths = (today: string) =>
  Array.from({ length: MONTHS }, (_, place) => {
    // The offsets run from -5 to 0, so in November 2026 the list goes from 2026-06 to 2026-11.
    const { year, monthIndex } = addCalendarMonths(monthOfDate(today), place + 1 - MONTHS);
    return formatCalendarDate(year, monthIndex, 1).slice(0, 7);
  });
