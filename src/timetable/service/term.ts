import { and, eq } from 'drizzle-orm';
import { termOf } from '#core/service/catalogue.ts';
import { terms } from '#core/service/tables.ts';
import { addCalendarDays, calendarDaysBetween } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { type DocumentContext, getDocument, putDocument } from '#service/documents.ts';
import { fail } from '#service/fail.ts';
import { LONGEST_TERM_DAYS, type SchoolCalendarConfig, type SchoolCalendarConfigChange } from '../contract.ts';
import { termWeekCount } from '../model/weeks.ts';

type StoredTerm = Omit<SchoolCalendarConfig, 'totalWeeks'>;

const placeOf = (accountId: string) => ({ kind: 'SCHOOL_TERM', scopeId: accountId });

/** The current term of a school, or of a teacher's own account; null before it is set. */
export async function readTerm(db: Db, accountId: string) {
  const { version, body } = await getDocument<StoredTerm>(db, { account: { id: accountId } }, placeOf(accountId));
  const term: SchoolCalendarConfig | null = body && {
    ...body,
    totalWeeks: termWeekCount(body.semesterStartsOn, body.semesterEndsOn),
  };
  return { version, term };
}

export const getTerm = async (db: Db, accountId: string) => (await readTerm(db, accountId)).term;

/** How long a term is taken to be from its first day. */
const USUAL_TERM_DAYS = 140;
/** A term may begin in the last days of the holidays before it, and end in the first ones after it. */
const SETTLED_DAYS = 14;

const settledTermOf = async (db: Db, accountId: string, startsOn: string) =>
  (await termOf(db, accountId, addCalendarDays(startsOn, SETTLED_DAYS)))?.term;

/** Where it ended, unless the first day has moved to another term. */
async function endOf(db: Db, accountId: string, startsOn: string): Promise<string> {
  const former = (await getTerm(db, accountId))?.semesterEndsOn;
  const half = await settledTermOf(db, accountId, startsOn);
  const isSettled = former && former > addCalendarDays(startsOn, SETTLED_DAYS);
  const isStillItsEnd = isSettled && half && former <= addCalendarDays(half.endsOn, SETTLED_DAYS);
  return isStillItsEnd ? former : addCalendarDays(startsOn, USUAL_TERM_DAYS);
}

export async function saveTerm(
  db: Db,
  ctx: DocumentContext,
  change: SchoolCalendarConfigChange,
  expectedVersion?: number,
) {
  const { academicTermId, semesterStartsOn } = change;
  const semesterEndsOn = change.semesterEndsOn ?? (await endOf(db, ctx.account.id, semesterStartsOn));
  const days = calendarDaysBetween(semesterStartsOn, semesterEndsOn);
  if (days <= 0) fail(400, 'INVALID_INPUT', '学期结束日必须晚于开学日');
  if (days > LONGEST_TERM_DAYS) fail(400, 'INVALID_INPUT', `学期不能超过 ${LONGEST_TERM_DAYS} 天`);

  const accountId = ctx.account.id;
  const term: StoredTerm = {
    academicTermId: await academicTermOf(db, accountId, semesterStartsOn, academicTermId),
    semesterStartsOn,
    semesterEndsOn,
  };
  await putDocument(db, ctx, placeOf(accountId), term, expectedVersion);
  return readTerm(db, accountId);
}

async function academicTermOf(db: Db, accountId: string, startsOn: string, chosenId?: string | null) {
  if (!chosenId) return (await settledTermOf(db, accountId, startsOn))?.id ?? null;
  const isOwn = and(eq(terms.id, chosenId), eq(terms.accountId, accountId));
  const [found] = await db.select({ id: terms.id }).from(terms).where(isOwn);
  return found?.id ?? fail(400, 'INVALID_INPUT', '所选学期不存在，请重新选择');
}
