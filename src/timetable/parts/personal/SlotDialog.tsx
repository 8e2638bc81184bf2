import { useState } from 'react';
import { defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import { Button } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import type { CourseSchool } from '../../contract.ts';
import { type TimetableTargetOption, toTimetableTarget } from '../../model/class-targets.ts';
import { timeInRow } from '../../model/course-changes.ts';
import { followedWeekday, schoolOf } from '../../model/course-schools.ts';
import { parityLabels } from '../../model/parity-labels.ts';
import { periodNameOf } from '../../model/periods.ts';
import { blankPersonalTimetableEntry, type PersonalTimetableEntry } from '../../model/personal-entry.ts';
import { followedLabel, isoWeekdayOf, monthDayLabel, weekdayLabel } from '../../model/weeks.ts';
import { CreateTimetableClassDialog } from './CreateTimetableClassDialog.tsx';
import { FieldLink } from './FieldLink.tsx';
import type { Slot } from './PersonalWeek.tsx';
import { TargetSelect } from './TargetSelect.tsx';
import { useClassTargets } from './use-class-targets.ts';

interface SlotDialogProps {
  open: boolean;
  slot: Slot;
  schools: readonly CourseSchool[];
  /** The school whose row was pressed. */
  shownSchool: CourseSchool;
  isSaving: boolean;
  teacherSubject: string;
  onClose: () => void;
  onSave: (entry: PersonalTimetableEntry) => void;
}

/** The short way to a weekly course: its place is known, class and subject are all that is asked. */
export function SlotDialog(props: SlotDialogProps) {
  const { open, slot, schools, shownSchool, isSaving, teacherSubject, onClose, onSave } = props;
  const { options } = useClassTargets();
  const [chosen, setChosen] = useState<TimetableTargetOption | null>();
  const [subject, setSubject] = useState(teacherSubject);
  const [refusal, setRefusal] = useState('');
  const dialogs = useDialogs<'new-class'>();
  const target = chosen === undefined ? options[0] : chosen;
  const { period, parity, date } = slot;
  const classFields = toTimetableTarget(target);
  const school = schoolOf(classFields, schools);
  /** A class may hold another weekday's lessons on the date: the course goes with those, and so shows where it is added. */
  const followed = followedWeekday(school, date, classFields.classGroupId);
  const weekday = followed ?? isoWeekdayOf(date);
  const time = timeInRow(period, shownSchool, school);

  /** As the school of the class calls it, with the hour where that is another than the row's. */
  function timeName(): string {
    if (school === shownSchool) return period.label || periodNameOf(period.periodNo, shownSchool.periods);
    const held = school.periods.find(({ periodNo }) => periodNo === time.periodNo);
    if (!held) return `${period.startTime}–${period.endTime}`;
    return `${periodNameOf(held.periodNo, school.periods)} (${held.startTime}–${held.endTime})`;
  }

  function add() {
    const name = subject || teacherSubject;
    if (!name) return setRefusal('请选择学科');
    onSave({
      ...blankPersonalTimetableEntry('WEEKLY', date),
      dayOfWeek: weekday,
      ...time,
      weekParity: parity,
      title: name,
      subject: name,
      ...classFields,
    });
  }

  return (
    <Dialog
      open={open}
      width="sm"
      busy={isSaving}
      onClose={onClose}
      onSubmit={add}
      title="安排这节课"
      description="先选任教班级和学科，确认后直接加入个人课表。"
      cancellable
      footer={
        <Button type="submit" loading={isSaving} loadingText="正在加入…">
          加入课表
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <p className="font-semibold text-ink">
          {weekdayLabel(weekday)} · {timeName()}
          {parity === 'ALL' ? null : ` · ${parityLabels[parity]}`}
          {followed ? (
            <span className="block font-normal text-small">
              {monthDayLabel(date)}
              {followedLabel(followed)}
            </span>
          ) : null}
        </p>
        <div className="relative">
          <Field label="班级">
            <TargetSelect
              options={options}
              value={target?.value ?? 'unbound'}
              onChange={(option) => setChosen(option ?? null)}
              noClass="暂不绑定班级"
            />
          </Field>
          <FieldLink className="absolute top-0 right-0" onClick={() => dialogs.show('new-class')}>
            新建课程表班级
          </FieldLink>
        </div>
        <Field label="学科" error={refusal}>
          <Select
            value={subject}
            onChange={({ target: { value } }) => {
              setSubject(value);
              setRefusal('');
            }}
          >
            <option value="">未设置</option>
            {[...new Set([...defaultSubjectNames, teacherSubject].filter(Boolean))].map((name) => (
              <option key={name}>{name}</option>
            ))}
          </Select>
        </Field>
      </div>
      <CreateTimetableClassDialog
        key={dialogs.openings['new-class']}
        open={dialogs.open === 'new-class'}
        onClose={dialogs.close}
        onCreated={({ id, displayName }) =>
          setChosen({ kind: 'TIMETABLE_CLASS', id, name: displayName, value: `timetable:${id}` })
        }
      />
    </Dialog>
  );
}
