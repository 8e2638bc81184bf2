/*
 * Asks for confirmation before an evaluation rule is deleted. The parent shows it by mounting it;
 * the danger button runs onDelete through `save`, which supplies the busy state and the message,
 * and onClose follows a success.
 */
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import type { GrowthRule } from '#growth/contract/growth-rules.ts';
import { describeGrowthError } from '#growth/model/growth-errors.ts';

export function DeleteRuleDialog({
  rule,
  onDelete,
  onClose,
}: {
  rule: GrowthRule;
  /**
   * Has to reject when the deletion fails, since a void result cannot say so.
   */
  onDelete: (rule: GrowthRule) => Promise<void>;
  onClose: () => void;
}) {
  const { isSaving, message, save } = useSaving({ wordsFor: describeGrowthError });

  async function confirm() {
    // A failure keeps the dialog open with its message, and the button can be pressed again.
    if (await save(() => onDelete(rule), '删除评价规则失败，请稍后重试。')) onClose();
  }

  return (
    <Dialog
      open
      width="sm"
      title="删除评价规则"
      description="删除后当前班级将不能继续使用这条规则。"
      busy={isSaving}
      onClose={onClose}
      cancellable
      footer={
        <Button variant="danger" loading={isSaving} loadingText="删除中…" onClick={confirm}>
          确定删除
        </Button>
      }
    >
      <p className="font-semibold text-ink">{rule.name}</p>
      <p className="text-note">已有历史评价不会被重新计算。</p>
      {message ? (
        <p role="alert" className="mt-3 text-bad text-small">
          {message}
        </p>
      ) : null}
    </Dialog>
  );
}
