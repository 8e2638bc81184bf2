/*
 * Shows the totals of one previewed sync run and lets an administrator apply it. A run flagged
 * confirmationRequired adds a checkbox, and the apply button stays disabled until it is ticked.
 * That tick is the sole state kept here; the choice of run and the applying belong to the parent.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { momentText } from '#core/time/moment-text.ts';
import type { DirectorySyncRun } from '../../contract/sign-on.ts';
import { directorySyncRunSummary } from '../../model/school-admin-model.ts';

interface ReviewDialogProps {
  run: DirectorySyncRun | null;
  busy: string;
  /**
   * confirmDeactivation repeats the run's own confirmationRequired. It can stand for the
   * administrator's consent because the button is disabled while that flag is set and the box is
   * unticked.
   */
  onApply: (run: DirectorySyncRun, confirmDeactivation: boolean) => void;
  onClose: () => void;
}

export function ReviewDialog({ run, busy, onApply, onClose }: ReviewDialogProps) {
  /** The run whose many departures were looked at: for another one it counts for nothing. */
  const [confirmed, setConfirmed] = useState<string | null>(null);
  const isBusy = busy !== '';
  // A tick for run 'a' gives false once run 'b' is shown, without a reset. That matters after a
  // successful apply, where the parent clears the run without passing through close.
  const isConfirmed = run !== null && confirmed === run.id;
  const close = () => {
    // Closing by hand drops the tick, so opening the same run again asks anew.
    setConfirmed(null);
    onClose();
  };
  return (
    <Dialog
      open={run !== null}
      busy={isBusy}
      onClose={close}
      title="核对同步预览"
      description="应用后将由 Core 在一个事务内更新外部来源拥有的部门和成员资料。"
      cancellable
      footer={
        <Button
          disabled={!run || (run.confirmationRequired && !isConfirmed)}
          loading={busy.startsWith('apply:')}
          loadingText="应用中…"
          onClick={() => run && onApply(run, run.confirmationRequired)}
        >
          确认应用
        </Button>
      }
    >
      {run && (
        <div className="grid gap-3">
          <div className="rounded-control bg-sunken px-3 py-2.5">
            <p className="font-semibold text-ink">{directorySyncRunSummary(run)}</p>
            <p className="mt-0.5 text-note">
              部门 {run.summary.departments} · 成员 {run.summary.members} · 预览过期 {momentText(run.expiresAt)}
            </p>
          </div>
          {run.confirmationRequired && (
            <Checkbox
              className="items-start rounded-control bg-warn-soft px-3 py-2.5 text-warn"
              checked={isConfirmed}
              onChange={({ target }) => setConfirmed(target.checked ? run.id : null)}
            >
              我已核对本次大量停用变更，确认外部目录中的离职或移除状态应同步到本学校。
            </Checkbox>
          )}
        </div>
      )}
    </Dialog>
  );
}
