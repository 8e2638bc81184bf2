/*
 * Draws the three faces of the reminders part: the numbered list, its placeholder while loading,
 * and the panel for tasks that could not be read. None of them holds state. The caller decides
 * which one is shown and hands over the reminders in their final order, since the numbers come
 * from the index alone.
 */
import { ChevronRight } from 'lucide-react';
import { Link } from 'react-router';
import { Button, buttonLook } from '#core/kit/Button.tsx';
import { TextSkeleton } from '#core/kit/Skeleton.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import type { WorkbenchReminder } from './workbench-reminders.ts';

/** What the workbench itself has noticed, in the order in which it should be looked at. */
export function Reminders({ reminders }: { reminders: readonly WorkbenchReminder[] }) {
  return (
    <ol aria-label="工作台提醒">
      {reminders.map(({ id, title, meta, to, state }, index) => (
        <li key={id}>
          <Link
            to={to}
            state={state}
            className="-mx-2 flex items-center gap-3 rounded-control px-2 py-1.5 transition-colors hover:bg-sunken"
          >
            <span className="w-3 self-start pt-px text-center font-semibold text-ink-3 text-small">{index + 1}</span>
            <span className="min-w-0 flex-1">
              <span className="block text-ink">{title}</span>
              {meta ? <span className="block text-ink-3 text-note">{meta}</span> : null}
            </span>
            <ChevronRight className="text-ink-3" />
          </Link>
        </li>
      ))}
    </ol>
  );
}

export function RemindersLoading() {
  return (
    <div role="status" aria-label="正在汇总工作台提醒">
      <TextSkeleton lines={3} />
    </div>
  );
}

/** Why the class's tasks are missing among the reminders, and what can be done about it. */
export function TasksFailure({ error, onRetry }: { error: unknown; onRetry: () => void }) {
  const { tone, title, description, status, code } = describeServiceError(error, '任务暂时无法读取。');
  const retry = (
    <Button variant="secondary" size="sm" onClick={onRetry}>
      重新读取
    </Button>
  );
  const toRights = (
    <Link to="/school/access/roles" className={buttonLook('secondary', 'sm')}>
      查看当前授权
    </Link>
  );
  // These two statuses mean that the answer was a refusal, which reading again with the same
  // rights would not change, so no retry is offered for them.
  const isRefused = status === 401 || status === 403;
  // A refusal with the code CHECKIN_FORBIDDEN leads to the page of rights. A 403 with another code
  // makes this false, which becomes undefined below, and the panel has no button.
  const action = isRefused ? code === 'CHECKIN_FORBIDDEN' && toRights : retry;
  return <StatusPanel compact tone={tone} title={title} description={description} action={action || undefined} />;
}
