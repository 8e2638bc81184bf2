import * as z from 'zod/mini';
import { numberOr, textOr, textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOf, rowOf } from '#core/request/answer-rows.ts';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { growthDimensionFromCategory, growthDimensionKeys } from '../model/growth-dimensions.ts';

/** That one evaluation gives or takes. */
export const MOST_POINTS = 1000;

const delta = z.int().check(z.minimum(-MOST_POINTS), z.maximum(MOST_POINTS));

/** Why something is done, for the audit. */
export const reason = trimmedText(500, 2);
export const expectedVersion = z.int().check(z.minimum(1));

const tone = z.enum(['PRAISE', 'IMPROVE']);
export const toneOrPraise = z.catch(tone, 'PRAISE');

const ruleRow = rowOf({
  id: z.string(),
  classGroupId: textOrNull,
  code: textOrEmpty,
  name: z.string(),
  growthValueDelta: numberOr(0),
  beanDelta: numberOr(0),
  dimensionKey: z.catch(z.nullable(z.enum(growthDimensionKeys)), null),
  category: textOrNull,
  tone: toneOrPraise,
  /** What repeated uses amount to, in the summary of a class. */
  summaryTerm: textOrNull,
  icon: textOrNull,
  /** ACTIVE: can be used. */
  status: textOr('ACTIVE'),
  revision: numberOr(1),
  version: numberOr(1),
});

/** Named evaluations of a class: each moves growth value and 星粒 at once. */
export const growthRulesOf = (classId: string) =>
  listOf(
    z.pipe(
      ruleRow,
      z.transform(({ classGroupId, dimensionKey, category, ...rule }) => ({
        ...rule,
        classGroupId: classGroupId ?? classId,
        dimensionKey: dimensionKey ?? growthDimensionFromCategory(category),
        category: category ?? '德',
      })),
    ),
  );

export type GrowthRule = z.output<ReturnType<typeof growthRulesOf>>[number];

export const growthRuleDraft = z
  .object({
    classId: z.uuid(),
    /** Unique among the rules in use of a class, in capitals or not. */
    code: trimmedText(60),
    name: trimmedText(60),
    growthValueDelta: delta,
    beanDelta: delta,
    dimensionKey: z.enum(growthDimensionKeys),
    category: trimmedText(20),
    tone: z.optional(tone),
    summaryTerm: z.optional(z.nullable(z.string().check(z.maxLength(40)))),
    icon: z.optional(z.nullable(z.string().check(z.maxLength(60)))),
    reason,
    /** Of the rule that is changed. */
    expectedVersion: z.optional(expectedVersion),
  })
  .check(z.refine((rule) => rule.growthValueDelta !== 0 || rule.beanDelta !== 0, '成长值和星粒不能都为 0'));

export type GrowthRuleDraft = z.input<typeof growthRuleDraft>;
export type GrowthRuleBody = z.output<typeof growthRuleDraft>;

const TEMPLATE_KEY = 'eval-rule-';

/** With this key a class asks for the rule of a built-in tag: it gets the one that it has, as that is now, or a new one. */
export const templateRuleKey = (classId: string, code: string) => `${TEMPLATE_KEY}${classId}-${code}`;
export const isTemplateRuleKey = (key: unknown) => String(key).startsWith(TEMPLATE_KEY);
