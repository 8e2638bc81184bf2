import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { useSession } from '#core/session/session.ts';
import { todayIsoDate } from '#core/time/school-dates.ts';
import { useClock } from '#core/time/use-clock.ts';
import { toastInfo } from '#core/toasts.tsx';
import type { PersonalTask } from './personal-task.ts';
import { type NewPersonalTask, PersonalTasks } from './personal-tasks.ts';
import { isListed, type TaskScope, tasksOfScope } from './task-scope.ts';

/** In place of "saved on this device". */
export const notKeptText = '当前浏览器已存不下新的待办，关闭页面后会丢失，请现在提交云端。';

/** The todos of the signed-in user, read when the screen opens. */
export function usePersonalTasks(scope: TaskScope) {
  const { session } = useSession();
  const owner = session ? String(session.id) : '';
  const list = useMemo(() => new PersonalTasks(owner), [owner]);
  useEffect(() => list.open(), [list]);
  const view = useSyncExternalStore(list.subscribe, list.view);
  const today = useClock(todayIsoDate);

  return {
    ...view,
    list,
    /** Tells where the new task is when the screen's scope does not show it. */
    create(task: NewPersonalTask) {
      if (list.create(task) && !isListed(scope, task, today))
        toastInfo(`待办已添加，截止 ${task.dueOn}；当前${scope.label}列表未显示`);
    },
    /** What `PersonalTodoSection` shows of the scope, and what a press does there. */
    section: {
      ...tasksOfScope(view.tasks, view.pending, scope, today),
      scopeLabel: scope.label,
      onComplete: ({ id }: PersonalTask) => list.complete(id),
      onUndo: (id: string) => list.undo(id),
      onReopen: ({ id }: PersonalTask) => list.edit(id, { completed: false }),
    },
  };
}
