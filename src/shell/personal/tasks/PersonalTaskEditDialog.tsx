import { useState } from 'react';
import { messageOf } from '#core/errors.ts';
import { Button } from '#core/kit/Button.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import type { PersonalTaskPatch } from './merge-tasks.ts';
import { PriorityPicker } from './PriorityPicker.tsx';
import { defaultTaskCategory, type PersonalTask, personalTaskLimits } from './personal-task.ts';
import { TaskDetails, tooLongRemark } from './TaskDetails.tsx';

/** Changes one task. Its class stays. */
export function PersonalTaskEditDialog({
  task,
  onClose,
  onSave,
}: {
  task: PersonalTask;
  onClose: () => void;
  onSave: (taskId: string, changes: PersonalTaskPatch) => void | Promise<void>;
}) {
  const [title, setTitle] = useState(task.title);
  const [dueOn, setDueOn] = useState(task.dueOn);
  const [priority, setPriority] = useState(task.priority);
  const [category, setCategory] = useState(task.category);
  const [remark, setRemark] = useState(task.remark ?? '');
  const [attachments, setAttachments] = useState(task.attachments);
  const [message, setMessage] = useState('');
  const [saving, setSaving] = useState(false);

  async function save() {
    if (!title.trim() || !dueOn) return;
    const refusal = tooLongRemark(remark);
    setMessage(refusal);
    if (refusal) return;
    setSaving(true);
    try {
      await onSave(task.id, {
        title: title.trim().slice(0, personalTaskLimits.title),
        dueOn,
        priority,
        category: category.trim().slice(0, personalTaskLimits.category) || defaultTaskCategory,
        remark: remark.trim() || null,
        attachments,
      });
      onClose();
    } catch (error) {
      setMessage(messageOf(error, '保存失败，请稍后重试'));
      setSaving(false);
    }
  }

  return (
    <Dialog
      open
      title="编辑待办"
      description="修改先保存在当前设备，点击工作台“提交云端”后同步到其他设备"
      onClose={onClose}
      onSubmit={save}
      busy={saving}
      footer={
        <>
          <Button variant="secondary" disabled={saving} onClick={onClose}>
            取消
          </Button>
          <Button type="submit" disabled={!title.trim() || !dueOn} loading={saving} loadingText="正在保存…">
            保存草稿
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <Field label="待办名称" required>
          <TextInput
            maxLength={personalTaskLimits.title}
            value={title}
            onChange={(event) => setTitle(event.target.value)}
          />
        </Field>
        <div className="grid grid-cols-2 gap-3 max-sm:grid-cols-1">
          <Field label="截止日期" required>
            <DateInput value={dueOn} onChange={setDueOn} />
          </Field>
          <Field label="分类">
            <TextInput
              maxLength={personalTaskLimits.category}
              value={category}
              onChange={(event) => setCategory(event.target.value)}
            />
          </Field>
        </div>
        <PriorityPicker value={priority} onChange={setPriority} />
        <TaskDetails
          remark={remark}
          onRemarkChange={setRemark}
          attachments={attachments}
          onAttachmentsChange={setAttachments}
          disabled={saving}
          message={message}
        />
      </div>
    </Dialog>
  );
}
