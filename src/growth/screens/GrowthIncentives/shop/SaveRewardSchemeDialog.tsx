/*
 * Asks for a name and saves the rewards of the class under it as a scheme, by way of
 * `page.runShopWrite`. The typed name lives here and outlasts a refusal; it is emptied when the
 * write comes back as done and the name is still the one that was sent.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useLatest } from '#core/use-latest.ts';
import { ActionError } from '../PageMessages.tsx';
import type { GrowthPage } from '../use-growth-page.ts';

/** Keeps the shop as it is, to be used in other classes. */
export function SaveRewardSchemeDialog({
  page,
  open,
  onClose,
}: {
  page: GrowthPage;
  open: boolean;
  onClose: () => void;
}) {
  const [typedName, setName] = useState('');
  const name = typedName.trim();

  /** Ends the form, unless something else has been typed since it was sent: the answer may have been late. */
  const finish = useLatest((sent: string) => {
    if (sent !== name) return;
    setName('');
    // She may have closed the dialog while the write waited; then there is nothing left to close.
    if (open) onClose();
  });

  async function saveRewardSchemeFromRewards() {
    const { classId, rewards } = page;
    // The button is disabled without a name, but not for a class without rewards, so that case is
    // caught here.
    if (!name || rewards.length === 0) return page.complain('请填写方案名称，并先为班级添加至少一个奖品。');
    // What is in stock now becomes the default: a reward with 3 left is saved with `defaultStock`
    // 3.
    const items = rewards.map(({ stock: defaultStock, name, description, beanCost }) => ({
      name,
      description,
      beanCost,
      defaultStock,
    }));
    const scheme = { classId, name, items, reason: '保存班级奖品配置方案' };
    const isDone = await page.runShopWrite({
      call: 'saveRewardScheme',
      args: [scheme],
      about: `保存方案「${name}」`,
      done: '当前班级奖品已保存为可复用方案。',
      failure: '奖品方案保存失败，请稍后重试',
    });
    // False also when another write held the page's lock and nothing was sent.
    if (isDone) finish(name);
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={page.isBusy}
      onSubmit={saveRewardSchemeFromRewards}
      title="保存奖品配置方案"
      description="保存当前班级的奖品、星粒价格与库存，之后可应用到其他班级。"
      footer={
        <Button type="submit" loading={page.isBusy} disabled={Boolean(page.problem) || !name}>
          保存当前配置
        </Button>
      }
    >
      <Field label="方案名称" required>
        <TextInput
          placeholder="例如：第一学期商城方案"
          maxLength={60}
          value={typedName}
          onChange={(event) => setName(event.target.value)}
        />
      </Field>
      <ActionError page={page} className="mt-3" />
    </Dialog>
  );
}
