/*
 * Lists who may call each ledger endpoint, with a sample request for each, and creates the records
 * that those requests refer to. The placeholders `:ruleId` and `:entryId` correspond to the ids
 * that `makeLedgerIds` returns, so the names have to stay the same in both.
 */
import type { AccessCases, MadeClass } from '#service/access-cases.ts';
import type { Db } from '#service/database/db.ts';
import { insertRow } from '#service/database/insert-row.ts';
import { growthLedger, growthRules } from '../tables.ts';
import { bookEntries } from './book-entries.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const ofStudent = '?classId=:classId&studentId=:studentId';
const reason = '不应生效的操作';

/**
 * The keys consist of method and path and have to match the registered routes, including the
 * double colon before `batch`.
 */
export const ledgerAccess: AccessCases = {
  [`GET ${DAILY_WORK}/growth-rules`]: { for: 'TEACHERS', query: '?classId=:classId' },
  [`POST ${DAILY_WORK}/growth-rules`]: {
    for: 'TEACHERS',
    body: {
      classId: ':classId',
      code: 'OWN',
      name: '保密规则',
      growthValueDelta: 1,
      beanDelta: 1,
      dimensionKey: 'MORAL',
      category: '德',
      reason,
    },
  },
  [`DELETE ${DAILY_WORK}/growth-rules/:ruleId`]: { for: 'TEACHERS' },
  [`POST ${DAILY_WORK}/growth-evaluations::batch`]: {
    for: 'TEACHERS',
    body: { classId: ':classId', growthRuleId: ':ruleId', studentIds: [':studentId'], targetMode: 'INDIVIDUAL' },
  },
  [`POST ${DAILY_WORK}/growth-evaluations/:entryId/reverse`]: { for: 'TEACHERS', body: { expectedVersion: 1, reason } },
  [`GET ${DAILY_WORK}/students/:studentId/growth-transactions`]: { for: 'TEACHERS', query: '?classId=:classId' },
  [`GET ${DAILY_WORK}/growth-evaluation-summary`]: { for: 'TEACHERS', query: ofStudent },
  [`GET ${DAILY_WORK}/classes/:classId/growth-balances`]: { for: 'TEACHERS' },
};

/**
 * Inserts the rule directly but books the entry with `bookEntries`, so that the entry to reverse
 * is made the way real ones are.
 */
export async function makeLedgerIds(db: Db, { classId, studentId, homeroom }: MadeClass) {
  const points = { growthValueDelta: 1, beanDelta: 100, dimensionKey: 'MORAL' as const };
  const rule = { ...points, classId, code: 'CASE', name: '保密规则', category: '德' };
  const ruleId = await insertRow(db, growthRules, rule);
  const booking = { ...points, classId, studentIds: [studentId], ruleName: '保密规则' };
  await bookEntries(db, { user: { id: homeroom.userId } }, booking);
  // Takes the first row without a filter, which gives the right entry only while the ledger holds
  // nothing but this booking for one student.
  const [entry] = await db.select({ id: growthLedger.id }).from(growthLedger);
  return { ruleId, entryId: entry?.id as string };
}
