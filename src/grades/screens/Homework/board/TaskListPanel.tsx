/*
 * Draws the list of assignments and tasks beside the register, narrowed by two controls. The
 * status chips report to the parent, which hands back `entries` that already fit, while the type
 * tabs narrow those entries again in local state. The resulting rows feed the heading count, the
 * empty notice and the scrolling list. On phones the panel can fold to one button, and choosing a
 * row folds it before the parent hears of the choice. Where `onRemove` is given, a row's delete
 * button takes the place of its status badge on hover or focus.
 */
import { ChevronDown, ClipboardList, FileArchive, FilePenLine, Trash2 } from 'lucide-react';
import { memo, type ReactNode, useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { ProgressBar } from '#core/kit/Progress.tsx';
import { Sheet } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Tabs } from '#core/kit/Tabs.tsx';
import { useGradually } from '#core/kit/use-gradually.ts';
import { usePhone } from '#core/kit/use-phone.ts';
import { useLatest } from '#core/use-latest.ts';
import { TASK_BOARD_FILTERS, type TaskBoardFilter } from '../../../model/task-labels.ts';
import type { TaskEntry } from './task-entries.ts';

/**
 * Keyed by `TaskEntry.icon`, so a new value there needs an icon here, too.
 */
const ICONS = { task: ClipboardList, draft: FilePenLine, archive: FileArchive };

interface TaskListProps {
  /** Those that fit the filter. */
  entries: readonly TaskEntry[];
  /**
   * While true, a status line stands in for the rows, `more` is left out, and a phone does not
   * unfold the list by itself.
   */
  isLoading: boolean;
  filter: TaskBoardFilter;
  onFilter: (filter: TaskBoardFilter) => void;
  /**
   * Undefined when nothing is open. Once loading is over, that also unfolds the list on a phone.
   */
  currentId: string | undefined;
  onSelect: (taskId: string) => void;
  /** Absent for who may only look. */
  onRemove?: (taskId: string) => void;
  /** Below the last one. */
  more?: ReactNode;
}

export const TaskListPanel = memo(function TaskListPanel({
  entries,
  isLoading,
  filter,
  onFilter,
  currentId,
  onSelect,
  onRemove,
  more,
}: TaskListProps) {
  // Kept here and not in the parent, so it outlasts a change of the status filter: with 作业 chosen,
  // another chip still shows assignments only.
  const [type, setType] = useState<'all' | 'assignments' | 'tasks'>('all');
  // Split from entries the status filter has already passed, so the counts on the tabs change with
  // the chips.
  const lists = {
    assignments: entries.filter(({ isAssignment }) => isAssignment),
    tasks: entries.filter(({ isAssignment }) => !isAssignment),
  };
  // Assignments come first, then the other tasks, each group in the order it arrived. The 全部 tab
  // therefore does not keep the mixed order of `entries`.
  const all = [...lists.assignments, ...lists.tasks];
  const rows = type === 'all' ? all : lists[type];
  // Just the drawing of rows uses `shown`. The count in the heading and the empty check read
  // `rows`, so they speak of the whole list however many rows are drawn so far.
  const shown = useGradually(rows);

  // On phones the register comes first, and the list only when it is asked for.
  const isPhone = usePhone();
  const [isUnfolded, setUnfolded] = useState(false);
  // Rows are memoized and take this as a prop: a function made anew on each render would draw
  // every one of them again.
  const choose = useLatest((taskId: string) => {
    // Folding matters on phones alone, since wider screens ignore `isUnfolded`.
    setUnfolded(false);
    onSelect(taskId);
  });
  // Wider screens are always open. On a phone with `isUnfolded` false, a `currentId` of 't1' keeps
  // the list folded, and so does loading. Loaded with no `currentId`, it opens, because there is
  // no register to show instead.
  const isOpen = !isPhone || isUnfolded || (!isLoading && currentId === undefined);
  // Shared by the folded button and the open sheet, so both show the same count, which is the one
  // after the type tab.
  const heading = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block font-semibold text-ink text-lead">作业与任务</span>
        <span className="block text-note">点击列表项查看提交详情</span>
      </span>
      <span className="text-ink-3 text-note/6">{rows.length} 项</span>
    </>
  );
  // Folding takes away the tabs, chips and rows but not this component, so the chosen type is
  // still there when the list unfolds.
  if (!isOpen) {
    return (
      <Sheet aria-label="作业与任务列表">
        <button
          type="button"
          aria-expanded="false"
          onClick={() => setUnfolded(true)}
          className="flex w-full items-center gap-2 px-4 py-3 text-left"
        >
          {heading}
          <ChevronDown />
        </button>
      </Sheet>
    );
  }
  // A flex column that may shrink: the parent sets the greatest height, and `min-h-0` here and on
  // the list lets the rows scroll while heading, tabs and chips stay in place.
  return (
    <Sheet aria-label="作业与任务列表" className="flex min-h-0 flex-col">
      <h2 className="flex items-start px-5 pt-3 font-normal max-md:px-4">{heading}</h2>
      <Tabs
        ariaLabel="作业与任务类型"
        tabs={[
          { value: 'all', label: '全部', count: all.length },
          { value: 'assignments', label: '作业', count: lists.assignments.length },
          { value: 'tasks', label: '任务', count: lists.tasks.length },
        ]}
        value={type}
        onChange={setType}
        className="shrink-0 px-5 max-md:px-4"
      />
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring its own frame */}
      <div
        role="group"
        aria-label="作业与任务状态筛选"
        className="flex shrink-0 flex-wrap gap-1 px-5 py-2.5 max-md:gap-2 max-md:px-4"
      >
        {TASK_BOARD_FILTERS.map((option) => (
          <Chip key={option} pressed={option === filter} onClick={() => onFilter(option)} className="px-2.5!">
            {option}
          </Chip>
        ))}
      </div>
      {isLoading ? (
        <p role="status" className="border-line border-t px-5 py-6 text-center text-ink-3 text-small">
          正在读取作业与任务…
        </p>
      ) : rows.length === 0 ? (
        <div className="border-line border-t px-5 py-6 text-center">
          <p className="font-semibold text-ink text-small">当前筛选下没有内容</p>
          <p className="text-note">调整状态或类型筛选后再试。</p>
        </div>
      ) : (
        <ul className="min-h-0 overflow-y-auto overscroll-contain">
          {shown.map((entry) => (
            <TaskListItem
              key={entry.id}
              entry={entry}
              isCurrent={entry.id === currentId}
              onSelect={choose}
              onRemove={onRemove}
            />
          ))}
        </ul>
      )}
      {more && !isLoading && <div className="border-line border-t px-5 py-2.5 max-md:px-4">{more}</div>}
    </Sheet>
  );
});

