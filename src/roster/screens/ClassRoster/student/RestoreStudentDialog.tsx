import { useState } from 'react';
import { messageOf } from '#core/errors.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Textarea } from '#core/kit/TextInput.tsx';
import { getStudentRecord, restoreStudent } from '../../../client/students.ts';
import { SHORTEST_REASON } from '../../../contract.ts';
import type { ArchivedStudentDialogProps } from './archived-student.ts';

export function RestoreStudentDialog({ student, classId, open, onClose, onDone }: ArchivedStudentDialogProps) {
  const [reason, setReason] = useState('');
  const [message, setMessage] = useState('');
  const [isBusy, setBusy] = useState(false);

  async function restore() {
    const givenReason = reason.trim();
    if (givenReason.length < SHORTEST_REASON) return setMessage('恢复原因至少填写 2 个字。');
    setBusy(true);
    setMessage('');
    try {
      const found = await getStudentRecord(student.studentId);
      if (found.kind === 'unavailable') throw new Error(found.message);
      await restoreStudent(student.studentId, {
        targetClassId: classId,
        expectedStudentVersion: found.student.version,
        reason: givenReason,
      });
      onClose();
      onDone();
    } catch (error) {
      setMessage(messageOf(error, '学生状态更新失败，请稍后重试。'));
    } finally {
      setBusy(false);
    }
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isBusy}
      onSubmit={restore}
      title="恢复学生"
      description={`恢复后“${student.fullName}”会重新加入当前班级并变为在读状态。`}
      footer={
        <>
          <Button variant="secondary" disabled={isBusy} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" loading={isBusy} loadingText="处理中…">
            确认恢复
          </Button>
        </>
      }
    >
      <Field label="恢复原因" error={message}>
        <Textarea
          value={reason}
          disabled={isBusy}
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
