import { useState } from 'react';
import { messageOf } from '#core/errors.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { GrowthRule } from '#growth/client/growth-rules.ts';
import type { GrowthRuleDraft } from '#growth/contract/growth-rules.ts';
import { GrowthDimensions } from '#growth/model/growth-dimensions.ts';
import { draftOfForm, type EvaluationRuleForm, formOfRule, newRuleForm } from './rule-form.ts';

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
  const [form, setForm] = useState(rule ? formOfRule(rule) : newRuleForm);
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

  const control = (name: keyof EvaluationRuleForm) => ({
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
      <div className="grid grid-cols-2 gap-3">
        <Field label="规则代码" hint={rule ? '代码不能更改。' : undefined} className="col-span-2">
          <TextInput {...control('code')} maxLength={60} placeholder="如 ACTIVE" readOnly={Boolean(rule)} />
        </Field>
        <Field label="规则名称" className="col-span-2">
          <TextInput
            {...control('name')}
            maxLength={60}
            placeholder="例如：积极发言"
            data-initial-focus={rule ? true : undefined}
          />
        </Field>
        <Field label="成长值">
          <TextInput {...control('growthValueDelta')} type="number" step={1} />
        </Field>
        <Field label="星粒">
          <TextInput {...control('beanDelta')} type="number" step={1} />
        </Field>
        <Field label="五育维度" className="col-span-2">
          <Select {...control('dimensionKey')}>
            <option value="">请选择德、智、体、美或劳</option>
            {GrowthDimensions.map(({ key, label, name }) => (
              <option key={key} value={key}>
                {label} · {name}
              </option>
            ))}
          </Select>
        </Field>
        <Field label={rule ? '更新原因' : '创建原因'} className="col-span-2">
          <TextInput {...control('reason')} maxLength={500} placeholder="至少 2 个字" />
        </Field>
      </div>
      {error ? (
        <p role="alert" className="mt-3 text-bad text-small">
          {error}
        </p>
      ) : null}
    </Dialog>
  );
}
