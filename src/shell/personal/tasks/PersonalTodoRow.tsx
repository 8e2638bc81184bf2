import { Check, Paperclip, TriangleAlert } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import {
  formatDueLabel,
  type PersonalTask,
  type PersonalTaskPriority,
  personalTaskPriorityLabels,
} from './personal-task.ts';

/**
 * Colours of the box while the task is open; a completed one is grey whatever its priority.
 */
const boxColors: Record<PersonalTaskPriority, string> = {
  P1: 'border-bad text-bad hover:bg-bad/15',
  P2: 'border-warn text-warn hover:bg-warn/15',
  P3: 'border-good text-good hover:bg-good/15',
};

/** The whole row opens the task; only its box completes it, or takes that back. */
export function PersonalTodoRow({
  task,
  completed,
  overdue,
  onComplete,
  onReopen,
  onOpen,
}: {
  task: PersonalTask;
  /**
   * Decides the callback of the box as well as its look: true calls `onReopen`, false
   * `onComplete`.
   */
  completed: boolean;
  /**
   * Worked out by the caller. When true, the warning stands in place of the due date.
   */
  overdue: boolean;
  onComplete: (task: PersonalTask) => void;
  onReopen: (task: PersonalTask) => void;
  /**
   * Left out, the text button is disabled, while the box still works.
   */
  onOpen?: (task: PersonalTask) => void;
}) {
  const { title, priority, attachments } = task;
  return (
    <li className="relative -mx-2 flex gap-2.5 rounded-control px-2 py-1.5 transition-colors hover:bg-sunken">
      <button
        type="button"
        aria-label={`${completed ? '取消完成' : '标记完成'}：${title}，${personalTaskPriorityLabels[priority]}`}
        onClick={() => (completed ? onReopen : onComplete)(task)}
        // Above the button that covers the row, and with room around it for a finger.
        className={classNames(
          'relative z-1 mt-0.5 grid size-4.5 shrink-0 place-items-center rounded-stamp border-[1.5px] transition-colors before:absolute before:-inset-2.5 max-md:before:-inset-3',
          completed ? 'border-field bg-field text-sheet' : boxColors[priority],
        )}
      >
        {completed ? <Check className="size-3.5" strokeWidth={2.6} /> : null}
      </button>
      <button
        type="button"
        disabled={!onOpen}
        onClick={() => onOpen?.(task)}
        className="min-w-0 flex-1 text-left after:absolute after:inset-0 after:rounded-control focus-visible:outline-none focus-visible:after:outline-2 focus-visible:after:outline-focus"
      >
        <span className={classNames('block truncate text-body', completed ? 'text-ink-3 line-through' : 'text-ink')}>
          {title}
        </span>
        <span className="flex items-center gap-1 text-ink-3 text-note">
          {overdue ? (
            <span className="flex shrink-0 items-center gap-0.5 text-bad">
              <TriangleAlert className="size-3" />
              逾期
            </span>
          ) : (
            <span className="shrink-0">截止 {formatDueLabel(task.dueOn)}</span>
          )}
          <span aria-hidden="true">·</span>
          <span className="truncate">{[task.className ?? '个人待办', task.remark].filter(Boolean).join(' · ')}</span>
          {attachments.length > 0 ? (
            <>
              <span aria-hidden="true">·</span>
              <span className="flex shrink-0 items-center gap-0.5">
                <Paperclip role="img" aria-label={`${attachments.length} 个附件`} className="size-3" />
                {attachments.length}
              </span>
            </>
          ) : null}
        </span>
      </button>
    </li>
  );
}
