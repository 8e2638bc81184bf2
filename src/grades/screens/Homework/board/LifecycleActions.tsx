import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import type { CheckinTask, TaskTransition } from '../../../contract/checkin.ts';
import type { useTaskActions } from './use-task-actions.ts';

/** Where the task can go from here; children stand before the last step. */
export function LifecycleActions({
  task,
  canManage,
  actions,
  children,
}: {
  task: CheckinTask;
  canManage: boolean;
  actions: ReturnType<typeof useTaskActions>;
  children: ReactNode;
}) {
  const action = (transition: TaskTransition, label: string) => (
    <Button
      variant="secondary"
      once // the next step takes this one's place
      loading={actions.workingId === task.id}
      loadingText={label}
      onClick={() => actions.move(task, transition)}
    >
      {label}
    </Button>
  );
  return (
    <>
      {canManage && task.status === 'DRAFT' && action('publish', '发布')}
      {canManage && task.status === 'IN_PROGRESS' && action('end', '提交')}
      {canManage && task.lifecycleStatus === 'PUBLISHED' && action('withdraw', '撤回')}
      {children}
      {canManage && task.status === 'ENDED' && action('archive', task.taskType === 'ASSIGNMENT' ? '提交' : '归档')}
    </>
  );
}
