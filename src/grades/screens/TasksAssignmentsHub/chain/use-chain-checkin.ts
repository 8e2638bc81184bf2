import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useLoad } from '#core/request/load.tsx';
import {
  isVersionConflictError,
  listTaskSubmissions,
  recordCheckinSubmission,
  voidCheckinSubmission,
} from '../../../client/checkin-tasks.ts';
import { listClassCheckinTasks } from '../../../client/class-tasks.ts';
import type { CheckinTask, TaskSubmission } from '../../../contract/checkin.ts';
import { isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { type ChainRow, toChainRows } from '../../../model/chain-rows.ts';
import { ChainCheckinWriteQueue, withWish } from '../../../model/chain-write-queue.ts';
import { isSubmissionFilled, nameOf, statsOf, withoutOlder } from '../../../model/task-submissions.ts';
import type { Say } from '../../../parts/use-message.ts';

interface ChainDetail {
  task: CheckinTask;
  submissions: TaskSubmission[];
}

const tasksKey = (classId: string) => ['checkin', 'tasks', classId];
const rowsKey = (taskId: string) => ['checkin', 'chain', taskId];

/** The chain check-ins of a class, the one that is looked at, and what a press on a student's card does. */
export function useChainCheckin(classId: string, say: Say) {
  const queries = useQueryClient();
  const load = useLoad(tasksKey(classId), (signal) => listClassCheckinTasks(classId, signal), classId !== '');
  const tasks = load.data?.filter(isChainCheckinTask) ?? [];
  const [chosen, setChosen] = useState({ classId, taskId: '', isClosed: false, opening: 0 });
  const isClosed = chosen.classId === classId && chosen.isClosed;
  const listed = isClosed ? undefined : (tasks.find(({ id }) => id === chosen.taskId) ?? tasks[0]);

  const taskId = listed?.id ?? '';
  const currentId = useRef('');
  useEffect(() => {
    currentId.current = taskId;
    return () => {
      currentId.current = '';
    };
  }, [taskId]);
  const [queue] = useState(() => createQueue(queries, say, (id) => currentId.current === id));
  const detail = useLoad(
    rowsKey(taskId),
    async (signal) => {
      const { task, submissions } = await listTaskSubmissions(taskId, signal);
      const shown = queries.getQueryData<ChainDetail>(rowsKey(taskId))?.submissions;
      return { task, submissions: queue.mergeSnapshot(taskId, withoutOlder(submissions, shown)) };
    },
    taskId !== '',
  );

  const submissions = detail.data?.submissions;
  const task = listed && (submissions ? { ...listed, stats: statsOf(submissions, isSubmissionFilled) } : listed);

  function tick({ number, submission }: ChainRow) {
    // As it is now: a second press may come before the first one is drawn.
    const shown = queries.getQueryData<ChainDetail>(rowsKey(taskId))?.submissions;
    const row = shown?.find(({ studentId }) => studentId === submission.studentId);
    if (!row || row.status === 'APPROVED') return;
    say(null);
    const studentName = nameOf(row, '该学生');
    queue.enqueue({
      taskId,
      submission: row,
      desiredFilled: !isSubmissionFilled(row),
      recordPayload: {
        name: studentName,
        studentNo: row.student?.studentNo?.trim() || String(number),
        chainNumber: number,
      },
      studentName,
      slotNumber: number,
    });
  }

  const select = (id: string) =>
    setChosen(({ opening }) => ({ classId, taskId: id, isClosed: false, opening: opening + 1 }));

  return {
    load,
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
      queries.setQueryData<CheckinTask[]>(tasksKey(classId), (listed = []) => [made, ...listed]);
      select(made.id);
      return queries.invalidateQueries({ queryKey: tasksKey(classId) });
    },
  };
}

export type ChainCheckin = ReturnType<typeof useChainCheckin>;

function createQueue(queries: QueryClient, say: Say, isTaskCurrent: (taskId: string) => boolean) {
  const show = (taskId: string, studentId: string, change: (row: TaskSubmission) => TaskSubmission) =>
    queries.setQueryData<ChainDetail>(
      rowsKey(taskId),
      (shown) =>
        shown && {
          ...shown,
          submissions: shown.submissions.map((row) => (row.studentId === studentId ? change(row) : row)),
        },
    );
  return new ChainCheckinWriteQueue({
    isTaskCurrent,
    async write({ taskId, desiredFilled, recordPayload }, { studentId, version }) {
      try {
        if (desiredFilled) return await recordCheckinSubmission(taskId, studentId, version, recordPayload);
        return await voidCheckinSubmission(taskId, studentId, version, '教师在打卡中撤销登记');
      } catch (error) {
        // Somebody has ended it meanwhile.
        const isOver = error instanceof Error && error.message.includes('当前任务状态不支持此操作');
        if (isOver && isTaskCurrent(taskId)) void queries.invalidateQueries({ queryKey: ['checkin', 'tasks'] });
        throw error;
      }
    },
    async reconcile(taskId, studentId) {
      const { submissions } = await listTaskSubmissions(taskId);
      return submissions.find((row) => row.studentId === studentId);
    },
    isVersionConflict: isVersionConflictError,
    onOptimistic: ({ taskId, submission, desiredFilled }) =>
      show(taskId, submission.studentId, (row) => withWish(row, desiredFilled)),
    onAuthoritative: (taskId, studentId, confirmed) => show(taskId, studentId, () => confirmed),
    onNotice: (text) => say('good', text),
    onError: (text) => say('bad', text),
  });
}
