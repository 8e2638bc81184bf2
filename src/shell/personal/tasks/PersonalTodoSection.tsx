import { ChevronDown, Plus, Undo2 } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { isComposing } from '#core/kit/is-composing.ts';
import { once } from '#core/kit/once.ts';
import { TextInput } from '#core/kit/TextInput.tsx';
import { afterPress } from '#core/page/after-press.ts';
import { messageOf } from '#core/request/errors.ts';
import { PersonalTodoRow } from './PersonalTodoRow.tsx';
import { type PersonalTask, personalTaskLimits } from './personal-task.ts';

/** The todos of one scope. It shows what it is given and tells what the teacher does. */
export function PersonalTodoSection({
  tasks,
  completedTasks,
  pendingTasks,
  today,
  scopeLabel = '今天',
  notice,
  inlineCreate = true,
  onCreate,
  onOpen,
  onComplete,
  onUndo,
  onReopen,
}: {
  /**
   * Shown in the order given; nothing is sorted here.
   */
  tasks: readonly PersonalTask[];
  completedTasks: readonly PersonalTask[];
  /** Marked as done a moment ago; this can still be undone. */
  pendingTasks: readonly PersonalTask[];
  /**
   * Compared with `dueOn` as text, so both need the same form, with the year first and padded
   * numbers: '09' sorts before '10', but '9' after it. A task due today isn't overdue.
   */
  today: string;
  /**
   * Begins the sentence for an empty list, which appears when there is no `notice`.
   */
  scopeLabel?: string;
  /** Shown in place of "nothing to do" as long as nobody knows that. */
  notice?: ReactNode;
  /** Without it `onCreate` gets an empty title and asks for one itself. */
  inlineCreate?: boolean;
  /**
   * A rejection is shown under the add box. With `inlineCreate` off the result is dropped, so the
   * caller has to report a failure itself.
   */
  onCreate: (title: string) => void | Promise<void>;
  /** Without it a row can't be opened. */
  onOpen?: (task: PersonalTask) => void;
  onComplete: (task: PersonalTask) => void;
  onUndo: (taskId: string) => void;
  onReopen: (task: PersonalTask) => void;
}) {
  const headingId = useId();
  const [isAdding, setAdding] = useState(false);
  // Kept here and not in `AddBox`, which is unmounted on closing and would lose the text.
  const [title, setTitle] = useState('');
  const [showsCompleted, setShowsCompleted] = useState(false);
  // Takes the focus on Escape, so that the keyboard isn't left without a place when the input
  // disappears.
  const createButton = useRef<HTMLButtonElement>(null);
  // Shared by both lists: each row picks between completing and reopening by its own `completed`.
  const rowActions = { onComplete, onReopen, onOpen };

  return (
    <section aria-labelledby={headingId}>
      <header className="flex items-center justify-between">
        <h3 id={headingId} className="font-semibold text-ink text-small">
          个人待办
        </h3>
        <Button
          ref={createButton}
          variant="ghost"
          size="sm"
          className="-mr-2.5"
          // The open box keeps the focus, and so stays open.
          onMouseDown={(event) => isAdding && event.preventDefault()}
          onClick={() => (inlineCreate ? setAdding(true) : void onCreate(''))}
        >
          <Plus />
          新建
        </Button>
      </header>
      {isAdding ? (
        <AddBox
          title={title}
          onTitleChange={setTitle}
          onCreate={onCreate}
          // At once, the rows would move up from under the press that ends the typing.
          onClose={() => afterPress(() => setAdding(false))}
          onCancel={() => {
            // Escape discards the text, unlike a mere loss of focus. Focusing the button then
            // blurs the input, and `onClose` follows from that; no `setAdding` is needed here.
            setTitle('');
            createButton.current?.focus();
          }}
        />
      ) : null}
      {pendingTasks.length > 0 ? (
        <div role="status" className="my-1 rounded-control bg-good-soft px-3 py-2 text-good text-note">
          已标记完成，5 秒内可撤销
          {pendingTasks.map((task) => (
            <button
              key={task.id}
              type="button"
              onClick={once(() => onUndo(task.id))}
              className="flex max-w-full items-center gap-1 font-semibold text-small hover:underline max-md:min-h-10"
            >
              <Undo2 className="size-3.5" />
              <span className="truncate">撤销「{task.title}」</span>
            </button>
          ))}
        </div>
      ) : null}
      {tasks.length > 0 ? (
        <ul>
          {tasks.map((task) => (
            <PersonalTodoRow key={task.id} task={task} completed={false} overdue={task.dueOn < today} {...rowActions} />
          ))}
        </ul>
      ) : (
        <div className="py-1.5 text-ink-3 text-small">{notice ?? `${scopeLabel}没有个人待办，新增一项开始记录。`}</div>
      )}
      {completedTasks.length > 0 ? (
        <>
          <button
            type="button"
            aria-expanded={showsCompleted}
            onClick={() => setShowsCompleted(!showsCompleted)}
            className="flex min-h-small items-center gap-1 text-ink-2 text-small hover:text-ink"
          >
            已完成 {completedTasks.length} 项
            <ChevronDown className={classNames('size-3.5 transition-transform', showsCompleted && 'rotate-180')} />
          </button>
          {showsCompleted ? (
            <ul>
              {completedTasks.map((task) => (
                <PersonalTodoRow key={task.id} task={task} completed overdue={false} {...rowActions} />
              ))}
            </ul>
          ) : null}
        </>
      ) : null}
    </section>
  );
}

/** One task after the other, each with Enter. What was typed and not saved waits for the next opening. */
function AddBox({
  title,
  onTitleChange,
  onCreate,
  onClose,
  onCancel,
}: {
  title: string;
  onTitleChange: (title: string) => void;
  onCreate: (title: string) => void | Promise<void>;
  /**
   * Called on blur, for whatever reason the focus goes.
   */
  onClose: () => void;
  /** Moves the focus away, which closes the box. */
  onCancel: () => void;
}) {
  // Belongs to this opening of the box: closed and opened again, it starts without an error,
  // though the title is still there.
  const [message, setMessage] = useState('');
  const hintId = useId();

  async function save() {
    // Trimmed before it is cut, so blanks in front don't use up the permitted length.
    const wanted = title.trim().slice(0, personalTaskLimits.title);
    // Enter on an empty or blank title does nothing, and the box stays open.
    if (!wanted) return;
    try {
      // The title is cleared after this has succeeded. If it throws, the text stays in the input
      // for another Enter.
      await onCreate(wanted);
      onTitleChange('');
      setMessage('');
    } catch (error) {
      // Caught here because `onKeyDown` doesn't wait for `save`: an error let through would reach
      // nobody.
      setMessage(messageOf(error, '保存失败，请稍后重试'));
    }
  }

  function onKeyDown(event: KeyboardEvent) {
    // While an input method is composing, Enter confirms the characters and Escape drops them;
    // neither may save or close.
    if (isComposing(event)) return;
    if (event.key === 'Enter') void save();
    if (event.key === 'Escape') onCancel();
  }

  return (
    <div className="py-1.5">
      <TextInput
        autoFocus
        aria-label="添加任务"
        aria-describedby={hintId}
        placeholder="添加任务"
        maxLength={personalTaskLimits.title}
        value={title}
        onChange={(event) => onTitleChange(event.target.value)}
        onKeyDown={onKeyDown}
        onBlur={onClose}
      />
      <p id={hintId} className="mt-1 text-ink-3 text-note">
        回车保存
      </p>
      {message ? (
        <p role="alert" className="text-bad text-note">
          {message}
        </p>
      ) : null}
    </div>
  );
}
