import { dailyWorkRequest, dailyWorkWrite, numberOr, readRows } from '#core/request/daily-work.ts';
import { textOrNull } from '#core/request/text-of.ts';
import { type ContextScope, scopeContextHeaders } from '#core/request/transport.ts';
import type { GrowthRuleDraft } from '../contract/growth-rules.ts';
import type { EvaluationTone } from '../model/evaluation-tags.ts';
import {
  type GrowthDimensionKey,
  growthDimensionFromCategory,
  isGrowthDimensionKey,
} from '../model/growth-dimensions.ts';

/** A named evaluation: it moves growth value and 星粒 at once. */
export interface GrowthRule {
  id: string;
  classGroupId: string;
  code: string;
  name: string;
  growthValueDelta: number;
  beanDelta: number;
  dimensionKey: GrowthDimensionKey | null;
  category: string;
  tone: EvaluationTone;
  /** What repeated uses amount to, in the summary of a class. */
  summaryTerm: string | null;
  icon: string | null;
  /** ACTIVE: can be used. */
  status: string;
  revision: number;
  version: number;
}

export const readTone = (value: unknown): EvaluationTone => (value === 'IMPROVE' ? 'IMPROVE' : 'PRAISE');

export async function listGrowthRules(
  classId: string,
  includeRetired = false,
  signal?: AbortSignal,
  scope?: ContextScope,
): Promise<GrowthRule[]> {
  const query = `classId=${encodeURIComponent(classId)}&includeRetired=${includeRetired}`;
  const rows = await dailyWorkRequest(`growth-rules?${query}`, {
    signal,
    headers: scope && scopeContextHeaders(scope),
  });
  return readRows(rows, (row) => readGrowthRule(row, classId));
}

function readGrowthRule(row: Record<string, unknown>, classId: string): GrowthRule | null {
  const { id, name, dimension_key: dimension } = row;
  if (typeof id !== 'string' || typeof name !== 'string') return null;
  const category = textOrNull(row.category);
  return {
    id,
    classGroupId: textOrNull(row.class_group_id) ?? classId,
    code: textOrNull(row.code) ?? '',
    name,
    growthValueDelta: numberOr(row.growth_value_delta, 0),
    beanDelta: numberOr(row.bean_delta, 0),
    dimensionKey: isGrowthDimensionKey(dimension) ? dimension : growthDimensionFromCategory(category),
    category: category ?? '德',
    tone: readTone(row.tone),
    summaryTerm: textOrNull(row.summary_term),
    icon: textOrNull(row.icon),
    status: textOrNull(row.status) ?? 'ACTIVE',
    revision: numberOr(row.revision, 1),
    version: numberOr(row.version, 1),
  };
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
  if (typeof saved?.id !== 'string') throw new Error('规则已保存，但未返回规则标识');
  return { id: saved.id };
}

export async function deleteGrowthRule(ruleId: string): Promise<void> {
  await dailyWorkWrite('DELETE', `growth-rules/${encodeURIComponent(ruleId)}`);
}
