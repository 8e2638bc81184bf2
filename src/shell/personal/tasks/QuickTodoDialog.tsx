import { type SyntheticEvent, useState } from 'react';
import { messageOf } from '#core/errors.ts';
import { Button } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { addCalendarDays, todayIsoDate } from '../../calendar/school-dates.ts';
import { parseDuePhrase } from './due-phrase.ts';
import { PriorityPicker } from './PriorityPicker.tsx';
import {
  defaultTaskCategory,
  newPersonalTaskId,
  type PersonalTaskPriority,
  personalTaskLimits,
  type TaskAttachment,
} from './personal-task.ts';
import type { NewPersonalTask } from './personal-tasks.ts';
import { TaskDetails, tooLongRemark } from './TaskDetails.tsx';

const todoInspirationChips = [
  { label: '复核考勤', category: '考勤' },
  { label: '录入成绩', category: '成绩' },
  { label: '布置作业', category: '作业' },
  { label: '家长沟通', category: '家校' },
  { label: '班务整理', category: '班务' },
  { label: '班级会议', category: '会议' },
];

const emptyDraft = {
  title: '',
  /** What of the title was taken for the due day. */
  duePhrase: null as string | null,
  category: defaultTaskCategory,
  priority: 'P2' as PersonalTaskPriority,
  remark: '',
  attachments: [] as TaskAttachment[],
};

/** Makes a todo. Day and class stay for the next one, and a draft survives closing. */
export function QuickTodoDialog({
  open,
  onOpenChange,
  defaultDate,
  classes,
  onCreate,
}: {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  defaultDate: string;
  classes: readonly { id: string; name: string }[];
  onCreate: (task: NewPersonalTask) => void | Promise<void>;
}) {
  const [draft, setDraft] = useState(emptyDraft);
  const [dueOn, setDueOn] = useState(defaultDate);
  const [classId, setClassId] = useState('');
  const [message, setMessage] = useState('');
  const [saving, setSaving] = useState(false);
  const change = (changes: Partial<typeof emptyDraft>) => setDraft((before) => ({ ...before, ...changes }));
  const close = () => onOpenChange(false);
  const today = todayIsoDate();

  /** Half a word of an input method is no due day yet, and must not be taken out of the field. */
  function typeTitle(event: SyntheticEvent<HTMLInputElement>) {
    const text = event.currentTarget.value;
    const isComposing = event.type !== 'compositionend' && (event.nativeEvent as InputEvent).isComposing;
    const phrase = isComposing ? null : parseDuePhrase(text, today);
    if (phrase?.dueOn) {
      setDueOn(phrase.dueOn);
      change({ title: phrase.title, duePhrase: phrase.matchedText });
    } else change({ title: text, duePhrase: null });
  }

  async function save() {
    const title = draft.title.trim().slice(0, personalTaskLimits.title);
    if (!title || !dueOn) return;
    const refusal = tooLongRemark(draft.remark);
    setMessage(refusal);
    if (refusal) return;
    setSaving(true);
    const chosenClass = classes.find(({ id }) => id === classId);
    try {
      await onCreate({
        id: newPersonalTaskId(),
        title,
        dueOn,
        priority: draft.priority,
        category: draft.category,
        classId: chosenClass?.id ?? null,
        className: chosenClass?.name ?? null,
        remark: draft.remark.trim() || null,
        attachments: draft.attachments,
      });
      setDraft(emptyDraft);
      close();
    } catch (error) {
      const reason = messageOf(error, '保存失败，待办仍保留在当前设备');
      setMessage(`${reason}。待办已保留在当前设备，稍后可重试同步。`);
    } finally {
      setSaving(false);
    }
  }

  return (
    <Dialog
      open={open}
      title="快捷创建待办"
      description="个人待办先保存在当前设备；点击“提交云端”后同步到其他设备"
      onClose={close}
      onSubmit={save}
      busy={saving}
      footer={
        <>
          <Button variant="secondary" disabled={saving} onClick={close}>
            取消
          </Button>
          <Button type="submit" disabled={!draft.title.trim() || !dueOn} loading={saving} loadingText="正在保存…">
            保存到本地
          </Button>
        </>
      }
    >
      <div className="flex flex-col gap-3">
        <fieldset className="min-w-0">
          <legend className="mb-1 text-small">快捷灵感词库</legend>
          <div className="flex flex-wrap gap-2">
            {todoInspirationChips.map(({ label, category }) => (
              <Chip
                key={label}
                pressed={draft.category === category}
                onClick={() => change({ category, title: draft.title || label })}
              >
                {label}
              </Chip>
            ))}
          </div>
        </fieldset>
        <Field label="待办名称" required hint={draft.duePhrase && `已识别截止日期：${draft.duePhrase}，可在下方修改`}>
          <TextInput
            autoFocus
            maxLength={personalTaskLimits.title}
            placeholder="例如：收齐第一单元练习册 / 准备班会课件"
            value={draft.title}
            onChange={typeTitle}
            onCompositionEnd={typeTitle}
          />
        </Field>
        <div className="grid grid-cols-2 items-start gap-3 max-sm:grid-cols-1">
          <div>
            <Field label="截止日期" required>
              <DateInput value={dueOn} onChange={setDueOn} />
            </Field>
            <div className="mt-1 -ml-1 flex gap-1">
              {['今天', '明天'].map((label, days) => (
                <Button
                  key={label}
                  variant="ghost"
                  size="sm"
                  className="px-1 text-primary"
                  onClick={() => setDueOn(addCalendarDays(today, days))}
                >
                  {label}
                </Button>
              ))}
            </div>
          </div>
          {classes.length > 0 ? (
            <Field label="关联班级">
              <Select value={classId} onChange={(event) => setClassId(event.target.value)}>
                <option value="">不关联班级</option>
                {classes.map(({ id, name }) => (
                  <option key={id} value={id}>
                    {name}
                  </option>
                ))}
              </Select>
            </Field>
          ) : null}
        </div>
        <PriorityPicker value={draft.priority} onChange={(priority) => change({ priority })} />
        <TaskDetails
          remark={draft.remark}
          onRemarkChange={(remark) => change({ remark })}
          attachments={draft.attachments}
          onAttachmentsChange={(attachments) => change({ attachments })}
          disabled={saving}
          message={message}
        />
      </div>
    </Dialog>
  );
}
