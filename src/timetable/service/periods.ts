import { eq } from 'drizzle-orm';
import { accounts } from '#core/service/tables.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import type { PeriodDefinition, PeriodsChange } from '../contract.ts';
import { comparePeriodsByNumber, defaultPeriods } from '../model/periods.ts';
import { type FormerNumbers, guessFormerNumbers, renumberingOf } from '../model/renumbering.ts';
import { renumberClassTimetables } from './class-timetables.ts';
import { renumberPersonalCourses } from './personal-timetables.ts';

const placeOf = (accountId: string) => ({ kind: 'SCHOOL_PERIODS', scopeId: accountId });

/** Empty before the school has set its own. */
export async function getPeriods(db: Db, accountId: string) {
  const place = placeOf(accountId);
  const { version, body } = await getDocument<PeriodDefinition[]>(db, { account: { id: accountId } }, place);
  return { version, periods: body ?? [] };
}

/** The school's own, or the usual ones. */
export async function periodsInUse(db: Db, accountId: string): Promise<readonly PeriodDefinition[]> {
  return orUsual((await getPeriods(db, accountId)).periods);
}

const orUsual = (periods: readonly PeriodDefinition[]) => (periods.length > 0 ? periods : defaultPeriods);

/** The numbers that the rows of a new list have in the stored one. The list that was edited may be an older one. */
function formerNumbers(stored: readonly PeriodDefinition[], { periods, origin }: PeriodsChange): FormerNumbers {
  if (origin?.numbers.length !== periods.length) return guessFormerNumbers(stored, periods);
  const ofEdited = guessFormerNumbers(stored, orUsual(origin.periods));
  return origin.numbers.map((number) => (number && ofEdited[number - 1]) || null);
}

/** Saves the lesson times. Lessons go with their periods, in every timetable. */
export async function savePeriods(
  db: Db,
  ctx: DocumentContext,
  { periods: sent, origin }: PeriodsChange,
  expectedVersion?: number,
) {
  const periods = [...sent].sort(comparePeriodsByNumber);
  if (periods.some(({ periodNo }, index) => periodNo !== index + 1)) {
    fail(400, 'INVALID_INPUT', '节次应从第 1 节起连续编号');
  }
  const backwards = periods.find(({ startTime, endTime }) => endTime <= startTime);
  if (backwards) fail(400, 'INVALID_INPUT', `「${backwards.label}」的结束时间必须晚于开始时间`);

  // One after the other: each compares its list with the one before it.
  const accountId = ctx.account.id;
  await db.select({ id: accounts.id }).from(accounts).where(eq(accounts.id, accountId)).for('no key update');
  const before = await periodsInUse(db, accountId);
  const newNumberOf = renumberingOf(before.length, formerNumbers(before, { periods, origin }));
  // A stale save says so before it speaks of lessons.
  const version = await putDocument(db, ctx, placeOf(accountId), periods, expectedVersion);
  if (newNumberOf) {
    await renumberClassTimetables(db, ctx, newNumberOf, before);
    await renumberPersonalCourses(db, ctx, newNumberOf, before);
  }
  return { version, periods };
}
