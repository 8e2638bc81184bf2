import { useMemo, useState } from 'react';
import { useSession } from '#core/session/session.ts';
import { useClock } from '#core/time/use-clock.ts';
import type { CheckinTask } from '../../../contract/checkin.ts';
import {
  isInFilter,
  latestCreatedTask,
  latestStart,
  startedBy,
  type TaskBoardFilter,
} from '../../../model/task-labels.ts';
import { useClassTaskList } from '../../../parts/use-class-task-list.ts';

/** `isHeld`: it stays also when it no longer fits the filter, until the teacher turns to something else. */
type Selection = { classId: string; taskId?: string; isHeld?: boolean; isClosed?: boolean };

/** The tasks of a class, the filter over them, and the one that is looked at. */
export function useClassTasks(classId = '') {
  const { session } = useSession();
  const list = useClassTaskList(classId);
  const [filter, setFilter] = useState<TaskBoardFilter>('进行中');
  const [kept, setSelection] = useState<Selection>({ classId });

  const { tasks: read } = list;
  const start = useClock((now) => latestStart(read, now));
  const tasks = useMemo(() => read.map((task) => startedBy(task, start)), [read, start]);
  const shown = useMemo(() => tasks.filter((task) => isInFilter(task, filter)), [tasks, filter]);
  const selection = kept.classId === classId ? kept : { classId };

  function selectedTask(): CheckinTask | undefined {
    if (selection.isClosed) return undefined;
    const chosen = (selection.isHeld ? tasks : shown).find(({ id }) => id === selection.taskId);
    return chosen ?? (session && latestCreatedTask(shown));
  }
  const selected = selectedTask();
  // What was opened by itself stays open when a newer task arrives.
  if (selected && selected.id !== selection.taskId) setSelection({ classId, taskId: selected.id });

  return {
    list,
    /** Only tasks that are over may be missing in the list. */
    hasEarlier: list.hasEarlier && (filter === '已结束' || filter === '全部'),
    shown,
    selected,
    filter,
    changeFilter(next: TaskBoardFilter) {
      setFilter(next);
      setSelection({ classId, taskId: selected?.id });
    },
    select: (taskId: string) => setSelection({ classId, taskId }),
    /** What is open stays open, whatever becomes of it. */
    hold: () => setSelection((present) => ({ ...present, isHeld: true })),
    close: () => setSelection({ classId, isClosed: true }),
  };
}

export type ClassTasks = ReturnType<typeof useClassTasks>;
