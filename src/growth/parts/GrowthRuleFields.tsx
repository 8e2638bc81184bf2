/*
 * Renders the inputs for creating or changing a growth rule, without holding their values. The
 * caller's `field` function ties each input to one key of the form, whose starting values and type
 * are defined here. Checking the whole form and sending it are left to the caller.
 */
import type { ChangeEvent } from 'react';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { MOST_POINTS } from '../contract/growth-rules.ts';
import { GrowthDimensions } from '../model/growth-dimensions.ts';

/** A rule as it is typed. */
export const newGrowthRuleForm = {
  code: '',
  name: '',
  growthValueDelta: '1',
  beanDelta: '1',
  dimensionKey: '',
  reason: '',
};
/**
 * All values are strings, the two deltas included, because inputs deliver text; they have to be
 * converted before sending.
 */
export type GrowthRuleForm = typeof newGrowthRuleForm;

/**
 * The absolute value limits deductions as well as awards. An empty field counts as 0 and
 * unreadable text as NaN, so neither shows this message.
 */
const pointsError = (typed: string) => (Math.abs(Number(typed)) > MOST_POINTS ? `一次最多 ${MOST_POINTS}` : undefined);

type AnyField = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** What a rule is made of. The code of one that is changed stays: it is known by it. */
export function GrowthRuleFields({
  field,
  isChange = false,
}: {
  /**
   * Called with a key of the form; the result is spread onto the input, so it must carry the
   * current value and the handler.
   */
  field: (name: keyof GrowthRuleForm) => { value: string; onChange: (event: ChangeEvent<AnyField>) => void };
  isChange?: boolean;
}) {
  // For a change the code is read-only, and the first focus is marked on the name. `|| undefined`
  // leaves that attribute out altogether for a new rule, where `false` would still be written as
  // text. The empty dimension option matches the starting value, so no dimension is chosen
  // unnoticed.
  return (
    <>
      <Field label="规则代码" required hint={isChange ? '代码不能更改。' : undefined}>
        <TextInput placeholder="如 ACTIVE" maxLength={60} readOnly={isChange} {...field('code')} />
      </Field>
      <Field label="规则名称" required>
        <TextInput
          placeholder="例如：积极发言"
          maxLength={60}
          data-initial-focus={isChange || undefined}
          {...field('name')}
        />
      </Field>
      <div className="grid grid-cols-2 gap-3">
        <Field label="成长值" error={pointsError(field('growthValueDelta').value)}>
          <TextInput type="number" step={1} {...field('growthValueDelta')} />
        </Field>
        <Field label="星粒" error={pointsError(field('beanDelta').value)}>
          <TextInput type="number" step={1} {...field('beanDelta')} />
        </Field>
      </div>
      <Field label="五育维度" required>
        <Select {...field('dimensionKey')}>
          <option value="">请选择德、智、体、美或劳</option>
          {GrowthDimensions.map(({ key, label, name }) => (
            <option key={key} value={key}>
              {label} · {name}
            </option>
          ))}
        </Select>
      </Field>
      <Field label={isChange ? '更新原因' : '创建原因'} required>
        <Textarea placeholder="至少 2 个字" maxLength={500} {...field('reason')} />
      </Field>
    </>
  );
}
