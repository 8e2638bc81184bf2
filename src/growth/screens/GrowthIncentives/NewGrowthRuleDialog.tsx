import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { saveGrowthRule } from '../../client/growth-rules.ts';
import { GrowthDimensions, growthDimensionLabel, isGrowthDimensionKey } from '../../model/growth-dimensions.ts';
import { ActionError } from './PageMessages.tsx';
import type { GrowthPage } from './use-growth-page.ts';
import { useTextForm } from './use-text-form.ts';

const defaultGrowthRuleForm = {
  code: '',
  name: '',
  growthValueDelta: '1',
  beanDelta: '1',
  dimensionKey: '',
  reason: '',
};

/** A further way to evaluate. */
export function NewGrowthRuleDialog({ page, open, onClose }: { page: GrowthPage; open: boolean; onClose: () => void }) {
  const { form, field, reset } = useTextForm(defaultGrowthRuleForm);

  async function saveGrowthRuleFromForm() {
    const [code, name, reason] = [form.code.trim(), form.name.trim(), form.reason.trim()];
    const [growthValueDelta, beanDelta] = [Number(form.growthValueDelta), Number(form.beanDelta)];
    const { dimensionKey } = form;
    if (!code || !name || reason.length < 2) return page.complain('请完整填写规则名称、代码与变更原因。');
    if (!Number.isInteger(growthValueDelta) || !Number.isInteger(beanDelta) || (!growthValueDelta && !beanDelta))
      return page.complain('成长值与星粒必须为整数，且不能同时为零。');
    if (!isGrowthDimensionKey(dimensionKey)) return page.complain('请选择对应的五育维度。');
    const category = growthDimensionLabel(dimensionKey);
    const rule = { classId: page.classId, code, name, growthValueDelta, beanDelta, dimensionKey, category, reason };
    if (!(await page.runLockedWrite(() => saveGrowthRule(rule), { failure: '规则保存失败，请稍后重试' }))) return;
    reset();
    onClose();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={page.isBusy}
      onSubmit={saveGrowthRuleFromForm}
      title="新建评价规则"
      description="一次评价可同时增加或扣减成长值与星粒。"
      footer={
        <Button type="submit" loading={page.isBusy} disabled={Boolean(page.problem)}>
          保存规则
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="规则代码" required>
          <TextInput placeholder="如 ACTIVE" maxLength={60} {...field('code')} />
        </Field>
        <Field label="规则名称" required>
          <TextInput placeholder="例如：积极发言" maxLength={60} {...field('name')} />
        </Field>
        <div className="grid grid-cols-2 gap-3">
          <Field label="成长值">
            <TextInput type="number" step={1} {...field('growthValueDelta')} />
          </Field>
          <Field label="星粒">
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
        <Field label="创建原因" required>
          <Textarea placeholder="至少 2 个字" maxLength={500} {...field('reason')} />
        </Field>
        <ActionError page={page} />
      </div>
    </Dialog>
  );
}
