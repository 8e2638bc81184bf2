/*
 * Collects a reason and then voids the row's attendance record by way of the roll. The call is
 * nested: save supplies the busy flag and the failure message, roll.write wraps the request, and
 * the dialog is closed from inside that request.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastSuccess } from '#core/toasts.tsx';
import { LONGEST_REASON, SHORTEST_REASON } from '#roster/contract.ts';
import { voidAttendanceRecord } from '../../client/attendance-session.ts';
import type { AttendanceRow } from '../../model/attendance-row.ts';
import type { RollCall } from './use-roll-call.ts';

/** Withdraws one record for good. Made anew for each opening: trying again within one is the same request. */
export function VoidAttendanceDialog({
  row,
  roll,
  open,
  onClose,
}: {
  row: AttendanceRow;
  roll: RollCall;
  open: boolean;
  onClose: () => void;
}) {
  // The generator runs on the first render and no setter is kept, so typing and failed attempts
  // leave the key as it is.
  const [key] = useState(randomUuidV4);
  const [reason, setReason] = useState('');
  const { isSaving, message, save } = useSaving();
  // The lower bound counts trimmed text, the upper bound the raw text that is sent. If the
  // shortest is 2, ' a ' trims to one character and is refused.
  const isComplete = reason.trim().length >= SHORTEST_REASON && reason.length <= LONGEST_REASON;

  function voidRecord() {
    // Guards the request itself, however onSubmit is reached, and not just the button.
    if (!isComplete) return;
    void save(
      () =>
        roll.write(
          async () => {
            await voidAttendanceRecord(row.recordId ?? '', row.version, reason, key);
            // Runs only after the request has succeeded; a rejection skips it, so the dialog stays
            // open with the reason still typed.
            onClose();
          },
          () => toastSuccess(`已作废 ${row.fullName} 的本场考勤`),
        ),
      '考勤操作失败，请稍后重试。',
    );
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      title="作废考勤记录"
      closeLabel="关闭作废窗口"
      description={`将作废 ${row.fullName} 在当前日期与场次的记录。作废后不能通过普通考勤重新激活。`}
      onSubmit={voidRecord}
      cancellable
      footer={
        <Button
          type="submit"
          variant="danger"
          data-armed={isComplete || undefined}
          disabled={!isComplete}
          loading={isSaving}
          loadingText="作废中…"
        >
          确认作废
        </Button>
      }
    >
      <Field label="作废原因" required>
        <LimitedTextarea
          maxLength={LONGEST_REASON}
          value={reason}
          onValueChange={setReason}
          disabled={isSaving}
          placeholder="请填写至少 2 个字符"
        />
      </Field>
      {message && (
        <p role="alert" className="text-bad text-small">
          {message}
        </p>
      )}
    </Dialog>
  );
}
