/*
 * Reads the ledger for display: one student's entries, one student's whole account, and the use of
 * rules in a class. The account combines the entries with sums by month and dimension and with the
 * beans spent, and derives its balances from those sums. Reversals appear among the entries and
 * cancel out in the sums. The count of rule uses has no such cancelling, so it must leave out both
 * the reversal and the entry it undid.
 */
import { and, desc, eq, exists, gte, ne, sql } from 'drizzle-orm';
import { alias } from 'drizzle-orm/pg-core';
import { users } from '#core/service/tables.ts';
import { shanghaiTimeOf } from '#core/time/school-dates.ts';
import type { Db } from '#service/database/db.ts';
import { growthLedger, growthRules } from '../tables.ts';
import { type GrowthAccount, readSpentBeans } from './balances.ts';

/** A student's latest entries, newest first. */
export async function readEntries(db: Db, { classId, studentId }: GrowthAccount, most: number) {
  // A second name for the same table, without which the subquery could not compare its rows with
  // the outer entry.
  const reversal = alias(growthLedger, 'reversal');
  // The left join keeps entries whose author has no user row. The id comes last in the order to
  // settle ties: entries of one moment would otherwise be cut by the limit at random.
  const rows = await db
    .select({
      id: growthLedger.id,
      batchId: growthLedger.batchId,
      ruleId: growthLedger.ruleId,
      ruleName: growthLedger.ruleName,
      dimensionKey: growthLedger.dimensionKey,
      type: growthLedger.type,
      targetMode: growthLedger.targetMode,
      growthValueDelta: growthLedger.growthValueDelta,
      beanDelta: growthLedger.beanDelta,
      reason: growthLedger.reason,
      occurredAt: growthLedger.occurredAt,
      reversalOfId: growthLedger.reversalOfId,
      isReversed: exists(db.select().from(reversal).where(eq(reversal.reversalOfId, growthLedger.id))).mapWith(Boolean),
      evaluatorName: users.displayName,
    })
    .from(growthLedger)
    .leftJoin(users, eq(users.id, growthLedger.createdBy))
    .where(and(eq(growthLedger.classId, classId), eq(growthLedger.studentId, studentId)))
    .orderBy(desc(growthLedger.occurredAt), desc(growthLedger.createdAt), growthLedger.id)
    .limit(most);
  return rows.map((row) => ({ ...row, occurredAt: shanghaiTimeOf(row.occurredAt) }));
}

/** The whole account of one student: what there is, the latest entries, and the sums of each month and dimension. */
export async function readAccount(db: Db, timeZone: string, account: GrowthAccount, mostEntries: number) {
  // The month on the school's clock: 2024-04-30 17:00 UTC counts as 2024-05 in Asia/Shanghai.
  const month = sql<string>`to_char(${growthLedger.occurredAt} at time zone ${timeZone}, 'YYYY-MM')`;
  // Groups by the alias. Written out again, the expression would carry its time zone as another
  // parameter, and Postgres would not take the two for the same.
  const readSums = db
    .select({
      month: month.as('month'),
      dimensionKey: growthLedger.dimensionKey,
      growthValueDelta: sql<number>`sum(${growthLedger.growthValueDelta})::integer`,
      beanDelta: sql<number>`sum(${growthLedger.beanDelta})::integer`,
      entryCount: sql<number>`count(*)::integer`,
    })
    .from(growthLedger)
    .where(and(eq(growthLedger.classId, account.classId), eq(growthLedger.studentId, account.studentId)))
    .groupBy(sql`month`, growthLedger.dimensionKey)
    .orderBy(sql`month`);
  const [sums, spentBeans, entries] = await Promise.all([
    readSums,
    readSpentBeans(db, account),
    readEntries(db, account, mostEntries),
  ]);
  // Adds up all months and dimensions, so the balance does not depend on `mostEntries`: sums of 5
  // and -2 give 3, and no sums give 0.
  const totalOf = (delta: 'growthValueDelta' | 'beanDelta') => sums.reduce((total, sum) => total + sum[delta], 0);
  return {
    growthValueBalance: totalOf('growthValueDelta'),
    beanBalance: totalOf('beanDelta') - spentBeans,
    entries,
    sums,
  };
}

/** How often each rule was used lately, for one student and for the class. What was reversed counts as not used. */
export async function summariseRules(db: Db, { classId, studentId }: GrowthAccount, sinceDays: number) {
  // The null check is essential: with a single null in the list, `not in` is never true and no use
  // would be counted.
  const isReversed = sql`${growthLedger.id} in (
    select reversal_of_id from growth_ledger where class_id = ${classId} and reversal_of_id is not null)`;
  // One pass counts both: every row for the class, and the filtered ones for the student. The time
  // runs back from this moment, not from midnight.
  const uses = db
    .select({
      ruleId: growthLedger.ruleId,
      student: sql<number>`count(*) filter (where ${growthLedger.studentId} = ${studentId})::integer`.as('student'),
      class: sql<number>`count(*)::integer`.as('class'),
    })
    .from(growthLedger)
    .where(
      and(
        eq(growthLedger.classId, classId),
        gte(growthLedger.occurredAt, sql`now() - make_interval(days => ${sinceDays})`),
        ne(growthLedger.type, 'REVERSAL'),
        sql`not ${isReversed}`,
      ),
    )
    .groupBy(growthLedger.ruleId)
    .as('uses');
  // Name, icon and deltas are those of the rule today, not those booked. The inner join drops
  // entries without a rule, while a retired rule stays. A rule used only for others has a
  // `studentCount` of 0.
  return db
    .select({
      ruleId: growthRules.id,
      ruleName: growthRules.name,
      category: growthRules.category,
      tone: growthRules.tone,
      summaryTerm: growthRules.summaryTerm,
      icon: growthRules.icon,
      growthValueDelta: growthRules.growthValueDelta,
      beanDelta: growthRules.beanDelta,
      studentCount: uses.student,
      classCount: uses.class,
    })
    .from(uses)
    .innerJoin(growthRules, eq(growthRules.id, uses.ruleId))
    .orderBy(growthRules.createdAt, growthRules.id);
}
