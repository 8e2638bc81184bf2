/*
 * Asks for the student's name before an archived student is deleted for good. A matching name
 * enables the button; submitting runs `remove`, which reads the record afresh, goes on only if it
 * is still archived, and deletes it under the version just read. The parent is then told to close
 * the dialog and, after that, that the student is gone. `useSaving` supplies the busy state and
 * the message under the field.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { getStudentRecord, permanentlyDeleteStudent } from '../client/students.ts';

interface DeleteStudentDialogProps {
  student: { studentId: string; fullName: string };
  /** In words. */
  whatGoes?: string;
  open: boolean;
  onClose: () => void;
  /** Nothing is left of the student. */
  onDone: () => void;
}

export function DeleteStudentDialog({ student, whatGoes, open, onClose, onDone }: DeleteStudentDialogProps) {
  const { studentId, fullName } = student;
  const [typedName, setTypedName] = useState('');
  const { isSaving, message, setMessage, save } = useSaving();
  // Spaces around the typed name do not count, everything else does: for 张三, “ 张三 ” confirms and
  // “张” does not.
  const isConfirmed = typedName.trim() === fullName;

  function remove() {
    if (!isConfirmed) return setMessage(`请输入学生姓名“${fullName}”以确认删除。`);
    return save(async () => {
      // Read at the moment of deletion, since the page may have been open for long. The version
      // goes along with the request, so that it names the very state whose status was checked.
      const { status, version } = await getStudentRecord(studentId);
      // Somebody may have brought the student back meanwhile.
      if (status !== 'ARCHIVED') throw new Error('仅已归档学生可以彻底删除，请刷新后重试。');
      await permanentlyDeleteStudent(studentId, {
        expectedStudentVersion: version,
        confirmationName: typedName.trim(),
      });
      // Reached only after the deletion has gone through: a throw above leaves both callbacks
      // uncalled.
      onClose();
      onDone();
    }, '彻底删除失败，请稍后重试。');
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      busy={isSaving}
      onSubmit={remove}
      title="彻底删除学生档案"
      description={`该操作不可恢复，将永久移除${whatGoes ?? `“${fullName}”及其关联记录`}。请输入学生姓名确认。`}
      cancellable
      footer={
        <Button
          type="submit"
          variant="danger"
          data-armed={isConfirmed || undefined}
          disabled={!isConfirmed}
          loading={isSaving}
          loadingText="正在删除…"
        >
          确认彻底删除
        </Button>
      }
    >
      <Field label="确认学生姓名" error={message}>
        <TextInput
          value={typedName}
          disabled={isSaving}
          autoComplete="off"
          placeholder={fullName}
          onChange={(event) => {
            setTypedName(event.target.value);
            setMessage('');
          }}
        />
      </Field>
    </Dialog>
  );
}
