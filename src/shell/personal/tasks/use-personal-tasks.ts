import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { useSession } from '#core/session/session.ts';
import { toastInfo } from '#core/toasts.tsx';
import { type NewPersonalTask, PersonalTasks } from './personal-tasks.ts';
import { isInScope, type TaskScope } from './task-scope.ts';

/** In place of "saved on this device". */
export const notKeptText = '当前浏览器已存不下新的待办，关闭页面后会丢失，请现在提交云端。';

/** The todos of the signed-in user, read when the screen opens. */
export function usePersonalTasks() {
  const { session } = useSession();
  const owner = session ? String(session.id) : '';
  const list = useMemo(() => new PersonalTasks(owner), [owner]);
  useEffect(() => list.open(), [list]);

  /** Tells where the new task is when the screen's scope does not show it. */
  function create(task: NewPersonalTask, scope: TaskScope) {
    if (list.create(task) && !isInScope(scope, task.dueOn))
      toastInfo(`待办已添加，截止 ${task.dueOn}；当前${scope.label}列表未显示`);
  }

  return { list, create, ...useSyncExternalStore(list.subscribe, list.view) };
}
