/*
 * Supplies the growth part of the roster overview, reading the balances of the class once and then
 * answering for each student from memory.
 */
import type { RosterSection } from '#roster/service/roster-overview.ts';
import type { Db } from '#service/database/db.ts';
import type { AccountContext } from '#service/request-context.ts';
import { readBalances } from './balances.ts';

/** The 星粒 that each student has, and when the last evaluation was. */
export async function growthSection(db: Db, { account }: AccountContext, classId: string): Promise<RosterSection> {
  const balances = new Map((await readBalances(db, account.timeZone, classId)).map((row) => [row.studentId, row]));
  return {
    source: 'GROWTH',
    // A student without a balance adds nothing to the row; one without entries is ready with 0 but
    // has no time.
    ofStudent: (studentId) => {
      const balance = balances.get(studentId);
      return {
        row: balance ? { growthState: 'READY', beanBalance: balance.beanBalance } : {},
        updatedAt: balance?.lastOccurredAt ? new Date(balance.lastOccurredAt) : undefined,
      };
    },
  };
}
