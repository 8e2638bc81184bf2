import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { messageOf } from '#core/request/errors.ts';
import type { GrowthRule } from '#growth/contract/growth-rules.ts';

export function DeleteRuleDialog({
  rule,
  busy,
  onDelete,
  onClose,
}: {
  rule: GrowthRule;
  busy: boolean;
  onDelete: (rule: GrowthRule) => Promise<void>;
  onClose: () => void;
}) {
  const [error, setError] = useState('');

  async function confirm() {
    setError('');
    try {
      await onDelete(rule);
      onClose();
    } catch (failure) {
      setError(messageOf(failure, '删除评价规则失败，请稍后重试。'));
    }
  }

  return (
    <Dialog
      open
      width="sm"
      title="删除评价规则"
      description="删除后当前班级将不能继续使用这条规则。"
      busy={busy}
      onClose={onClose}
      cancellable
      footer={
        <Button variant="danger" loading={busy} loadingText="删除中…" onClick={confirm}>
          确定删除
        </Button>
      }
    >
      <p className="font-semibold text-ink">{rule.name}</p>
      <p className="text-note">已有历史评价不会被重新计算。</p>
      {error ? (
        <p role="alert" className="mt-3 text-bad text-small">
          {error}
        </p>
      ) : null}
    </Dialog>
  );
}
