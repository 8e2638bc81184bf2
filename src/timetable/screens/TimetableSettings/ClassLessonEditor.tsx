/*
 * Shows a dialog in which one lesson of a class is added, changed or deleted. The opened place
 * fixes the weekday and the period, while subject, teacher, room and week parity are drafts held
 * here that start from the lesson in that place. Submitting hands a complete lesson to `onSave`;
 * no request is sent from here, and a save doesn't close the dialog by itself. The caller does
 * both, and reports back through `isSaving` and `message`.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { ConfirmButton } from '#core/kit/ConfirmButton.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { useSubjectNames } from '#shell/subjects/use-subject-names.ts';
import { type TimetableLesson, type WeekParity, weekParities } from '../../contract.ts';
import type { OpenedPlace } from '../../model/class-week.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { weekdayLabel } from '../../model/weeks.ts';

interface ClassLessonEditorProps {
  classId: string;
  open: boolean;
  slot: OpenedPlace;
  isSaving: boolean;
  /** Why the last save failed. */
  message: string;
  onClose: () => void;
  onSave: (lesson: TimetableLesson) => void;
  onDelete: () => void;
}

/**
 * Limits what can be typed into the three text inputs. The browser applies `maxLength` to typing,
 * not to a value set by code, so a subject picked from the chips isn't cut by it.
 */
const LONGEST = 100;

export function ClassLessonEditor(props: ClassLessonEditorProps) {
  const { classId, open, slot, isSaving, message, onClose, onSave, onDelete } = props;
  const { dayOfWeek, period, lesson } = slot;
  // The drafts read `slot` once, when the component mounts, and a later `slot` doesn't reach them.
  // The caller therefore has to give a new `key` for another opening, or the text of the last
  // place would stand in the next.
  const [subject, setSubject] = useState(lesson?.subject ?? '');
  const [teacherName, setTeacherName] = useState(lesson?.teacherName ?? '');
  const [location, setLocation] = useState(lesson?.location ?? '');
  // A free place brings a parity of its own: one that is free in odd weeks opens the form at odd
  // weeks.
  const [weekParity, setWeekParity] = useState(lesson?.weekParity ?? slot.weekParity);
  const subjects = useSubjectNames(classId);

  function save() {
    // The submit button is disabled by the same test; here it stops a subject of nothing but
    // spaces however the submit comes about.
    if (!subject.trim()) return;
    // Outer spaces are cut and blank optional fields become null: a teacher of three spaces is
    // handed on as null, not as an empty string. Weekday and period are taken from the slot, so an
    // edit can change a lesson's parity but not move it to another day or period.
    onSave({
      dayOfWeek,
      periodNo: period.periodNo,
      subject: subject.trim(),
      teacherName: teacherName.trim() || null,
      location: location.trim() || null,
      weekParity,
    });
  }

  return (
    <Dialog
      open={open}
      busy={isSaving}
      onClose={onClose}
      onSubmit={save}
      title={lesson ? '编辑课程' : '添加课程'}
      description={`${weekdayLabel(dayOfWeek)} · ${period.label}，保存后立即生效。`}
      footer={
        <>
          {lesson ? (
            <ConfirmButton
              variant="danger"
              className="mr-auto"
              confirmText="确认删除本节课？"
              disabled={isSaving}
              onConfirm={onDelete}
            >
              删除本节课
            </ConfirmButton>
          ) : null}
          <Button variant="secondary" disabled={isSaving} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" loading={isSaving} disabled={!subject.trim()}>
            保存
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="学科" required>
          <TextInput
            data-initial-focus
            value={subject}
            maxLength={LONGEST}
            placeholder="如：数学"
            onChange={({ target }) => setSubject(target.value)}
          />
        </Field>
        {subjects.length > 0 ? (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset would stand apart from the field above
          <div role="group" aria-label="快速选择学科" className="flex flex-wrap gap-2">
            {subjects.map((name) => (
              <Chip key={name} pressed={name === subject} onClick={() => setSubject(name)}>
                {name}
              </Chip>
            ))}
          </div>
        ) : null}
        <div className="grid gap-3 sm:grid-cols-2">
          <Field label="任课教师">
            <TextInput
              value={teacherName}
              maxLength={LONGEST}
              placeholder="选填"
              onChange={({ target }) => setTeacherName(target.value)}
            />
          </Field>
          <Field label="上课地点">
            <TextInput
              value={location}
              maxLength={LONGEST}
              placeholder="选填"
              onChange={({ target }) => setLocation(target.value)}
            />
          </Field>
        </div>
        <Field label="单双周">
          <Select value={weekParity} onChange={({ target }) => setWeekParity(target.value as WeekParity)}>
            {weekParities.map((parity) => (
              <option key={parity} value={parity}>
                {parityLabels[parity]}
              </option>
            ))}
          </Select>
        </Field>
        {message ? (
          <p role="alert" className="text-bad text-small">
            {message}
          </p>
        ) : null}
      </div>
    </Dialog>
  );
}
