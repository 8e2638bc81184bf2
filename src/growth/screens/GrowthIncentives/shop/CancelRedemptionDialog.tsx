/*
 * Asks for a reason and cancels one redemption through page.runShopWrite; success clears the
 * reason and closes, while a failed write leaves the dialog open with the text.
 */
import { useState } from 'react';
import type { Redemption } from '../../../contract/class-shop.ts';
import { GrowthReasonDialog } from '../../../parts/GrowthReasonDialog.tsx';
import type { GrowthPage } from '../use-growth-page.ts';

export function CancelRedemptionDialog({
  page,
  redemption: { id, version, fullName, rewardName },
  open,
  onClose,
}: {
  page: GrowthPage;
  redemption: Redemption;
  open: boolean;
  onClose: () => void;
}) {
  const [reason, setReason] = useState('');

  function close() {
    setReason('');
    onClose();
  }

  async function confirmRedemptionCancel() {
    // The version sent is that of the record the dialog was given, not one looked up again in the
    // page's list.
    const isDone = await page.runShopWrite({
      call: 'cancelRedemption',
      args: [id, version, reason.trim()],
      about: `取消兑换 ${fullName} · ${rewardName}`,
      done: '兑换已取消，兑换记录已作废。',
      failure: '取消兑换失败，请稍后重试',
      unread: '操作已提交，但最新结果暂时无法读取，请稍后刷新。',
    });
    if (isDone) close();
  }

  return (
    <GrowthReasonDialog
      open={open}
      title="取消兑换"
      description="取消兑换后该兑换记录作废，星粒原路退回，请填写原因。"
      reason={reason}
      submitLabel="确认取消"
      busy={page.isBusy}
      error={page.error}
      onOpenChange={() => {
        // The error lives on the page, which other dialogs read too, so it is dropped before this
        // one closes.
        page.forgetError();
        close();
      }}
      onReasonChange={setReason}
      onConfirm={confirmRedemptionCancel}
    />
  );
}
