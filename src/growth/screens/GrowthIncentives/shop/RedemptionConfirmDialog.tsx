/*
 * Asks before a reward is handed out, then sends redeemReward. The choice holds ids alone, and
 * student and reward are looked up in the page on each render, so name, price, balance and stock
 * follow every refresh. If either is not found, placeholders stand in and the button is disabled.
 * A failed write leaves the dialog open.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useLatest } from '#core/use-latest.ts';
import { ActionError } from '../PageMessages.tsx';
import type { GrowthPage } from '../use-growth-page.ts';

/**
 * Ids rather than records, so that an open dialog does not hold on to an old balance.
 */
export interface RedemptionChoice {
  studentId: string;
  rewardId: string;
}

/** Shows the balance and the stock of this moment. Whoever has left the class meanwhile gets nothing. */
export function RedemptionConfirmDialog({
  page,
  choice: { studentId, rewardId },
  open,
  onClose,
}: {
  page: GrowthPage;
  choice: RedemptionChoice;
  open: boolean;
  onClose: () => void;
}) {
  const { classId, isBusy } = page;
  const student = page.balances.find((balance) => balance.studentId === studentId);
  const reward = page.rewards.find(({ id }) => id === rewardId);

  function close() {
    page.forgetError();
    onClose();
  }

  /** Closes the dialog, unless it is open for another child by now: the answer may have been late. */
  const finish = useLatest((sent: RedemptionChoice) => {
    // Compared by value, because confirmRedemption builds a new object that could never be
    // identical to the choice. An answer for one student leaves the question about another open.
    if (sent.studentId === studentId && sent.rewardId === rewardId) onClose();
  });

  async function confirmRedemption() {
    // The button is disabled in this case too; the test also narrows both types for the texts
    // below.
    if (!student || !reward) return;
    // The texts are made before the call, so the message names the price known when the teacher
    // confirmed.
    const isDone = await page.runShopWrite({
      call: 'redeemReward',
      args: [classId, studentId, rewardId],
      about: `${student.fullName} · ${reward.name}`,
      done: `已为 ${student.fullName} 发放「${reward.name}」，已扣除 ${reward.beanCost} 星粒并更新库存。`,
      failure: '兑换失败，请稍后重试',
      unread: '兑换已提交，但最新结果暂时无法读取，请稍后刷新。',
    });
    if (isDone) finish({ studentId, rewardId });
  }

  return (
    <Dialog
      open={open}
      onClose={close}
      busy={isBusy}
      title="确认兑换发放"
      description="兑换会立即扣除星粒、减少库存并创建服务端兑换记录。"
      cancellable
      footer={
        <Button
          data-initial-focus
          loading={isBusy}
          loadingText="发放中…"
          disabled={Boolean(page.problem) || !student || !reward}
          onClick={confirmRedemption}
        >
          确认发放
        </Button>
      }
    >
      <p className="font-semibold text-ink text-lead">
        {student?.fullName ?? '未选择学生'} · {reward?.name ?? '未选择奖品'}
      </p>
      <p className="mt-2">当前服务端余额：{student?.beanBalance ?? '—'} 星粒</p>
      <p>
        本次扣除：{reward?.beanCost ?? '—'} 星粒 · 剩余库存：{reward?.stock ?? '—'}
      </p>
      <ActionError page={page} className="mt-3" />
    </Dialog>
  );
}
