/*
 * Lists, saves and deletes the growth rules of a class. Reading and saving can be tied to a
 * `ContextScope`: the list turns it into headers itself, while a save leaves that to
 * `dailyWorkWrite`.
 */
import { dailyWorkWrite, readDailyWork } from '#core/request/daily-work.ts';
import { type ContextScope, scopeContextHeaders } from '#core/request/transport.ts';
import { type GrowthRule, type GrowthRuleDraft, growthRulesOf } from '../contract/growth-rules.ts';

export async function listGrowthRules(
  classId: string,
  includeRetired = false,
  signal?: AbortSignal,
  scope?: ContextScope,
): Promise<GrowthRule[]> {
  const path = `growth-rules?classId=${encodeURIComponent(classId)}&includeRetired=${includeRetired}`;
  // The schema is made for this class, as `growthRulesOf` takes its id. Without a scope, `headers`
  // is undefined and nothing is added.
  return readDailyWork(growthRulesOf(classId), path, { signal, headers: scope && scopeContextHeaders(scope) });
}

/** Makes a rule, or changes the one of that code when `expectedVersion` is given. */
export async function saveGrowthRule(
  draft: GrowthRuleDraft,
  idempotencyKey?: string,
  scope?: ContextScope,
  signal?: AbortSignal,
): Promise<{ id: string }> {
  const answer = await dailyWorkWrite('POST', 'growth-rules', draft, idempotencyKey, scope, signal);
  const saved = answer as { id?: unknown } | null;
  // The write has succeeded when this throws, as the message says; null, or an id that is no text,
  // ends here. Repeating it calls for the same key.
  if (typeof saved?.id !== 'string') throw new Error('规则已保存，但未返回规则标识');
  return { id: saved.id };
}

export async function deleteGrowthRule(ruleId: string): Promise<void> {
  await dailyWorkWrite('DELETE', `growth-rules/${encodeURIComponent(ruleId)}`);
}