/** Remembered, since a term has hundreds: a tick in the register draws only the row of its own task again. */
const TaskListItem = memo(function TaskListItem({
  entry,
  isCurrent,
  onSelect,
  onRemove,
}: { entry: TaskEntry; isCurrent: boolean } & Pick<TaskListProps, 'onSelect' | 'onRemove'>) {
  const Icon = ICONS[entry.icon];
  return (
    // Those out of sight are not laid out.
    <li className="group relative border-line border-t [contain-intrinsic-size:auto_80px] [content-visibility:auto]">
      <button
        type="button"
        aria-current={isCurrent}
        onClick={() => onSelect(entry.id)}
        className={classNames(
          'flex w-full gap-2 px-5 py-2.5 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
          isCurrent ? 'bg-primary-soft shadow-[inset_3px_0_var(--color-primary)]' : 'hover:bg-sunken',
        )}
      >
        <Icon className="mt-1 shrink-0 text-ink-3" />
        <span className="min-w-0 flex-1">
          <span className="flex items-start gap-2">
            <span className="min-w-0 flex-1 break-words font-semibold text-ink">{entry.name}</span>
            <StatusBadge
              tone={entry.isActive ? 'success' : 'muted'}
              className={classNames('mt-px', onRemove && 'group-focus-within:invisible group-hover:invisible')}
            >
              {entry.statusLabel}
            </StatusBadge>
          </span>
          <span className="block text-note">{entry.meta}</span>
          {entry.progressLabel && (
            <span className="mt-0.5 flex items-center gap-2 text-note">
              <ProgressBar percent={entry.progressPercent} label="完成进度" className="h-1!" />
              <span className="shrink-0">{entry.progressLabel}</span>
            </span>
          )}
        </span>
      </button>
      {onRemove && (
        <IconButton
          once
          label={`删除${entry.name}`}
          size="icon-sm"
          onClick={() => onRemove(entry.id)}
          className={classNames(
            'absolute! top-1.5 right-3.5 not-group-hover:not-group-focus-within:invisible',
            isCurrent && 'pointer-coarse:visible!',
          )}
        >
          <Trash2 />
        </IconButton>
      )}
    </li>
  );
});
