import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { CheckinTask } from '../../../contract/checkin.ts';
import { isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { toChainRows } from '../../../model/chain-rows.ts';
import { isSubmissionFilled, statsOf } from '../../../model/task-submissions.ts';
import { tasksKey, useClassTaskList } from '../../../parts/use-class-task-list.ts';
import type { Say } from '../../../parts/use-message.ts';
import { useTaskRows } from '../../../parts/use-task-rows.ts';

/** The chain check-ins of a class, the one that is looked at, and what a press on a student's card does. */
export function useChainCheckin(classId: string, say: Say) {
  const queries = useQueryClient();
  const list = useClassTaskList(classId);
  const tasks = list.tasks.filter(isChainCheckinTask);
  const [chosen, setChosen] = useState({ classId, taskId: '', isClosed: false, opening: 0 });
  const isClosed = chosen.classId === classId && chosen.isClosed;
  const listed = isClosed ? undefined : (tasks.find(({ id }) => id === chosen.taskId) ?? tasks[0]);

  const { load: detail, tick } = useTaskRows(listed?.id ?? '', say);
  const submissions = detail.data?.submissions;
  const task = listed && (submissions ? { ...listed, stats: statsOf(submissions, isSubmissionFilled) } : listed);

  const select = (id: string) =>
    setChosen(({ opening }) => ({ classId, taskId: id, isClosed: false, opening: opening + 1 }));

  return {
    list,
    tasks: tasks.map((other) => (task && other.id === task.id ? task : other)),
    task,
    rows: toChainRows(submissions ?? []),
    detail,
    tick,
    /** Another one each time that the teacher opens a check-in, be it the same. */
    opening: chosen.opening,
    select,
    close: () => setChosen({ ...chosen, classId, taskId: '', isClosed: true }),
    reload() {
      setChosen({ ...chosen, isClosed: false });
      return queries.invalidateQueries({ queryKey: ['checkin'] });
    },
    /** Opens a check-in that was just made: it is in the list before that is read again. */
    open(made: CheckinTask) {
      list.change((others) => [made, ...others]);
      select(made.id);
      return queries.invalidateQueries({ queryKey: tasksKey(classId) });
    },
  };
}

export type ChainCheckin = ReturnType<typeof useChainCheckin>;
