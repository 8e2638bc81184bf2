/*
 * Collects the purpose and the confirming tick, then passes the trimmed purpose to `unlock`.
 * Whether the dialog is open, busy or showing an error is decided by `asking` in the hook; only
 * the text and the tick live here. The hook closes the dialog after a successful read and keeps it
 * open with a message after a failure.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import type { PrivateProfileAccess } from './use-private-profile.ts';

/** Asks what the observations are needed for. The purpose stays for the next time, the tick does not. */
export function UnlockDialog({ access }: { access: PrivateProfileAccess }) {
  const { asking, unlock, closeDialog, sayInDialog } = access;
  const [purpose, setPurpose] = useState('查看并支持学生');
  const [isConfirmed, setConfirmed] = useState(false);
  // Set while rendering, so React renders again before anything is painted; by then the tick is
  // gone and the condition false, which ends the repetition.
  if (isConfirmed && !asking.isOpen) setConfirmed(false);

  function submit() {
    // Blanks at the ends do not count: a single letter between spaces has length 1 and is refused.
    const text = purpose.trim();
    if (text.length < 2) return sayInDialog('请填写查看用途（至少 2 个字）。');
    if (!isConfirmed) return sayInDialog('请先确认仅为支持该学生而查看私密画像。');
    // Not awaited, because `unlock` catches its own failures and reports them through `asking`.
    void unlock(text);
  }

  return (
    <Dialog
      open={asking.isOpen}
      onClose={closeDialog}
      busy={asking.isBusy}
      onSubmit={submit}
      title="确认查看学生私密画像"
      description="服务端将记录本次查看用途，并发放不超过 5 分钟的内存授权；授权到期或离开本页后会清理。"
      cancellable
      footer={
        <Button type="submit" disabled={!isConfirmed} loading={asking.isBusy} loadingText="正在核验…">
          确认并查看
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="查看用途">
          <LimitedTextarea maxLength={200} value={purpose} onValueChange={setPurpose} />
        </Field>
        <Checkbox checked={isConfirmed} onChange={() => setConfirmed(!isConfirmed)}>
          我确认本次仅为查看并支持该学生，不会复制、导出或用于无关用途。
        </Checkbox>
        {asking.error && (
          <p role="alert" className="text-bad text-small">
            ⚠ {asking.error}
          </p>
        )}
      </div>
    </Dialog>
  );
}
