/*
 * Edits the name, subject and class of a course, all in the shared draft. The one value kept apart
 * is the proposed subject, which the select shows while the draft has none. Class choices come
 * from `useClassTargets`, and a class can be created from a dialog without leaving the editor.
 */
import { useState } from 'react';
import { defaultSubjectNames } from '#core/classes/subject-catalogue.ts';
import { LimitedInput } from '#core/kit/LimitedField.tsx';
import { Select } from '#core/kit/Select.tsx';
import { useDialogs } from '#core/kit/use-dialogs.ts';
import { useSession } from '#core/session/session.ts';
import { timetableEntryClassLabel, timetableTargetValueOf, toTimetableTarget } from '../../../model/class-targets.ts';
import { withSubject } from '../../../model/personal-course-draft.ts';
import { personalEntryLimits } from '../../../model/personal-entry.ts';
import { CreateTimetableClassDialog } from '../CreateTimetableClassDialog.tsx';
import { FieldLink } from '../FieldLink.tsx';
import { TargetSelect } from '../TargetSelect.tsx';
import { useClassTargets } from '../use-class-targets.ts';
import { CourseField, type CourseForm } from './CourseField.tsx';

interface WhatFieldsProps {
  form: CourseForm;
  /**
   * The subject from before the edit, not the draft's, so its option remains after another has
   * been picked.
   */
  storedSubject: string | null;
  teacherSubject: string;
}

/** What is taught, and to whom. */
export function WhatFields({ form, storedSubject, teacherSubject }: WhatFieldsProps) {
  const { draft, change } = form;
  const { availableAccounts } = useSession();
  const { options } = useClassTargets();
  const dialogs = useDialogs<'new-class'>();
  // The set drops repeats and the filter drops null and empty names. A stored subject outside the
  // defaults still gets an option; without it the select could not show it.
  const subjects = [...new Set([...defaultSubjectNames, storedSubject, teacherSubject].filter(Boolean))];
  // Only shown: a course that carried it would be called by it in the timetable, whatever its name.
  const [proposed, setProposed] = useState(teacherSubject);
  const chosen = timetableTargetValueOf(draft);
  // A bound class that is not among the options gets a disabled option of its own. The select can
  // then show it, though it can't be picked again once left.
  const isMissing = chosen !== 'unbound' && !options.some(({ value }) => value === chosen);
  // It may be a class of the teacher's other account.
  const isElsewhere = draft.targetType === 'KELVO_CLASS' && availableAccounts.length > 1;

  return (
    <>
      <CourseField form={form} name="title" label="课程名称">
        <LimitedInput
          value={draft.title}
          maxLength={personalEntryLimits.title}
          placeholder="例如：八年级数学"
          onValueChange={(title) => change({ title })}
        />
      </CourseField>
      <CourseField form={form} name="subject" label="学科">
        <Select
          value={draft.subject || proposed}
          onChange={({ target }) => {
            // Any pick must end the proposal. Otherwise choosing “未设置” would leave `draft.subject`
            // empty, and `draft.subject || proposed` would jump back to, say, 数学.
            setProposed('');
            // `withSubject` gets the whole draft and its result goes to `change` in a single call,
            // which drops the errors of just those fields whose values differ.
            change(withSubject(draft, target.value));
          }}
        >
          <option value="">未设置</option>
          {subjects.map((subject) => (
            <option key={subject}>{subject}</option>
          ))}
        </Select>
      </CourseField>
      <div className="relative">
        <CourseField form={form} name="classGroupId" label="班级（可选）">
          <TargetSelect
            options={options}
            value={chosen}
            onChange={(option) => change(toTimetableTarget(option))}
            noClass="不绑定班级"
          >
            {isMissing ? (
              <option value={chosen} disabled>
                {timetableEntryClassLabel(draft)}
                {isElsewhere ? '（不在当前账号）' : '（已归档）'}
              </option>
            ) : null}
          </TargetSelect>
        </CourseField>
        <FieldLink className="absolute top-0 right-0" onClick={() => dialogs.show('new-class')}>
          新建课程表班级
        </FieldLink>
      </div>
      <CreateTimetableClassDialog
        key={dialogs.openings['new-class']}
        open={dialogs.open === 'new-class'}
        onClose={dialogs.close}
      />
    </>
  );
}
