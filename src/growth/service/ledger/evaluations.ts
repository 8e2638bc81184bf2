/*
 * Writes evaluations into the ledger and takes them back. Recording looks up the rule, checks the
 * time and hands a copy of the rule's values to `bookEntries`, which inserts an entry for each
 * member. Reversing never touches the old entry: it adds one with the opposite deltas, so plain
 * sums come out right.
 */
import { randomUUID } from 'node:crypto';
import { and, eq } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { conflict, fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { versionConflict } from '#service/versioned-update.ts';
import { ENTRY_VERSION, type GrowthEvaluationBatchBody, OLDEST_EVALUATION_DAYS } from '../../contract/growth-ledger.ts';
import type { GrowthDimensionKey } from '../../model/growth-dimensions.ts';
import { growthLedger, growthRules } from '../tables.ts';
import { bookEntries } from './book-entries.ts';

/** Also by a rule that was retired meanwhile: the tap came first. */
export async function recordEvaluations(
  db: Db,
  ctx: AccountContext,
  { growthRuleId, occurredAt, ...batch }: GrowthEvaluationBatchBody,
) {
  // The class is part of the search, so a rule of another class is answered as not found.
  const [rule] = await db
    .select()
    .from(growthRules)
    .where(and(eq(growthRules.id, growthRuleId), eq(growthRules.classId, batch.classId)));
  if (!rule) return notFound('评价规则');
  const { growthValueDelta, beanDelta } = rule;
  // Name and deltas are copied from the rule, so a later change of it leaves this entry alone.
  // They follow `...batch` and win over keys of the same name. An undefined time leaves the column
  // to its default.
  const count = await bookEntries(db, ctx, {
    ...batch,
    ruleId: rule.id,
    ruleName: rule.name,
    dimensionKey: rule.dimensionKey as GrowthDimensionKey,
    growthValueDelta,
    beanDelta,
    occurredAt: occurredAt === undefined ? undefined : pastMoment(occurredAt),
  });
  // Totals for those really booked: a rule of 2 and 1 for 3 members gives 6 and 3, and for nobody
  // 0 and 0.
  return { count, growthValueDelta: growthValueDelta * count, beanDelta: beanDelta * count };
}

/** What is older could have been booked before, under a key that is forgotten by now. */
function pastMoment(text: string): Date {
  const moment = new Date(text);
  // A fraction of days, not calendar days; an age of exactly the limit still passes.
  const ageDays = (Date.now() - moment.getTime()) / 86_400_000;
  if (ageDays < 0) return fail(400, 'INVALID_INPUT', '点评时间晚于现在，请检查设备时间');
  if (ageDays > OLDEST_EVALUATION_DAYS) {
    return fail(400, 'INVALID_INPUT', `这次点评已超过 ${OLDEST_EVALUATION_DAYS} 天，不能再登记`);
  }
  return moment;
}

/** Undoes an entry by a further one, once. */
export async function reverseEvaluation(
  db: Db,
  ctx: AccountContext,
  entryId: string,
  { expectedVersion, reason }: { expectedVersion: number; reason: string },
) {
  const [entry] = await db.select().from(growthLedger).where(eq(growthLedger.id, entryId));
  if (!entry) return notFound('成长记录');
  // Comes before the checks below, so that only someone with the right learns what state the entry
  // is in.
  await demand(db, ctx, 'POINTS_RECORD', entry);
  if (entry.type === 'REVERSAL') conflict('撤销记录不能再撤销');
  if (expectedVersion !== ENTRY_VERSION) versionConflict();
  // Takes out what the new row must not inherit: its own id and both times. The old id lives on as
  // the reference.
  const { id: reversalOfId, createdAt: _, occurredAt: _at, ...same } = entry;
  // Of two reversals sent at once the database lets one in. The other conflicts, returns no row
  // and is refused below, before anything is audited.
  const [reversal] = await db
    .insert(growthLedger)
    .values({
      ...same,
      reversalOfId,
      type: 'REVERSAL',
      batchId: randomUUID(),
      growthValueDelta: -entry.growthValueDelta,
      beanDelta: -entry.beanDelta,
      reason,
      createdBy: ctx.user.id,
    })
    .onConflictDoNothing()
    .returning({ id: growthLedger.id });
  if (!reversal) fail(409, 'ALREADY_REVERSED', '这条成长记录已经撤销');
  await audit(db, ctx, { action: 'GROWTH_REVERSED', target: entryId, reason });
}
