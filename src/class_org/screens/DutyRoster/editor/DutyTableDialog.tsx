import { Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { Field } from '#core/kit/Field.tsx';
import { LimitedTextarea } from '#core/kit/LimitedField.tsx';
import { Textarea, TextInput } from '#core/kit/TextInput.tsx';
import { toastError } from '#core/toasts.tsx';
import {
  type DutyRosterGrid,
  LONGEST_DUTY_NAME,
  LONGEST_DUTY_TASK,
  LONGEST_DUTY_TEXT,
  MOST_DUTY_TASKS,
  SHORTEST_DUTY_NAME,
} from '../../../contract/duty-roster.ts';
import { changeDutyLayout, isDutyInUse, renameDutyTasks } from '../../../model/duty/duty-draft.ts';

/** Title, rows and the texts below the table. They reach the draft together. */
export function DutyTableDialog({
  draft,
  open,
  onClose,
  onConfirm,
}: {
  draft: DutyRosterGrid;
  open: boolean;
  onClose: () => void;
  onConfirm: (draft: DutyRosterGrid) => void;
}) {
  const [copy, setCopy] = useState(draft);
  const { tasks, rules, remarks } = copy.layout;

  function rename(task: string, text: string) {
    if (text === task) return;
    if (tasks.includes(text)) toastError('负责内容不能重复');
    else setCopy(renameDutyTasks(copy, (other) => (other === task ? text : other)));
  }

  function remove(task: string) {
    if (isDutyInUse(copy, task)) toastError('请先清空这一行的学生和文字，再删除负责内容');
    else setCopy(changeDutyLayout(copy, { tasks: tasks.filter((other) => other !== task) }));
  }

  function confirm() {
    const name = copy.name.trim();
    const trimmed = tasks.map((task) => task.trim());
    const isComplete = name.length >= SHORTEST_DUTY_NAME && trimmed.every(Boolean);
    if (!isComplete || new Set(trimmed).size < trimmed.length) return toastError('请填写表格标题和不重复的负责内容');
    onConfirm({ ...renameDutyTasks(copy, (task) => task.trim()), name });
    onClose();
  }

  return (
    <Dialog
      open={open}
      onClose={onClose}
      width="lg"
      title="编辑值日表"
      description="修改标题、负责内容和表格底部文字，确认后点击“保存值日表”同步。"
      cancellable
      footer={
        <Button disabled={Math.max(rules.length, remarks.length) > LONGEST_DUTY_TEXT} onClick={confirm}>
          确认修改
        </Button>
      }
    >
      <div className="flex flex-col gap-4">
        <Field label="表格标题">
          <TextInput
            maxLength={LONGEST_DUTY_NAME}
            value={copy.name}
            onChange={(event) => setCopy({ ...copy, name: event.target.value })}
          />
        </Field>
        <section className="flex flex-col gap-2">
          <h3 className="text-small">负责内容（最多 {MOST_DUTY_TASKS} 行）</h3>
          <ol className="grid gap-2 md:grid-cols-2">
            {tasks.map((task, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the text changes with every keystroke, the place stays
              <li key={index} className="flex items-center gap-1.5">
                <span className="w-5 text-right text-ink-3 text-note">{index + 1}</span>
                <TaskField label={`第${index + 1}行负责内容`} value={task} onChange={(text) => rename(task, text)} />
                <IconButton
                  once
                  label={`删除第${index + 1}行`}
                  disabled={tasks.length === 1}
                  onClick={() => remove(task)}
                >
                  <Trash2 />
                </IconButton>
              </li>
            ))}
          </ol>
          <Button
            variant="secondary"
            size="sm"
            className="self-start"
            disabled={tasks.length >= MOST_DUTY_TASKS || tasks.includes('')}
            onClick={() => setCopy(changeDutyLayout(copy, { tasks: [...tasks, ''] }))}
          >
            <Plus />
            添加负责内容
          </Button>
        </section>
        <Field label="值日规章制度">
          <LimitedTextarea
            maxLength={LONGEST_DUTY_TEXT}
            value={rules}
            onValueChange={(text) => setCopy(changeDutyLayout(copy, { rules: text }))}
          />
        </Field>
        <Field label="备注">
          <LimitedTextarea
            maxLength={LONGEST_DUTY_TEXT}
            value={remarks}
            onValueChange={(text) => setCopy(changeDutyLayout(copy, { remarks: text }))}
          />
        </Field>
      </div>
    </Dialog>
  );
}

/** Reports a text when no word is being composed: half a word of pinyin may be the text of another row. */
function TaskField({ label, value, onChange }: { label: string; value: string; onChange: (text: string) => void }) {
  const [composed, setComposed] = useState<string>();
  return (
    <Textarea
      autoFocus={value === ''} // a row that was just added
      aria-label={label}
      rows={1}
      maxLength={LONGEST_DUTY_TASK}
      value={composed ?? value}
      onChange={(event) => {
        const text = event.target.value;
        if ((event.nativeEvent as InputEvent).isComposing) setComposed(text);
        else onChange(text);
      }}
      onCompositionEnd={(event) => {
        setComposed(undefined);
        onChange(event.currentTarget.value);
      }}
      className="min-h-control"
    />
  );
}
