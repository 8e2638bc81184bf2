/*
 * Reads a class's tasks into the query cache, first those of the term and, once asked for, the
 * whole list. Both lie under one key prefix, so a change to the listed tasks reaches the two of
 * them. Callers get one list and need not know which it is.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { listTermTasks } from '../client/checkin-tasks.ts';
import { listClassCheckinTasks } from '../client/class-tasks.ts';
import type { CheckinTask, ClassTaskList } from '../contract/checkin.ts';

const NONE: CheckinTask[] = [];

/** Of every list of the class's tasks that was read. */
export const tasksKey = (classId: string) => ['checkin', 'tasks', classId];

/**
 * A list without data yet stays undefined, and `change` is not called for it.
 */
export const changeListedTasks = (
  queries: QueryClient,
  classId: string,
  change: (tasks: CheckinTask[]) => CheckinTask[],
) =>
  queries.setQueriesData<ClassTaskList>(
    { queryKey: tasksKey(classId) },
    (list) => list && { ...list, items: change(list.items) },
  );

/** The tasks of a class: those of the present term, and all that it ever had once they are asked for. */
export function useClassTaskList(classId: string) {
  const queries = useQueryClient();
  const [wholeOf, setWholeOf] = useState('');
  // Comparing ids, where a flag would stay set, makes another class begin with its term list.
  const isWhole = classId !== '' && wholeOf === classId;
  const ofTerm = useLoad([...tasksKey(classId), 'term'], (signal) => listTermTasks(classId, signal), classId !== '');
  const whole = useLoad(
    [...tasksKey(classId), 'whole'],
    async (signal) => ({ items: await listClassCheckinTasks(classId, signal), hasEarlier: false }),
    isWhole,
  );
  // Until the whole list has arrived, the term's tasks stay in sight.
  const list = (isWhole && whole.data) || ofTerm.data;
  return {
    load: isWhole ? whole : ofTerm,
    tasks: list?.items ?? NONE,
    isRead: list !== undefined,
    hasEarlier: list?.hasEarlier ?? false,
    readEarlier: () => setWholeOf(classId),
    change: (change: (tasks: CheckinTask[]) => CheckinTask[]) => changeListedTasks(queries, classId, change),
  };
}
