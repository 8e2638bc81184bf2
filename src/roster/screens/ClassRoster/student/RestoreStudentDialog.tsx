/*
 * Asks for a reason and puts an archived student back into the class given by classId. Submitting
 * checks the reason, reads the student's current version, sends the restore with it, and then
 * closes the dialog and tells the parent.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { getStudentRecord, restoreStudent } from '../../../client/students.ts';
import { SHORTEST_REASON } from '../../../contract.ts';
import type { ArchivedStudentDialogProps } from './archived-student.ts';

export function RestoreStudentDialog({ student, classId, open, onClose, onDone }: ArchivedStudentDialogProps) {
  const [reason, setReason] = useState('');
  const { isSaving, message, setMessage, save } = useSaving();

  function restore() {
    const givenReason = reason.trim();
    // Measured after trimming, so one character between spaces counts as 1 and is refused before
    // any request is sent.
    if (givenReason.length < SHORTEST_REASON) return setMessage('恢复原因至少填写 2 个字。');
    return save(async () => {
      // Read at submit time, because the row in hand may be older than the record whose version
      // the restore has to name.
      const { version } = await getStudentRecord(student.studentId);
      await restoreStudent(student.studentId, {
        targetClassId: classId,
        expectedStudentVersion: version,
        reason: givenReason,
      });
      // Reached only when both requests succeed. After a failure the dialog stays open with the
      // reason still typed in.
      onClose();
      onDone();
    }, '学生状态更新失败，请稍后重试。');
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      onSubmit={restore}
      title="恢复学生"
      description={`恢复后“${student.fullName}”会重新加入当前班级并变为在读状态。`}
      cancellable
      footer={
        <Button type="submit" loading={isSaving} loadingText="处理中…">
          确认恢复
        </Button>
      }
    >
      <Field label="恢复原因" error={message}>
        <Textarea
          value={reason}
          disabled={isSaving}
          placeholder="例如：确认返校，恢复在读状态"
          onChange={(event) => {
            setReason(event.target.value);
            setMessage('');
          }}
        />
      </Field>
    </Dialog>
  );
}
