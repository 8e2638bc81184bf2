import { type EvaluationTag, evaluationTemplateCatalogue, summaryTermMinUses } from './evaluation-tags.ts';
import { type GrowthDimensionKey, growthDimensionFromCategory } from './growth-dimensions.ts';

/** A built-in tag as the class uses it, or a rule of its own, and how often it was used lately. */
export interface EvaluationRow extends Omit<EvaluationTag, 'category'> {
  /** null: the class has no rule for the tag yet; the first use makes it. */
  ruleId: string | null;
  /** One of 德 智 体 美 劳, or what the class has made of it. */
  category: string;
  dimensionKey: GrowthDimensionKey | null;
  studentCount: number;
  classCount: number;
}

interface ClassRule extends Pick<EvaluationRow, 'name' | 'category' | 'tone' | 'growthValueDelta' | 'beanDelta'> {
  id: string;
  code: string;
  dimensionKey: GrowthDimensionKey | null;
  summaryTerm: string | null;
  icon: string | null;
  /** ACTIVE, or else deleted. */
  status: string;
}

interface RuleUse {
  ruleId: string;
  studentCount: number;
  classCount: number;
}

const keyOf = ({ code }: { code: string }) => code.trim().toLowerCase();

/**
 * One row for each built-in tag, and behind them one for each rule that the class has added. Where the class has a rule of
 * a tag's code, the rule's values hold; where it has deleted that rule, the tag is gone. `rules` hold the deleted ones, too.
 */
export function mergeEvaluationRuleTemplates(
  rules: readonly ClassRule[],
  summary: readonly RuleUse[] = [],
): EvaluationRow[] {
  const active = new Map(rules.filter(({ status }) => status === 'ACTIVE').map((rule) => [keyOf(rule), rule]));
  const deleted = new Set(rules.map(keyOf).filter((key) => !active.has(key)));
  const useOf = new Map(summary.map((use) => [use.ruleId, use]));

  const tags = evaluationTemplateCatalogue.filter((tag) => !deleted.has(keyOf(tag)));
  const builtIn = new Set(evaluationTemplateCatalogue.map(keyOf));
  const own = [...active.values()].filter((rule) => !builtIn.has(keyOf(rule)));
  const usual = [...tags, ...own.map((rule) => ({ ...rule, summaryTerm: rule.name, icon: 'Tag' }))];
  return usual.map(({ code, ...template }) => {
    const rule = active.get(keyOf({ code }));
    const use = rule && useOf.get(rule.id);
    const { name, category, tone, growthValueDelta, beanDelta } = rule ?? template;
    return {
      ...{ code, name, category, tone, growthValueDelta, beanDelta },
      summaryTerm: rule?.summaryTerm ?? template.summaryTerm,
      icon: rule?.icon ?? template.icon,
      ruleId: rule?.id ?? null,
      dimensionKey: rule?.dimensionKey ?? growthDimensionFromCategory(category),
      studentCount: use?.studentCount ?? 0,
      classCount: use?.classCount ?? 0,
    };
  });
}

/** The rows with the evaluations that still wait to be sent, as if they were booked. */
export function countWaiting(
  rows: readonly EvaluationRow[],
  waiting: readonly { ruleId: string | null; code: string }[],
): EvaluationRow[] {
  return rows.map((row) => {
    const isOfRow = (item: (typeof waiting)[number]) =>
      item.code === row.code || (item.ruleId !== null && item.ruleId === row.ruleId);
    return { ...row, studentCount: row.studentCount + waiting.filter(isOfRow).length };
  });
}

/** What the evaluations of a student amount to: the terms of repeated praise, and what was criticised repeatedly. */
export function summariseStudent(rows: readonly EvaluationRow[]) {
  const repeated = rows.filter((row) => row.studentCount >= summaryTermMinUses);
  const terms = repeated.filter(({ tone }) => tone === 'PRAISE').map(({ summaryTerm }) => summaryTerm);
  return {
    praised: [...new Set(terms.filter(Boolean))],
    toImprove: repeated.filter(({ tone }) => tone === 'IMPROVE'),
  };
}
