/*
 * Edits the fields of an evaluation rule in a dialog, for a new rule as well as an existing one.
 * The presence of `rule` decides the starting values and the wording. Input is kept as a form of
 * texts, draftOfForm turns it into a draft on submit, and onSave sends that draft; the dialog
 * closes when this has succeeded.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import type { GrowthRule, GrowthRuleDraft } from '#growth/contract/growth-rules.ts';
import { describeGrowthError } from '#growth/model/growth-errors.ts';
import { GrowthRuleFields, type GrowthRuleForm, newGrowthRuleForm } from '#growth/parts/GrowthRuleFields.tsx';
import { draftOfForm, formOfRule } from './rule-form.ts';

/** Makes a rule, or changes `rule`. */
export function EvaluationRuleDialog({
  classId,
  rule,
  onSave,
  onClose,
}: {
  classId: string;
  rule?: GrowthRule;
  onSave: (draft: GrowthRuleDraft) => Promise<void>;
  onClose: () => void;
}) {
  // Read on mounting alone: a different `rule` given to a dialog that is already open would not
  // refill the form.
  const [form, setForm] = useState(rule ? formOfRule(rule) : newGrowthRuleForm);
  const { isSaving, message, save } = useSaving({ wordsFor: describeGrowthError });

  async function submit() {
    // draftOfForm throws on incomplete input. Inside an async function that becomes a rejection,
    // so `save` treats it like a failed request and the reason shows up in the dialog.
    const steps = async () => onSave(draftOfForm(classId, form, rule));
    if (await save(steps, '保存评价规则失败，请稍后重试。')) onClose();
  }

  const field = (name: keyof GrowthRuleForm) => ({
    value: form[name],
    // Stores the raw text, so half-typed numbers such as '-' can stand in the field until submit.
    onChange: ({ target }: { target: { value: string } }) => setForm({ ...form, [name]: target.value }),
  });

  return (
    <Dialog
      open
      title={rule ? '编辑评价规则' : '新建评价规则'}
      description={
        rule ? '更新后评价页会使用最新规则，历史评价不会重新计算。' : '一次评价可同时增加或扣减成长值与星粒。'
      }
      busy={isSaving}
      onClose={onClose}
      onSubmit={submit}
      footer={
        <Button type="submit" loading={isSaving}>
          {rule ? '保存修改' : '保存规则'}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <GrowthRuleFields field={field} isChange={Boolean(rule)} />
      </div>
      {message ? (
        <p role="alert" className="mt-3 text-bad text-small">
          {message}
        </p>
      ) : null}
    </Dialog>
  );
}
