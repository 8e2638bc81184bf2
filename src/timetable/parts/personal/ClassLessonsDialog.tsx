/*
 * Reads the timetable of one class, turns its lessons into personal entries and offers them for
 * adding. The footer has one button at a time: it reads while there is no preview, and adds once
 * there is one. Choosing a class ends the reading under way and throws away its result, so a
 * preview belongs to the class that is shown. Saving is the caller's part, as are the two other
 * dialogs that can be opened from here.
 */
import { ChevronRight, Sparkles, Users } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { getClassTimetable } from '../../client/school-calendar.ts';
import type { PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { classLessonsToPersonalEntries } from '../../model/personal-import.ts';
import { useClassTargets } from './use-class-targets.ts';

interface ClassLessonsDialogProps {
  open: boolean;
  isSaving: boolean;
  onClose: () => void;
  /** Adds courses to the timetable. */
  onAdd: (entries: PersonalTimetableEntry[]) => void;
  /**
   * Only names the dialog that is wanted; the caller decides how the two take turns.
   */
  onOpen: (dialog: { kind: 'assistant' } | { kind: 'classes' }) => void;
}

/** 课表设置: takes the lessons of a class over into the teacher's own timetable. */
export function ClassLessonsDialog({ open, isSaving, onClose, onAdd, onOpen }: ClassLessonsDialogProps) {
  const { classes } = useClassTargets();
  const [chosenId, setChosenId] = useState('');
  // Null means not read yet, an empty list that the class has no lessons to take over. The empty
  // list still counts as a preview, so the add button appears but is disabled.
  const [preview, setPreview] = useState<PersonalTimetableEntry[] | null>(null);
  const [message, setMessage] = useState('');
  const [isReading, setReading] = useState(false);
  const reading = useRef<AbortController>(null);
  // The first class stands in until one is chosen, and again if the chosen one leaves the list.
  // Undefined only when there are no classes, which disables the reading.
  const chosen = classes.find(({ id }) => id === chosenId) ?? classes[0];

  /** What was read of the class chosen before says nothing about the next one. */
  function choose(classId: string) {
    reading.current?.abort();
    setChosenId(classId);
    setPreview(null);
    setMessage('');
  }

  async function read() {
    if (!chosen) return setMessage('请选择一个可参考的班级。');
    // Fixes the class that so far may only have stood in as the first of the list, and clears the
    // message and preview of the last attempt. It has to come before the new controller is stored,
    // or it would abort that one.
    choose(chosen.id);
    const mine = new AbortController();
    reading.current = mine;
    setReading(true);
    try {
      const { lessons } = await getClassTimetable(chosen.id, mine.signal);
      // The answer may arrive although the reading was aborted meanwhile; it would then put the
      // lessons of one class under the name of another.
      if (!mine.signal.aborted) setPreview(classLessonsToPersonalEntries(lessons, chosen.id, chosen.name));
    } catch (error) {
      // An abort comes from choosing anew and is no failure to report.
      if (!mine.signal.aborted && !isAbortError(error)) setMessage(messageOf(error, '班级课表暂时无法读取。'));
    } finally {
      // After a mere change of class this controller is still the stored one, and the button comes
      // to rest. If a newer reading has taken its place, the busy state belongs to that one and
      // must stay.
      if (reading.current === mine) setReading(false);
    }
  }

  return (
    <Dialog
      open={open}
      busy={isSaving}
      onClose={onClose}
      title="课表设置"
      description="优先从任教班级导入课程到个人课表；导入后仍可逐格调整，不会订阅或改动班级课表。"
      footer={
        preview ? (
          <Button loading={isSaving} disabled={preview.length === 0} onClick={() => onAdd(preview)}>
            加入个人课表
          </Button>
        ) : (
          <Button disabled={!chosen} loading={isReading} loadingText="正在读取…" onClick={read}>
            预览班级课程
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-3">
        <Field
          label="任教班级"
          error={message}
          hint={
            classes.length === 0
              ? '当前没有可填充的已授权班级。你仍可点击课表空格直接添加课程，或使用 AI 整理现有安排。'
              : undefined
          }
        >
          <Select
            value={chosen?.id ?? ''}
            disabled={classes.length === 0}
            onChange={({ target }) => choose(target.value)}
          >
            {classes.length === 0 ? <option value="">选择班级</option> : null}
            {classes.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </Select>
        </Field>
        {preview ? (
          <p role="status" className="rounded-control bg-primary-soft px-3 py-2 text-small">
            <strong className="block font-semibold text-ink">已读取 {preview.length} 条班级课程</strong>
            保存后会新增到个人课表。若与既有课程重时，会并列显示并由你继续调整。
          </p>
        ) : null}
        <div className="border-line border-t">
          <Way icon={<Sparkles />} title="使用 AI 整理现有安排" onClick={() => onOpen({ kind: 'assistant' })}>
            复制提示词，在本页校验后再导入。
          </Way>
          <Way icon={<Users />} title="课程表班级" onClick={() => onOpen({ kind: 'classes' })}>
            管理只用于个人课表的班级。
          </Way>
        </div>
      </div>
    </Dialog>
  );
}

/**
 * A full-width row that leads to another dialog, with its title above a line of explanation.
 */
function Way(props: { icon: ReactNode; title: string; onClick: () => void; children: string }) {
  return (
    <button
      type="button"
      onClick={props.onClick}
      className="flex min-h-14 w-full items-center gap-3 border-line border-b px-1 py-2 text-left text-ink-3 hover:bg-sunken"
    >
      {props.icon}
      <span className="min-w-0 flex-1 text-note">
        <span className="block font-semibold text-body text-ink">{props.title}</span>
        {props.children}
      </span>
      <ChevronRight />
    </button>
  );
}
