/*
 * Renders the controls for classes, kind of task, way of submitting, subject and times, and keeps
 * no state of its own. A control reports a patch through change, the class chips hand a whole new
 * id list to onScopeChange, and the chosen subject is written to category. Homework shows more
 * than a plain task does: its type and subject appear only in that mode, and the way of submitting
 * can be altered only there. Times pass through as the local strings of the date fields;
 * taskInputOf turns them into instants later.
 */
import type { ReactNode } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Segmented } from '#core/kit/Segmented.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { CHECKIN_MODES, type CheckinClass, type CheckinMode } from '../../../contract/checkin.ts';
import { SUBMISSION_MODE_LABELS } from '../../../model/task-labels.ts';
import { SendSettings } from './SendSettings.tsx';
import type { TaskFormProps } from './task-form.ts';
import type { TaskSubject } from './use-task-subject.ts';

/** To whom the task goes, of which kind it is, and when. */
export function PublishSettings({
  form,
  change,
  classes,
  scopeIds,
  onScopeChange,
  subject,
  preferences,
}: TaskFormProps & {
  classes: readonly CheckinClass[];
  /**
   * The order matters, because the first id becomes the task's own class. From ['a'], pressing 'c'
   * appends it and gives ['a', 'c']; releasing 'a' then leaves 'c' in front.
   */
  scopeIds: readonly string[];
  onScopeChange: (classIds: string[]) => void;
  subject: TaskSubject;
  /**
   * Not read here, only handed on to SendSettings.
   */
  preferences: { parentVisibleDefault: boolean; answerVisibleDefault: boolean };
}) {
  // Switching to a task hides controls but clears no values, so switching back brings the earlier
  // choices back. The way of submitting is still sent for a task, although its select is disabled
  // then.
  const isAssignment = form.taskType === 'ASSIGNMENT';
  // Choosing ENTITY also writes enableReview: false. Choosing ELECTRONIC leaves that field alone,
  // since spreading false adds no key. The cast to CheckinMode holds because the options come from
  // CHECKIN_MODES itself.
  return (
    <section aria-label="发布设置" className="flex flex-col gap-3">
      <h3 className="font-semibold text-ink">发布设置</h3>
      <Choices label="发布范围">
        {classes.length === 0 && <p className="text-ink-3 text-small">暂无可发布班级</p>}
        {classes.map(({ id, name }) => (
          <Chip
            key={id}
            pressed={scopeIds.includes(id)}
            onClick={() =>
              onScopeChange(scopeIds.includes(id) ? scopeIds.filter((other) => other !== id) : [...scopeIds, id])
            }
          >
            {name}
          </Chip>
        ))}
      </Choices>
      <Choices label="类型">
        <Segmented
          ariaLabel="作业或任务模式"
          size="sm"
          options={[
            { value: 'ASSIGNMENT', label: '作业模式' },
            { value: 'TASK', label: '任务模式' },
          ]}
          value={form.taskType}
          onChange={(taskType) => change({ taskType })}
        />
      </Choices>
      {isAssignment && (
        <Choices label="作业类型" hint="实体作业线下检查后登记，电子作业学生系统内提交。">
          <Segmented
            ariaLabel="作业类型"
            size="sm"
            options={[
              { value: 'ENTITY', label: '实体作业' },
              { value: 'ELECTRONIC', label: '电子作业' },
            ]}
            value={form.assignmentType}
            onChange={(assignmentType) =>
              change({ assignmentType, ...(assignmentType === 'ENTITY' && { enableReview: false }) })
            }
          />
        </Choices>
      )}
      <div className="grid grid-cols-2 gap-3">
        <Field label="提交方式">
          <Select
            value={form.mode}
            disabled={!isAssignment}
            onChange={(event) => change({ mode: event.target.value as CheckinMode })}
          >
            {CHECKIN_MODES.map((mode) => (
              <option key={mode} value={mode}>
                {SUBMISSION_MODE_LABELS[mode]}
              </option>
            ))}
          </Select>
        </Field>
        {isAssignment && <SubjectChoice {...subject} onChoose={(category) => change({ category })} />}
      </div>
      <Field label="定时发送">
        <TextInput
          type="datetime-local"
          value={form.startsAt}
          onChange={(event) => change({ startsAt: event.target.value })}
        />
      </Field>
      <Field label="截止时间">
        <TextInput
          type="datetime-local"
          value={form.dueAt}
          onChange={(event) => change({ dueAt: event.target.value })}
        />
      </Field>
      <SendSettings form={form} change={change} preferences={preferences} />
    </section>
  );
}

function SubjectChoice({ name, names, missing, onChoose }: TaskSubject & { onChoose: (name: string) => void }) {
  // useTaskSubject falls back to the first known subject, so the name is empty when there is
  // nothing to list. The text then tells whether the subjects are still being read, could not be
  // read or do not exist.
  if (!name) {
    return (
      <Choices label="科目">
        <p className="text-small">{missing}</p>
      </Choices>
    );
  }
  // The value is the resolved name, not form.category, so the teacher's own subject shows before
  // anything is chosen. An option without a value attribute reports its text, which is the name
  // that onChoose gets.
  return (
    <Field label="科目">
      <Select aria-label="作业学科" value={name} onChange={(event) => onChoose(event.target.value)}>
        {names.map((one) => (
          <option key={one}>{one}</option>
        ))}
      </Select>
    </Field>
  );
}

/** Several controls under one label. */
function Choices({ label, hint, children }: { label: string; hint?: string; children: ReactNode }) {
  // The aria-label repeats the visible text because the paragraph itself is not tied to the group
  // for a screen reader.
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame
    <div role="group" aria-label={label}>
      <p className="mb-1 text-small">{label}</p>
      <div className="flex flex-wrap gap-1.5">{children}</div>
      {hint && <p className="mt-1 text-ink-3 text-note">{hint}</p>}
    </div>
  );
}
