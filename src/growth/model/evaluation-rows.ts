import { type EvaluationTag, evaluationTemplateCatalogue, summaryTermMinUses } from './evaluation-tags.ts';
import { type GrowthDimensionKey, growthDimensionFromCategory } from './growth-dimensions.ts';

/** A built-in tag as the class uses it, and how often it was used lately. */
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
}

interface RuleUse {
  ruleId: string;
  studentCount: number;
  classCount: number;
}

/** One row for each built-in tag: where the class has a rule of that code, the rule's values hold. */
export function mergeEvaluationRuleTemplates(
  rules: readonly ClassRule[],
  summary: readonly RuleUse[] = [],
): EvaluationRow[] {
  const ruleOf = new Map(rules.map((rule) => [rule.code.trim().toLowerCase(), rule]));
  const useOf = new Map(summary.map((use) => [use.ruleId, use]));
  return evaluationTemplateCatalogue.map((template) => {
    const rule = ruleOf.get(template.code.toLowerCase());
    const use = rule && useOf.get(rule.id);
    const category = rule?.category ?? template.category;
    return {
      ...template,
      ...(rule && {
        name: rule.name,
        tone: rule.tone,
        growthValueDelta: rule.growthValueDelta,
        beanDelta: rule.beanDelta,
        summaryTerm: rule.summaryTerm ?? template.summaryTerm,
        icon: rule.icon ?? template.icon,
      }),
      category,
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
