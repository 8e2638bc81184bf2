/*
 * Keeps the scoring rules of a class: lists them, makes them, changes them and retires them. While
 * it is active, a rule is addressed by class and code, so making and changing share one lookup
 * that ignores case. Nothing is deleted here; retiring only turns the status. Each write that took
 * effect is followed by an audit entry that names the rule's id.
 */
import { and, asc, eq, sql } from 'drizzle-orm';
import { audit } from '#service/audit.ts';
import type { Db } from '#service/database/db.ts';
import { fail, notFound } from '#service/fail.ts';
import type { AccountContext } from '#service/request-context.ts';
import { demand } from '#service/rights.ts';
import { updateVersioned } from '#service/versioned-update.ts';
import type { GrowthRuleBody } from '../../contract/growth-rules.ts';
import { growthRules } from '../tables.ts';

type RuleToSave = Omit<GrowthRuleBody, 'expectedVersion'>;

/** The first made first. */
export function listRules(db: Db, classId: string, includeRetired: boolean) {
  // With includeRetired the second condition is undefined, which and() drops, so only the class
  // filters. The id settles the order of rules with the same createdAt.
  return db
    .select({
      id: growthRules.id,
      classGroupId: growthRules.classId,
      code: growthRules.code,
      name: growthRules.name,
      growthValueDelta: growthRules.growthValueDelta,
      beanDelta: growthRules.beanDelta,
      dimensionKey: growthRules.dimensionKey,
      category: growthRules.category,
      tone: growthRules.tone,
      summaryTerm: growthRules.summaryTerm,
      icon: growthRules.icon,
      status: growthRules.status,
      revision: growthRules.revision,
      version: growthRules.version,
    })
    .from(growthRules)
    .where(and(eq(growthRules.classId, classId), includeRetired ? undefined : eq(growthRules.status, 'ACTIVE')))
    .orderBy(asc(growthRules.createdAt), asc(growthRules.id));
}

/**
 * Both codes are lowered, so "Eval-1" finds "EVAL-1". A retired rule does not count, and undefined
 * means that none is active.
 */
async function findActiveRule(db: Db, { classId, code }: { classId: string; code: string }) {
  const [rule] = await db
    .select()
    .from(growthRules)
    .where(
      and(
        eq(growthRules.classId, classId),
        eq(growthRules.status, 'ACTIVE'),
        sql`lower(${growthRules.code}) = lower(${code})`,
      ),
    );
  return rule;
}

/** Makes a rule. `isTemplate`: the class needs one of this code; the one that it has stays as it is. */
export async function createRule(db: Db, ctx: AccountContext, { reason, ...rule }: RuleToSave, isTemplate: boolean) {
  // A tone that was sent wins. Otherwise the growth value decides, and the beans only when it is
  // 0: growth 0 with beans -2 gives IMPROVE, growth 3 with beans -1 gives PRAISE.
  const tone = rule.tone ?? ((rule.growthValueDelta || rule.beanDelta) < 0 ? 'IMPROVE' : 'PRAISE');
  // A conflict raises no error, which would abort a running transaction; it shows as an empty
  // result, and the code below can still query.
  const [made] = await db
    .insert(growthRules)
    .values({ ...rule, tone })
    .onConflictDoNothing()
    .returning({ id: growthRules.id });
  if (made) {
    await audit(db, ctx, { action: 'GROWTH_RULE_CREATED', target: made.id, reason });
    return made;
  }
  const present = await findActiveRule(db, rule);
  if (isTemplate && present) return { id: present.id };
  return fail(400, 'INVALID_INPUT', `规则代码「${rule.code}」已用于「${present?.name}」，请换一个代码`);
}

/** Changes the rule of that code; what is not sent stays. */
export async function changeRule(
  db: Db,
  ctx: AccountContext,
  { reason, classId, code, ...change }: RuleToSave,
  expectedVersion: number,
) {
  const rule = await findActiveRule(db, { classId, code });
  if (!rule) return fail(400, 'INVALID_INPUT', `评价规则「${code}」不存在，可能已被删除；规则代码不能修改`);
  // Class and code were taken out of the change, so neither can be altered. The revision is
  // counted up in the database, not from the row read above.
  await updateVersioned(db, growthRules, rule.id, expectedVersion, {
    ...change,
    revision: sql`${growthRules.revision} + 1`,
  });
  await audit(db, ctx, { action: 'GROWTH_RULE_CHANGED', target: rule.id, reason });
  return { id: rule.id };
}

/** What was booked by it stays. */
export async function retireRule(db: Db, ctx: AccountContext, ruleId: string) {
  // Read first, because the right is demanded for the class that the row names.
  const [rule] = await db.select().from(growthRules).where(eq(growthRules.id, ruleId));
  if (!rule) return notFound('评价规则');
  await demand(db, ctx, 'POINTS_RECORD', rule);
  // Only an active rule matches, so a second call changes nothing and writes no second audit
  // entry.
  const [retired] = await db
    .update(growthRules)
    .set({ status: 'RETIRED', version: sql`${growthRules.version} + 1` })
    .where(and(eq(growthRules.id, ruleId), eq(growthRules.status, 'ACTIVE')))
    .returning({ id: growthRules.id });
  if (retired) await audit(db, ctx, { action: 'GROWTH_RULE_RETIRED', target: ruleId });
}
