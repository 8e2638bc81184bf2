/*
 * Edits a copy of the task in a draft and hands back the differences on saving. Fields send
 * partial changes into the draft, `TaskDialog` starts the save, and `diffPersonalTask` compares
 * the result with the task.
 */
import { useState } from 'react';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { messageOf } from '#core/request/errors.ts';
import { diffPersonalTask, type PersonalTaskPatch } from './merge-tasks.ts';
import { type PersonalTask, personalTaskLimits } from './personal-task.ts';
import { TaskDialog, type TaskDraft } from './TaskDialog.tsx';

/** Changes one task. Its class stays. */
export function PersonalTaskEditDialog({
  task,
  onClose,
  onSave,
}: {
  task: PersonalTask;
  onClose: () => void;
  /** Only with what was changed: the rest may have changed in another tab meanwhile. */
  onSave: (taskId: string, changes: PersonalTaskPatch) => void | Promise<void>;
}) {
  // Read at the first render alone: a `task` that changes while the dialog is open doesn't reset
  // the draft. A missing remark becomes an empty text for the input.
  const [draft, setDraft] = useState<TaskDraft>({ ...task, remark: task.remark ?? '' });
  // Builds on the latest draft, so two changes before one render are both kept.
  const change = (changes: Partial<TaskDraft>) => setDraft((before) => ({ ...before, ...changes }));
  return (
    <TaskDialog
      open
      title="编辑待办"
      description="修改先保存在当前设备，点击工作台“提交云端”后同步到其他设备"
      saveLabel="保存草稿"
      draft={draft}
      onDraftChange={change}
      onSave={async (edited) => {
        // Without a difference `onSave` isn't called and the save still succeeds. Otherwise it is
        // awaited, so that its failure rejects the dialog's save.
        const changes = diffPersonalTask(task, { ...task, ...edited });
        if (changes) await onSave(task.id, changes);
      }}
      failureText={(error) => messageOf(error, '保存失败，请稍后重试')}
      onClose={onClose}
    >
      <Field label="待办名称" required>
        <TextInput
          maxLength={personalTaskLimits.title}
          value={draft.title}
          onChange={(event) => change({ title: event.target.value })}
        />
      </Field>
      <div className="grid grid-cols-2 gap-3 max-sm:grid-cols-1">
        <Field label="截止日期" required>
          <DateInput value={draft.dueOn} onChange={(dueOn) => change({ dueOn })} />
        </Field>
        <Field label="分类">
          <TextInput
            maxLength={personalTaskLimits.category}
            value={draft.category}
            onChange={(event) => change({ category: event.target.value })}
          />
        </Field>
      </div>
    </TaskDialog>
  );
}
