/*
 * Form for a lasting exemption: a student, a reason and an optional last day. The fields are local
 * until add checks them and passes one finished exemption to the parent, which does the storing.
 * They are not reset on closing, so the parent has to mount the dialog anew for a fresh form.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { nameBesideNumber } from '#roster/model/student-names.ts';
import type { Runner } from '../../../model/run-exercise/run-roll.ts';
import { LONGEST_RUN_REASON, type RunExemption } from '../../../model/run-exercise/run-settings.ts';

export function RunExemptionDialog({
  students,
  open,
  onClose,
  onAdd,
}: {
  students: readonly Runner[];
  open: boolean;
  onClose: () => void;
  onAdd: (exemption: RunExemption) => void;
}) {
  // Read only on mounting. The first student is preselected; with an empty roster no student is
  // found below and the form cannot be completed.
  const [studentId, setStudentId] = useState(students[0]?.id ?? '');
  const [reason, setReason] = useState('');
  const [until, setUntil] = useState('');
  const student = students.find(({ id }) => id === studentId);
  // A reason of nothing but spaces counts as missing, because the trimmed text is what gets
  // stored.
  const isComplete = student && reason.trim();

  function add() {
    // Checks again what the disabled button already expresses, so an incomplete form is turned
    // away however the submit comes about.
    if (!isComplete) {
      toastError('请选择学生并填写免跑原因');
      return;
    }
    // A reason typed with spaces around it is stored without them, and a date left empty becomes
    // null, which the list shows as lasting. The message and the closing come after onAdd, so
    // neither happens if it throws.
    onAdd({ studentId, reason: reason.trim(), until: until || null });
    toastSuccess('已加入长期免跑名单');
    onClose();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      onSubmit={add}
      title="添加长期免跑"
      description="免跑学生点名时默认标记为「免跑」，不计入请假。"
      cancellable
      footer={
        <Button type="submit" disabled={!isComplete}>
          添加{student ? ` ${student.fullName}` : ''}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="学生">
          <Select value={studentId} onChange={(event) => setStudentId(event.target.value)}>
            {students.map(({ id, fullName, studentNo }) => (
              <option key={id} value={id}>
                {studentNo ? `${nameBesideNumber({ fullName, studentNo })} · ${studentNo}` : fullName}
              </option>
            ))}
          </Select>
        </Field>
        <Field label="免跑原因">
          <TextInput
            maxLength={LONGEST_RUN_REASON}
            placeholder="例如：膝关节伤病"
            value={reason}
            onChange={(event) => setReason(event.target.value)}
          />
        </Field>
        <Field label="有效期（可选）">
          <DateInput clearable value={until} onChange={setUntil} />
        </Field>
      </div>
    </Dialog>
  );
}
