import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { GrowthRule, GrowthRuleDraft } from '#growth/contract/growth-rules.ts';
import { GrowthRuleFields, type GrowthRuleForm, newGrowthRuleForm } from '#growth/parts/GrowthRuleFields.tsx';
import { draftOfForm, formOfRule } from './rule-form.ts';

/** Makes a rule, or changes `rule`. */
export function EvaluationRuleDialog({
  classId,
  rule,
  busy,
  onSave,
  onClose,
}: {
  classId: string;
  rule?: GrowthRule;
  busy: boolean;
  onSave: (draft: GrowthRuleDraft) => Promise<void>;
  onClose: () => void;
}) {
  const [form, setForm] = useState(rule ? formOfRule(rule) : newGrowthRuleForm);
  const [error, setError] = useState('');

  async function submit() {
    setError('');
    try {
      await onSave(draftOfForm(classId, form, rule));
      onClose();
    } catch (failure) {
      setError(messageOf(failure, '保存评价规则失败，请稍后重试。'));
    }
  }

  const field = (name: keyof GrowthRuleForm) => ({
    value: form[name],
    onChange: ({ target }: { target: { value: string } }) => setForm({ ...form, [name]: target.value }),
  });

  return (
    <Dialog
      open
      title={rule ? '编辑评价规则' : '新建评价规则'}
      description={
        rule ? '更新后评价页会使用最新规则，历史评价不会重新计算。' : '一次评价可同时增加或扣减成长值与星粒。'
      }
      busy={busy}
      onClose={onClose}
      onSubmit={submit}
      footer={
        <Button type="submit" loading={busy}>
          {rule ? '保存修改' : '保存规则'}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <GrowthRuleFields field={field} isChange={Boolean(rule)} />
      </div>
      {error ? (
        <p role="alert" className="mt-3 text-bad text-small">
          {error}
        </p>
      ) : null}
    </Dialog>
  );
}
