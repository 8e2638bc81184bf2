/*
 * Collects a new reward for the shop of a class, checks it and sends it as one createClassReward
 * write. The fields stay text until the form is submitted; then they are trimmed, and price and
 * stock become numbers. Input that fails the check goes to page.complain and nothing is sent. A
 * failed write keeps the text, so it can be sent again.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { useLatest } from '#core/use-latest.ts';
import { type ClassRewardKind, MOST_IN_SHOP } from '../../../contract/class-shop.ts';
import { ActionError } from '../PageMessages.tsx';
import type { GrowthPage } from '../use-growth-page.ts';
import { useTextForm } from '../use-text-form.ts';

/**
 * All values are text, as inputs deliver them. Price and stock pass the check as they stand, but
 * name and reason do not, so an untouched form cannot be sent.
 */
const defaultRewardForm = { kind: 'GENERIC', name: '', description: '', beanCost: '10', stock: '1', reason: '' };

const KINDS: readonly { value: ClassRewardKind; label: string }[] = [
  { value: 'GENERIC', label: '普通奖品' },
  { value: 'PET_RENAME', label: '宠物改名卡' },
  { value: 'PET_SPECIES_CHANGE', label: '更换宠物卡' },
];

/**
 * Number.isInteger also turns away NaN, so text that is no number needs no test of its own. 2.5
 * fails as well, while 0 passes for the stock but not for the price, whose least is 1.
 */
const isWholeFrom = (least: number, value: number) =>
  Number.isInteger(value) && value >= least && value <= MOST_IN_SHOP;

export function NewRewardDialog({ page, open, onClose }: { page: GrowthPage; open: boolean; onClose: () => void }) {
  const { form, field, reset } = useTextForm(defaultRewardForm);

  /** Ends the form, unless something else has been typed since it was sent: the answer may have been late. */
  const finish = useLatest((sent: typeof form) => {
    // Compared by identity, which works as long as an edit makes a new form object. The form here
    // is the latest one, whereas sent is the one that createRewardFromForm held when it was
    // submitted.
    if (sent !== form) return;
    // Done even if the dialog was closed while the answer was on its way, or the next opening
    // would offer the saved reward again. Only onClose is left out then.
    reset();
    if (open) onClose();
  });

  async function createRewardFromForm() {
    const [name, description, reason] = [form.name.trim(), form.description.trim(), form.reason.trim()];
    const [beanCost, stock] = [Number(form.beanCost), Number(form.stock)];
    // The reason is measured after trimming, so " a " counts as 1 and is refused.
    if (!name || reason.length < 2 || !isWholeFrom(1, beanCost) || !isWholeFrom(0, stock))
      return page.complain('请填写有效的奖品名称、星粒价格、库存和变更原因。');
    // The form knows its fields only as text. The cast holds because the default and the options
    // of the select are all values from KINDS.
    const kind = form.kind as ClassRewardKind;
    const { classId } = page;
    const reward = { classId, name, description: description || null, beanCost, stock, reason, kind };
    const isDone = await page.runShopWrite({
      call: 'createClassReward',
      args: [reward],
      about: `添加「${name}」`,
      failure: '奖品保存失败，请稍后重试',
    });
    if (isDone) finish(form);
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={page.isBusy}
      onSubmit={createRewardFromForm}
      title="添加班级奖品"
      description="价格使用星粒，库存为 0 时不可兑换。宠物卡兑换后发放对应权益。"
      footer={
        <Button type="submit" loading={page.isBusy} disabled={Boolean(page.problem)}>
          保存奖品
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="奖品类型">
          <Select {...field('kind')}>
            {KINDS.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="奖品名称" required>
          <TextInput data-initial-focus placeholder="例如：文具盒" maxLength={60} {...field('name')} />
        </Field>
        <Field label="奖品说明（可选）">
          <TextInput placeholder="例如：绿色双层按扣式" maxLength={500} {...field('description')} />
        </Field>
        <div className="grid grid-cols-2 gap-3">
          <Field label="星粒价格" required>
            <TextInput type="number" min={1} step={1} {...field('beanCost')} />
          </Field>
          <Field label="库存" required>
            <TextInput type="number" min={0} step={1} {...field('stock')} />
          </Field>
        </div>
        <Field label="创建原因" required>
          <Textarea placeholder="至少 2 个字" maxLength={500} {...field('reason')} />
        </Field>
        <ActionError page={page} />
      </div>
    </Dialog>
  );
}
