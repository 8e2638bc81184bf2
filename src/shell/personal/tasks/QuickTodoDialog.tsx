import { type SyntheticEvent, useState } from 'react';
import { Chip } from '#core/kit/Chip.tsx';
import { DateInput } from '#core/kit/DateInput.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import { TextInput } from '#core/kit/TextInput.tsx';
import { messageOf } from '#core/request/errors.ts';
import { addCalendarDays, todayIsoDate } from '#core/time/school-dates.ts';
import { parseDuePhrase } from './due-phrase.ts';
import { defaultTaskCategory, newPersonalTaskId, personalTaskLimits } from './personal-task.ts';
import type { NewPersonalTask } from './personal-tasks.ts';
import { TaskDialog, type TaskDraft } from './TaskDialog.tsx';

/**
 * A chip sets the category in any case but fills the title only when that is empty, so it never
 * overwrites typed text. It looks pressed by category alone, whatever the title says.
 */
const todoInspirationChips = [
  { label: '复核考勤', category: '考勤' },
  { label: '录入成绩', category: '成绩' },
  { label: '布置作业', category: '作业' },
  { label: '家长沟通', category: '家校' },
  { label: '班务整理', category: '班务' },
  { label: '班级会议', category: '会议' },
];

/**
 * Without dueOn, so that merging this over a draft after a save clears the other fields and leaves
 * the day alone.
 */
const emptyDraft: Omit<TaskDraft, 'dueOn'> = {
  title: '',
  category: defaultTaskCategory,
  priority: 'P2',
  remark: '',
  attachments: [],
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
  // defaultDate counts only at the first render. While this component stays mounted, a later
  // defaultDate does not move the day of the draft.
  const [draft, setDraft] = useState<TaskDraft>({ ...emptyDraft, dueOn: defaultDate });
  /** What of the title was taken for the due day. */
  const [duePhrase, setDuePhrase] = useState<string | null>(null);
  // Empty means no class. It lives outside the draft because a class is no field of TaskDialog; it
  // joins the task only on save.
  const [classId, setClassId] = useState('');
  // Merges into the latest state, not the rendered one, so that two changes before the next render
  // don't undo each other.
  const change = (changes: Partial<TaskDraft>) => setDraft((before) => ({ ...before, ...changes }));
  const today = todayIsoDate();

  /** Half a word of an input method is no due day yet, and must not be taken out of the field. */
  function typeTitle(event: SyntheticEvent<HTMLInputElement>) {
    // Serves both the input's change and the end of a composition, so the same text may pass
    // through here twice.
    const text = event.currentTarget.value;
    // While an input method is composing, the text goes into the field as it is. The
    // compositionend event then counts as finished, and its call is the one that parses the
    // completed word.
    const isComposing = event.type !== 'compositionend' && (event.nativeEvent as InputEvent).isComposing;
    const phrase = isComposing ? null : parseDuePhrase(text, today);
    // On 2026-09-02, "明天 交材料" gives the title "交材料" and the due day 2026-09-03. With no day found,
    // the raw text is kept instead of phrase.title: the parser trims, so a blank just typed
    // between two words would vanish.
    change(phrase?.dueOn ? { title: phrase.title, dueOn: phrase.dueOn } : { title: text });
    // Further typing without a day phrase takes the hint away, but the due day found earlier stays
    // in the draft.
    setDuePhrase(phrase?.matchedText ?? null);
  }

  return (
    <TaskDialog
      open={open}
      title="快捷创建待办"
      description="个人待办先保存在当前设备；点击“提交云端”后同步到其他设备"
      saveLabel="保存到本地"
      draft={draft}
      onDraftChange={change}
      onSave={async (task) => {
        // The class is looked up by id at save time, so no choice, or a class that has left the
        // list, gives null for both its id and its name.
        const chosenClass = classes.find(({ id }) => id === classId);
        // Awaited so that a rejection skips the two resets below and travels on to TaskDialog,
        // which then doesn't close.
        await onCreate({
          ...task,
          id: newPersonalTaskId(),
          classId: chosenClass?.id ?? null,
          className: chosenClass?.name ?? null,
        });
        change(emptyDraft);
        setDuePhrase(null);
      }}
      failureText={(error) =>
        `${messageOf(error, '保存失败，待办仍保留在当前设备')}。待办已保留在当前设备，稍后可重试同步。`
      }
      onClose={() => onOpenChange(false)}
    >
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
      <Field label="待办名称" required hint={duePhrase && `已识别截止日期：${duePhrase}，可在下方修改`}>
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
            <DateInput value={draft.dueOn} onChange={(dueOn) => change({ dueOn })} />
          </Field>
          <div className="-ml-1 flex gap-2">
            {['今天', '明天'].map((label, days) => (
              <button
                key={label}
                type="button"
                onClick={() => change({ dueOn: addCalendarDays(today, days) })}
                className="h-small px-1 text-primary text-small hover:text-primary-strong"
              >
                {label}
              </button>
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
    </TaskDialog>
  );
}
