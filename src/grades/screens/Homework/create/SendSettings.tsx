/*
 * Renders a folding group of switches for notices, visibility and late submission. Which of them
 * appear depends on the type of the task and, for late submission, on homework being electronic.
 * Each writes one boolean of the form through change. Only the folded state lives here, so values
 * stay in the form when the group is closed or a switch disappears.
 */
import { ChevronDown } from 'lucide-react';
import { useId, useState } from 'react';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { classNames } from '#core/kit/class-names.ts';
import type { TaskFormProps } from './task-form.ts';

/** Seldom needed: closed whenever the dialog opens. */
export function SendSettings({
  form,
  change,
  preferences,
}: TaskFormProps & { preferences: { parentVisibleDefault: boolean; answerVisibleDefault: boolean } }) {
  const [isOpen, setOpen] = useState(false);
  // Ties the button to the part it opens. The button names this id only while that part is
  // rendered, as it would otherwise point to nothing.
  const body = useId();
  const isAssignment = form.taskType === 'ASSIGNMENT';
  // Builds the handler for one field, to be spread onto a Toggle; the union limits the computed
  // key to these four booleans. Turning on 'parentVisible' calls change({ parentVisible: true }),
  // and from then on the preference no longer decides.
  const toggle = (field: 'notifyStudents' | 'allowLateSubmission' | 'parentVisible' | 'answerVisible') => ({
    onChange: (checked: boolean) => change({ [field]: checked }),
  });
  // The visibility switches show the preference while their field is unset; ?? rather than || lets
  // an explicit false stand against a default of true. notifyStudents is one field under two
  // labels, so its value carries over when the type of task changes.
  return (
    <div className="rounded-control border border-line">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? body : undefined}
        onClick={() => setOpen(!isOpen)}
        className="flex h-control w-full items-center justify-between px-2.5 text-small"
      >
        发送设置
        <ChevronDown className={classNames('transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div id={body} className="flex flex-col gap-2 border-line border-t p-2.5">
          {isAssignment ? (
            <Toggle
              label="推送学生端与家长端"
              note="开启后学生和家长可在端内看到作业内容。"
              checked={form.notifyStudents}
              {...toggle('notifyStudents')}
            />
          ) : (
            <Toggle
              label="提交时发送消息"
              note="任务提交后通知班级协作教师。"
              checked={form.notifyStudents}
              {...toggle('notifyStudents')}
            />
          )}
          {isAssignment && (
            <Toggle
              label="家长可见"
              note="默认值来自作业偏好，可在此逐作业调整。"
              checked={form.parentVisible ?? preferences.parentVisibleDefault}
              {...toggle('parentVisible')}
            />
          )}
          <Toggle
            label="答案可见"
            note="默认值来自作业偏好；参考答案附件功能待上线。"
            checked={form.answerVisible ?? preferences.answerVisibleDefault}
            {...toggle('answerVisible')}
          />
          {isAssignment && form.assignmentType === 'ELECTRONIC' && (
            <Toggle
              label="允许补交"
              note="截止时间后学生仍可提交，记录标注为补交。"
              checked={form.allowLateSubmission}
              {...toggle('allowLateSubmission')}
            />
          )}
        </div>
      )}
    </div>
  );
}

/**
 * Keeps no state: it shows the value it is given and passes on the new boolean instead of the
 * event.
 */
function Toggle({
  label,
  note,
  checked,
  onChange,
}: {
  label: string;
  note: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}) {
  return (
    <Checkbox checked={checked} onChange={(event) => onChange(event.target.checked)} className="items-start!">
      <span>
        <span className="block text-ink text-small">{label}</span>
        <span className="block text-note">{note}</span>
      </span>
    </Checkbox>
  );
}
