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
export async function getTerm(db: Db, accountId: string): Promise<SchoolCalendarConfig | null> {
  const { body } = await getDocument<StoredTerm>(db, { account: { id: accountId } }, placeOf(accountId));
  return body && { ...body, totalWeeks: termWeekCount(body.semesterStartsOn, body.semesterEndsOn) };
}

export async function saveTerm(db: Db, ctx: DocumentContext, change: SchoolCalendarConfigChange) {
  const { academicTermId, semesterStartsOn, semesterEndsOn } = change;
  const days = calendarDaysBetween(semesterStartsOn, semesterEndsOn);
  if (days <= 0) fail(400, 'INVALID_INPUT', '学期结束日必须晚于开学日');
  if (days > LONGEST_TERM_DAYS) fail(400, 'INVALID_INPUT', `学期不能超过 ${LONGEST_TERM_DAYS} 天`);

  const accountId = ctx.account.id;
  const term: StoredTerm = {
    academicTermId: await academicTermOf(db, accountId, semesterStartsOn, academicTermId),
    semesterStartsOn,
    semesterEndsOn,
  };
  await putDocument(db, ctx, placeOf(accountId), term);
  return getTerm(db, accountId);
}

/** A term may begin in the last days of the holidays before it: a fortnight later it is surely on. */
const SETTLED_DAYS = 14;

async function academicTermOf(db: Db, accountId: string, startsOn: string, chosenId?: string | null) {
  if (!chosenId) return (await termOf(db, accountId, addCalendarDays(startsOn, SETTLED_DAYS)))?.term.id ?? null;
  const isOwn = and(eq(terms.id, chosenId), eq(terms.accountId, accountId));
  const [found] = await db.select({ id: terms.id }).from(terms).where(isOwn);
  return found?.id ?? fail(400, 'INVALID_INPUT', '所选学期不存在，请重新选择');
}
