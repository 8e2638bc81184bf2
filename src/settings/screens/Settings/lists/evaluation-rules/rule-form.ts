/*
 * Carries a growth rule between its stored shape and the text that a form holds. `formOfRule`
 * fills the form, `draftOfForm` trims and checks what was typed and builds what is sent, and
 * `growthRuleSummary` words a rule's two changes in one line. The checks run in order and the
 * first that fails throws, so one message is raised at a time.
 */
import { formatSignedDelta } from '#core/signed-delta.ts';
import type { GrowthRule, GrowthRuleDraft } from '#growth/contract/growth-rules.ts';
import {
  growthDimensionFromCategory,
  growthDimensionLabel,
  isGrowthDimensionKey,
} from '#growth/model/growth-dimensions.ts';
import type { GrowthRuleForm } from '#growth/parts/GrowthRuleFields.tsx';

/**
 * The reason starts empty, so an edit has to give a new one. A rule without a dimension gets the
 * one its category maps to, if there is one.
 */
export const formOfRule = (rule: GrowthRule): GrowthRuleForm => ({
  code: rule.code,
  name: rule.name,
  growthValueDelta: String(rule.growthValueDelta),
  beanDelta: String(rule.beanDelta),
  dimensionKey: rule.dimensionKey ?? growthDimensionFromCategory(rule.category) ?? '',
  reason: '',
});

/** What is sent; `rule` is the one that is edited. Throws what the teacher has to mend. */
export function draftOfForm(classId: string, form: GrowthRuleForm, rule?: GrowthRule): GrowthRuleDraft {
  const [code, name, reason] = [form.code.trim(), form.name.trim(), form.reason.trim()];
  if (!code || !name || reason.length < 2) throw new Error('请填写规则代码、规则名称和创建原因。');
  // A blank field becomes 0: blank and "3" pass as 0 and 3, two blanks are refused as both zero,
  // and "1.5" or "abc" fail the integer check.
  const [growthValueDelta, beanDelta] = [Number(form.growthValueDelta), Number(form.beanDelta)];
  if (
    !Number.isInteger(growthValueDelta) ||
    !Number.isInteger(beanDelta) ||
    (growthValueDelta === 0 && beanDelta === 0)
  ) {
    throw new Error('成长值和星粒至少有一项不能为 0，且必须是整数。');
  }
  const { dimensionKey } = form;
  if (!isGrowthDimensionKey(dimensionKey)) throw new Error('请选择对应的五育维度。');
  // The version and the look of the rule are sent only for an edit; a new rule lacks these keys
  // altogether.
  return {
    classId,
    code,
    name,
    growthValueDelta,
    beanDelta,
    ...(rule && { expectedVersion: rule.version, tone: rule.tone, summaryTerm: rule.summaryTerm, icon: rule.icon }),
    dimensionKey,
    category: growthDimensionLabel(dimensionKey),
    reason,
  };
}

/** 成长值 +2 · 星粒 +1. */
export const growthRuleSummary = ({ growthValueDelta, beanDelta }: GrowthRule): string =>
  `成长值 ${formatSignedDelta(growthValueDelta)}${beanDelta === 0 ? '' : ` · 星粒 ${formatSignedDelta(beanDelta)}`}`;
