/*
 * Collects a new evaluation rule in a dialog, checks it on the spot and sends it through the
 * page's write. The typed text lives in the form from useTextForm, while the page supplies the
 * class, the busy state, the complaints and the error line. Fields are checked in order, and the
 * first complaint ends the attempt.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { saveGrowthRule } from '../../client/growth-rules.ts';
import { growthDimensionLabel, isGrowthDimensionKey } from '../../model/growth-dimensions.ts';
import { GrowthRuleFields, newGrowthRuleForm } from '../../parts/GrowthRuleFields.tsx';
import { ActionError } from './PageMessages.tsx';
import type { GrowthPage } from './use-growth-page.ts';
import { useTextForm } from './use-text-form.ts';

/** A further way to evaluate. */
export function NewGrowthRuleDialog({ page, open, onClose }: { page: GrowthPage; open: boolean; onClose: () => void }) {
  const { form, field, reset } = useTextForm(newGrowthRuleForm);

  async function saveGrowthRuleFromForm() {
    const [code, name, reason] = [form.code.trim(), form.name.trim(), form.reason.trim()];
    // Number turns a blank text into 0, so a delta left empty counts as no change, while "1.5" and
    // "abc" (NaN) fail the integer check below.
    const [growthValueDelta, beanDelta] = [Number(form.growthValueDelta), Number(form.beanDelta)];
    const { dimensionKey } = form;
    if (!code || !name || reason.length < 2) return page.complain('请完整填写规则名称、代码与变更原因。');
    // One of the two may be zero but not both: 5 and 0 pass, 0 and 0 do not. Negative integers
    // pass, since a rule may also deduct.
    if (!Number.isInteger(growthValueDelta) || !Number.isInteger(beanDelta) || (!growthValueDelta && !beanDelta))
      return page.complain('成长值与星粒必须为整数，且不能同时为零。');
    if (!isGrowthDimensionKey(dimensionKey)) return page.complain('请选择对应的五育维度。');
    // The label is derived from the checked key, so category and dimensionKey in the rule cannot
    // disagree.
    const category = growthDimensionLabel(dimensionKey);
    const rule = { classId: page.classId, code, name, growthValueDelta, beanDelta, dimensionKey, category, reason };
    // A falsy result stops here, which keeps the dialog open with everything typed still in it for
    // another try.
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
        <GrowthRuleFields field={field} />
        <ActionError page={page} />
      </div>
    </Dialog>
  );
}
