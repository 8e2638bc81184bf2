/*
 * Keeps the students of one task in the query cache and writes a teacher's ticks in a chain
 * check-in to the service. A tick is worked out from the cached rows and put into a write queue,
 * which reports back through callbacks: first the wish, then the confirmed row, both laid over the
 * same cache entry. A list read meanwhile is merged with what is shown, so that it cannot undo a
 * newer row. The exported helpers change that entry from elsewhere and do nothing while it is
 * empty.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { answerOrRest } from '#core/page/before-leaving.ts';
import { isVersionConflictError } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { listTaskSubmissions, recordCheckinSubmission, voidCheckinSubmission } from '../client/checkin-tasks.ts';
import type { PressedStudent } from '../client/state-presses.ts';
import type { CheckinTask, TaskSubmission } from '../contract/checkin.ts';
import { toChainRows } from '../model/chain-rows.ts';
import { ChainCheckinWriteQueue, type CheckinIntent, withWish } from '../model/chain-write-queue.ts';
import { isSubmissionFilled, nameOf, withoutOlder } from '../model/task-submissions.ts';
import type { Say } from './use-message.ts';

interface TaskRows {
  task: CheckinTask;
  submissions: TaskSubmission[];
}

export const taskRowsKey = (taskId: string) => ['checkin', 'task', taskId];

export const shownRows = (queries: QueryClient, taskId: string) =>
  queries.getQueryData<TaskRows>(taskRowsKey(taskId))?.submissions;

export const changeTask = (queries: QueryClient, task: CheckinTask) =>
  queries.setQueryData<TaskRows>(taskRowsKey(task.id), (shown) => shown && { ...shown, task });

/**
 * What `change` returns is laid over the one student's row; the other rows stay the same objects.
 * It also gets the cached task, since a row alone does not tell its kind.
 */
export function changeRow(
  queries: QueryClient,
  { taskId, studentId }: PressedStudent,
  change: (row: TaskSubmission, task: CheckinTask) => Partial<TaskSubmission>,
) {
  queries.setQueryData<TaskRows>(
    taskRowsKey(taskId),
    (shown) =>
      shown && {
        ...shown,
        submissions: shown.submissions.map((row) =>
          row.studentId === studentId ? { ...row, ...change(row, shown.task) } : row,
        ),
      },
  );
}

/** A task's students, wherever they are shown. `tick` records in a chain check-in that one has confirmed, or takes it back. */
export function useTaskRows(taskId: string, say: Say) {
  const queries = useQueryClient();
  // Empty while no task is shown: the cleanup clears it on leaving and before the next task is
  // set.
  const currentId = useRef('');
  useEffect(() => {
    currentId.current = taskId;
    return () => {
      currentId.current = '';
    };
  }, [taskId]);
  // Made once per mount, so the queue keeps the `say` of the first render, which therefore has to
  // be stable, as that of `useMessage` is. The current task is asked for through the ref, because
  // a captured `taskId` would stay the first one.
  const [ticks] = useState(() => createTicks(queries, say, (id) => currentId.current === id));
  const load = useLoad(
    taskRowsKey(taskId),
    async (signal) => {
      const { task, submissions } = await listTaskSubmissions(taskId, signal);
      // The shown rows are fetched after the await, so a tick confirmed during the reading is seen
      // here.
      return { task, submissions: ticks.mergeSnapshot(taskId, withoutOlder(submissions, shownRows(queries, taskId))) };
    },
    taskId !== '',
  );

  function tick({ studentId }: Pick<TaskSubmission, 'studentId'>) {
    // As it is now: a second press may come before the first one is drawn.
    const rows = toChainRows(shownRows(queries, taskId) ?? []);
    const pressed = rows.find(({ submission }) => submission.studentId === studentId);
    // An approved row counts as filled, so without this stop a press would ask to void it.
    if (!pressed || pressed.submission.status === 'APPROVED') return;
    say(null);
    const { number, submission } = pressed;
    const studentName = nameOf(submission, '该学生');
    // The wish is the opposite of the cached state: two quick presses ask for filled, then for not
    // filled. Without a student number the chain number stands in, 7 going out as '7'.
    ticks.enqueue({
      taskId,
      submission,
      desiredFilled: !isSubmissionFilled(submission),
      recordPayload: {
        name: studentName,
        studentNo: submission.student?.studentNo?.trim() || String(number),
        chainNumber: number,
      },
      studentName,
      slotNumber: number,
    });
  }

  return { load, tick };
}

const send = (
  { taskId, desiredFilled, recordPayload }: CheckinIntent,
  { studentId, version }: Pick<TaskSubmission, 'studentId' | 'version'>,
) =>
  desiredFilled
    ? recordCheckinSubmission(taskId, studentId, version, recordPayload)
    : voidCheckinSubmission(taskId, studentId, version, '教师在打卡中撤销登记');

function createTicks(queries: QueryClient, say: Say, isTaskCurrent: (taskId: string) => boolean) {
  const ticks: ChainCheckinWriteQueue = new ChainCheckinWriteQueue({
    isTaskCurrent,
    async write(intent, { studentId, version }) {
      const { taskId } = intent;
      // Sends the last wish if it differs from the one under way. That write is expected to raise
      // the version by one, so after a write with version 4 this goes out with 5; its failure is
      // swallowed.
      const sendLast = () => {
        const last = ticks.latestIntent(taskId, studentId);
        if (last && last.desiredFilled !== intent.desiredFilled)
          send(last, { studentId, version: version + 1 }).catch(() => {});
      };
      try {
        return await answerOrRest(send(intent, { studentId, version }), sendLast);
      } catch (error) {
        // Somebody has ended it meanwhile.
        const isOver = error instanceof Error && error.message.includes('当前任务状态不支持此操作');
        // This prefix covers the task lists of every class, but not the rows kept under 'task'.
        // The error is thrown on, so the queue still learns of the failure.
        if (isOver && isTaskCurrent(taskId)) void queries.invalidateQueries({ queryKey: ['checkin', 'tasks'] });
        throw error;
      }
    },
    // There is no reading of a single row here: the whole list is read, and a student who has left
    // it gives undefined.
    async reconcile(taskId, studentId) {
      const { submissions } = await listTaskSubmissions(taskId);
      return submissions.find((row) => row.studentId === studentId);
    },
    isVersionConflict: isVersionConflictError,
    onOptimistic: ({ taskId, submission: { studentId }, desiredFilled }) =>
      changeRow(queries, { taskId, studentId }, (row) => withWish(row, desiredFilled)),
    onAuthoritative: (taskId, studentId, confirmed) => changeRow(queries, { taskId, studentId }, () => confirmed),
    onNotice: (text) => say('good', text),
    onError: (text) => say('bad', text),
  });
  return ticks;
}
