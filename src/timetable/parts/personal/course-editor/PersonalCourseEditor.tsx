/*
 * Holds the draft of one course while it is edited and hands a finished entry to its parent. The
 * field groups read the draft and report edits through one `change`, and each render works out
 * anew which courses can be adjusted, what entry the draft describes and whether it clashes.
 * Saving goes through three checks in order: the fields, the entry as a whole, then the course
 * that a date exception adjusts.
 */
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Drawer } from '#core/kit/Drawer.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { CourseSchool, WeekStartDay } from '../../../contract.ts';
import { weeklyCoursesHeldOn } from '../../../model/course-changes.ts';
import { inRowsOf, schoolOf } from '../../../model/course-schools.ts';
import {
  type CourseDraft,
  entryOfDraft,
  personalEntryKindHints,
  personalEntryKindLabels,
  toCourseEditorDraft,
  validatePersonalTimetableEntryForm,
  withKind,
} from '../../../model/personal-course-draft.ts';
import { personalEntryConflictHint } from '../../../model/personal-day.ts';
import type { PersonalEntryKind, PersonalTimetableEntry } from '../../../model/personal-entry.ts';
import { CourseField, type CourseForm } from './CourseField.tsx';
import { focusCourseEditorField } from './focus-course-editor-field.ts';
import { MoreFields } from './MoreFields.tsx';
import { WhatFields } from './WhatFields.tsx';
import { BaseField, DayFields, TimeFields, ValidityFields } from './WhenFields.tsx';

interface PersonalCourseEditorProps {
  open: boolean;
  /** A stored course, or a blank one that is to be added. */
  entry: PersonalTimetableEntry;
  /**
   * The whole timetable: it tells whether `entry` is stored, yields the weekly courses to adjust
   * and is searched for clashes.
   */
  entries: readonly PersonalTimetableEntry[];
  isSaving: boolean;
  schools: readonly CourseSchool[];
  weekStart: WeekStartDay;
  teacherSubject: string;
  onClose: () => void;
  /**
   * Gets only an entry that has passed the checks in `save`.
   */
  onSave: (entry: PersonalTimetableEntry) => void;
  onDelete: (id: string) => void;
}

/** One course of a teacher's own timetable. It never talks to the service: the card saves the whole timetable. */
export function PersonalCourseEditor(props: PersonalCourseEditorProps) {
  const { open, entry, entries, isSaving, schools, weekStart, teacherSubject, onClose, onSave, onDelete } = props;
  const isStored = entries.some(({ id }) => id === entry.id);
  // `entry` is read on the first render alone. To edit another course the editor must be mounted
  // afresh, or the old draft stays.
  const [draft, setDraft] = useState(() => toCourseEditorDraft(entry));
  const [errors, setErrors] = useState<Record<string, string>>({});
  const [refusal, setRefusal] = useState('');

  const { kind } = draft;
  const isCancelled = kind === 'DATE_CANCEL';
  const adjustsAnother = isCancelled || kind === 'DATE_REPLACE';
  // Follows the date in the draft, so a base course chosen earlier can drop out when the date
  // moves.
  const candidates = adjustsAnother ? weeklyCoursesHeldOn(draft.date, entries, schools, weekStart) : [];
  // Empty when the draft can't be turned into an entry; then there is no clash hint and `save`
  // refuses.
  const described = entryOfDraft(draft, entries);
  const school = schoolOf(draft, schools);
  // The other courses are first put in the rows of this course's school, then compared. The hint
  // only warns: `save` does not look at it.
  const sameDays = entries.map((one) => inRowsOf(school, one, schools));
  const hint = described && personalEntryConflictHint(sameDays, described);

  function change(fields: Partial<CourseDraft>) {
    // Being named in `fields` is not enough, as a caller may pass values that stay the same. With
    // an error on an empty title, `{ title: '', remark: 'x' }` keeps that error.
    const isChanged = (name: string) =>
      name in fields && fields[name as keyof CourseDraft] !== draft[name as keyof CourseDraft];
    setErrors(Object.fromEntries(Object.entries(errors).filter(([name]) => !isChanged(name))));
    // Builds on the draft of this render, so a second call in the same event would undo the first.
    // Fields that change together belong in one call.
    setDraft({ ...draft, ...fields });
  }
  const form: CourseForm = { draft, errors, change };

  function save() {
    const found = validatePersonalTimetableEntryForm(draft);
    // Keys keep the order in which the validator added them, so the first one it reported gets the
    // focus.
    const [first] = Object.keys(found);
    setErrors(found);
    setRefusal('');
    if (first) return focusCourseEditorField(first);
    if (!described) return setRefusal('课程数据未通过校验，请检查当前编辑内容。');
    // The select shows its placeholder once the chosen course is not held on the new date, but the
    // draft keeps the old id. This stops such an id from being saved.
    if (adjustsAnother && !candidates.some(({ id }) => id === described.baseEntryId)) {
      return setRefusal('日期例外只能调整当天实际生效的循环课程；单双周课程需要先设置校历。');
    }
    onSave(described);
  }

  // The kind decides the fields. DATE_CANCEL has only a date and a base course; DATE_REPLACE adds
  // subject, class, time and the rest; WEEKLY has a validity range and no base course.
  return (
    <Drawer
      open={open}
      busy={isSaving}
      onClose={onClose}
      onSubmit={save}
      title={isStored ? '编辑个人课程' : '添加个人课程'}
      description="只影响你的个人课表；不会改动班级课表或组织数据。"
      footer={
        <>
          {isStored ? (
            <Button variant="danger" className="mr-auto" disabled={isSaving} onClick={() => onDelete(entry.id)}>
              删除
            </Button>
          ) : null}
          <Button type="submit" loading={isSaving} loadingText="正在保存…">
            保存到个人课表
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-4 py-1 [&_.timetable-field-attention]:ring-4 [&_.timetable-field-attention]:ring-warn/50">
        <CourseField form={form} name="kind" label="课程类型" hint={personalEntryKindHints[kind]}>
          <Select value={kind} onChange={({ target }) => change(withKind(draft, target.value as PersonalEntryKind))}>
            {Object.entries(personalEntryKindLabels).map(([value, label]) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
          </Select>
        </CourseField>
        {isCancelled ? null : <WhatFields form={form} storedSubject={entry.subject} teacherSubject={teacherSubject} />}
        <DayFields form={form} />
        {adjustsAnother ? <BaseField form={form} candidates={candidates} schools={schools} /> : null}
        {isCancelled ? null : <TimeFields form={form} periods={school.periods} />}
        {kind === 'WEEKLY' ? <ValidityFields form={form} /> : null}
        {isCancelled ? null : <MoreFields form={form} />}
        {hint ? (
          <p role="status" className="text-small text-warn">
            {hint}
          </p>
        ) : null}
        {refusal ? (
          <p role="alert" className="text-bad text-small">
            {refusal}
          </p>
        ) : null}
      </div>
    </Drawer>
  );
}
