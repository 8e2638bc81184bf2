/*
 * Changes the status of a task or deletes it, then brings the cached data in line. `move` and
 * `remove` check the version first and hand their steps to `change`, which marks the task as being
 * worked on, clears the old message and reports a failure. After a success the list is changed at
 * once and then read again from the service.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { isVersionConflictError, messageOf } from '#core/request/errors.ts';
import { changeCheckinTaskStatus, deleteCheckinTask, hasValidVersion } from '../../../client/checkin-tasks.ts';
import { trackHomeworkPublished } from '../../../client/published-homework.ts';
import type { CheckinTask, TaskTransition } from '../../../contract/checkin.ts';
import { isChainCheckinTask } from '../../../model/chain-checkin.ts';
import { tasksKey } from '../../../parts/use-class-task-list.ts';
import type { Say } from '../../../parts/use-message.ts';
import { changeTask, taskRowsKey } from '../../../parts/use-task-rows.ts';
import type { ClassTasks } from './use-class-tasks.ts';

/**
 * Is given the task as the service returned it after the move, not the one that was pressed.
 */
function noticeOf(transition: TaskTransition, task: CheckinTask): string {
  const { taskType, notifyStudents } = task;
  if (transition === 'publish') return '任务已发布。';
  if (transition === 'withdraw') return '任务已撤回，学生端已停止显示。';
  // The other teachers hear of the end of an ordinary task, where its maker asked for it.
  const isTold = taskType === 'TASK' && !isChainCheckinTask(task) && notifyStudents;
  if (transition === 'end') return isTold ? '任务已提交，已发送消息并停止继续登记。' : '任务已提交，已停止继续登记。';
  // Reached by every transition not named above.
  return `${taskType === 'ASSIGNMENT' ? '作业登记已提交' : '任务已归档'}，历史记录仍可查看。`;
}

/** Moves tasks through their life, and removes them. */
export function useTaskActions(classId: string, board: ClassTasks, say: Say) {
  const queries = useQueryClient();
  const [workingId, setWorkingId] = useState<string>();

  // Never rejects on a failure of `steps`, so callers may leave the promise alone.
  // `fallbackMessage` is for errors that bring no message of their own.
  async function change(task: CheckinTask, steps: () => Promise<void>, fallbackMessage: string) {
    setWorkingId(task.id);
    say(null);
    try {
      await steps();
    } catch (error) {
      say('bad', messageOf(error, fallbackMessage));
      // Other errors change nothing on the board. The `finally` below still runs on this return.
      if (!isVersionConflictError(error)) return;
      // So that the next try knows what somebody else has done, and still means the same task.
      board.hold();
      // Not awaited, so the task is released at once. The short key matches every query whose key
      // begins with 'checkin', lists and students alike.
      void queries.invalidateQueries({ queryKey: ['checkin'] });
    } finally {
      setWorkingId(undefined);
    }
  }

  function move(task: CheckinTask, transition: TaskTransition) {
    if (!hasValidVersion(task)) return say('bad', '任务版本信息缺失，请刷新任务列表后再试。');
    void change(
      task,
      async () => {
        // The version says which state the teacher was looking at. If the task has changed since,
        // the conflict is handled in `change`.
        const moved = await changeCheckinTaskStatus(task.id, transition, task.version);
        trackHomeworkPublished(moved, transition);
        // A moved task may no longer fit the filter: one that is ended under 进行中 drops out of the
        // shown list. Without the hold, the selection would jump to the latest created task.
        board.hold();
        changeTask(queries, moved);
        board.list.change((tasks) => tasks.map((listed) => (listed.id === moved.id ? moved : listed)));
        say('good', noticeOf(transition, moved));
        // Both reads are awaited, so `workingId` stays set until they are done.
        await queries.invalidateQueries({ queryKey: taskRowsKey(task.id) });
        await queries.invalidateQueries({ queryKey: tasksKey(classId) });
      },
      '任务状态更新失败，请稍后重试',
    );
  }

  function remove(task: CheckinTask) {
    if (!hasValidVersion(task)) return say('bad', '任务版本信息缺失，请刷新任务列表后再试。');
    // Declining ends here, before the old message is cleared or anything is sent.
    if (!window.confirm(`确定删除“${task.name}”吗？删除后将无法恢复。`)) return;
    void change(
      task,
      async () => {
        await deleteCheckinTask(task.id, task.version);
        // There is no hold here: once the task is gone from the list, the selection falls back to
        // the latest created one that is shown.
        board.list.change((tasks) => tasks.filter(({ id }) => id !== task.id));
        say('good', `已删除${task.taskType === 'ASSIGNMENT' ? '作业' : '任务'}“${task.name}”。`);
        await queries.invalidateQueries({ queryKey: tasksKey(classId) });
      },
      '删除失败，请稍后重试',
    );
  }

  return { workingId, move, remove };
}
