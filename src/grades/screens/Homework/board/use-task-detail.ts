/*
 * Joins a listed task with its students' rows and handles a press on a student. The rows live in
 * the query cache: a press changes them there, the stats are counted from them again, and so list
 * and detail follow without a new read. Chain check-ins go through `tick`, other tasks through one
 * press handler, which reports success and failure by `say`.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { hasStatus, isVersionConflictError, messageOf } from '#core/request/errors.ts';
import { homeworkStatusBadge } from '#roster/model/homework-status.ts';
import { answerStatePresses, type PressedStudent } from '../../../client/state-presses.ts';
import type { AssignmentStateResult, CheckinTask, TaskSubmission } from '../../../contract/checkin.ts';
import { isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { namesOf, stateOf, statsOf } from '../../../model/task-submissions.ts';
import type { Say } from '../../../parts/use-message.ts';
import { changeRow, shownRows, taskRowsKey, useTaskRows } from '../../../parts/use-task-rows.ts';

/** A task with its students, and what a press on one of them does. */
export function useTaskDetail(listed: CheckinTask | undefined, say: Say) {
  const queries = useQueryClient();
  const taskId = listed?.id ?? '';
  const { load, tick } = useTaskRows(taskId, say);
  // Made once by the state initializer, with the first render's `queries` and `say`, so that what
  // the handler remembers of presses under way is not lost on a render.
  const [press] = useState(() => answerPresses(queries, say));
  const submissions = load.data?.submissions;
  const read = load.data?.task;
  // Of the task in the list and the one read with its students the newer counts: a task may have started meanwhile.
  const newest = read && listed && read.version > listed.version ? read : listed;
  // Until the students are read, the stats are those that came with the task.
  const task = useMemo(() => {
    if (!newest || !submissions) return newest;
    return { ...newest, stats: statsOf(submissions, (row) => stateOf(newest, row) === 'COMPLETED') };
  }, [newest, submissions]);
  return {
    load,
    submissions,
    task,
    // The state handed on is the one on screen at the time of the press.
    press(row: TaskSubmission) {
      if (!task) return;
      if (isChainCheckinTask(task)) return tick(row);
      say(null);
      press({ taskId: task.id, studentId: row.studentId }, stateShown(task, row));
    },
    // Writes fields that are already saved into the student's row, without going through `press`.
    show: (row: PressedStudent, saved: Partial<TaskSubmission>) => changeRow(queries, row, () => saved),
  };
}

/**
 * The status depends on task and row together, while version and remark are the row's own. Both
 * the press and the cache update use this, so they start from the same state.
 */
const stateShown = (task: CheckinTask, row: TaskSubmission): AssignmentStateResult => ({
  status: stateOf(task, row),
  version: row.assignmentVersion,
  remark: row.remark,
});

function answerPresses(queries: QueryClient, say: Say) {
  // Undefined if the task's rows are not in the cache or the student is not among them. The
  // handlers below take that as the sign to stay silent.
  const nameOfStudent = ({ taskId, studentId }: PressedStudent) =>
    namesOf(shownRows(queries, taskId) ?? []).get(studentId);
  return answerStatePresses({
    change: (pressed, update) =>
      changeRow(queries, pressed, (row, task) => {
        // `update` works on the result's field names, so they are turned back into those of the
        // row.
        const { status, version, remark } = update(stateShown(task, row));
        return { assignmentStatus: status, assignmentVersion: version, remark };
      }),
    onSaved(pressed, status) {
      const name = nameOfStudent(pressed);
      // Nobody needs to hear of a task that is no longer shown.
      if (name) say('good', `已将 ${name} 标记为${homeworkStatusBadge(status).label}。`);
    },
    async onFailed(pressed, error) {
      if (!nameOfStudent(pressed)) return;
      if (!isVersionConflictError(error)) {
        say('bad', messageOf(error, '作业状态更新失败，请稍后重试'));
        // Somebody may have ended the task.
        const isOver = hasStatus(error, 409);
        // Reading the rows again brings the task with them, and with it a changed status.
        if (isOver) void queries.invalidateQueries({ queryKey: taskRowsKey(pressed.taskId) });
        return;
      }
      try {
        // By default `refetchQueries` swallows failures. `throwOnError` is what leads to the
        // `catch`, and without it the message below would claim a refresh that did not happen.
        await queries.refetchQueries({ queryKey: taskRowsKey(pressed.taskId) }, { throwOnError: true });
        say('bad', '该学生状态已被其他窗口更新，已刷新当前数据。');
      } catch (failure) {
        say('bad', messageOf(failure, '状态已被更新，刷新失败，请重试'));
      }
    },
  });
}
