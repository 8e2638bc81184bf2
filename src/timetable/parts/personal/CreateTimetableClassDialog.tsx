/*
 * Creates a class for the teacher's own timetable from a name and an optional subject. The name is
 * checked here before anything is sent; then the class is created, handed to the shared class
 * targets, reported to the caller, and the dialog closes. A refused name and a failed saving share
 * one message, shown at the name field.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { createTimetableClass } from '../../client/timetable-classes.ts';
import {
  LONGEST_TIMETABLE_CLASS_NAME,
  LONGEST_TIMETABLE_CLASS_SUBJECT,
  type TimetableClass,
} from '../../contract/timetable-classes.ts';
import { useClassTargets } from './use-class-targets.ts';

/**
 * Built from the same limit as the check and the input's maxLength, so the three can't drift
 * apart.
 */
export const CLASS_NAME_REFUSAL = `班级名称长度应为 1 至 ${LONGEST_TIMETABLE_CLASS_NAME} 个字符。`;

/** A class that only this teacher's timetable knows, as an evening course. A new `key` makes each opening begin afresh. */
export function CreateTimetableClassDialog({
  open,
  onClose,
  onCreated,
}: {
  open: boolean;
  onClose: () => void;
  onCreated?: (made: TimetableClass) => void;
}) {
  const { keep } = useClassTargets();
  const [name, setName] = useState('');
  const [subject, setSubject] = useState('');
  const { isSaving, message, setMessage, save } = useSaving();

  function create() {
    const displayName = name.trim();
    // Measured after trimming: a name of three spaces counts as empty and is refused.
    if (!displayName || displayName.length > LONGEST_TIMETABLE_CLASS_NAME) return setMessage(CLASS_NAME_REFUSAL);
    return save(async () => {
      // A subject left blank or made up of spaces is sent as null, not as an empty string.
      const made = await createTimetableClass({ displayName, subject: subject.trim() || null });
      // Awaited first, so that the caller hears of the class only after it has been kept. If this
      // or the creation throws, the dialog stays open with what was typed.
      await keep(made);
      onCreated?.(made);
      onClose();
    }, '课程表班级创建失败，请稍后重试。');
  }

  return (
    <Dialog
      open={open}
      width="sm"
      busy={isSaving}
      onClose={onClose}
      onSubmit={create}
      title="新建课程表班级"
      description="新班级只属于你，用于个人课表。"
      cancellable
      footer={
        <Button type="submit" loading={isSaving} loadingText="正在创建…">
          创建并使用
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="班级名称" error={message}>
          <TextInput
            value={name}
            maxLength={LONGEST_TIMETABLE_CLASS_NAME}
            placeholder="例如：周三晚辅导班"
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        <Field label="学科（可选）">
          <TextInput
            value={subject}
            maxLength={LONGEST_TIMETABLE_CLASS_SUBJECT}
            placeholder="例如：数学"
            onChange={(event) => setSubject(event.target.value)}
          />
        </Field>
      </div>
    </Dialog>
  );
}
