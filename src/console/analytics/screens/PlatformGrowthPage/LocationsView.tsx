/*
 * Shows the user locations as a tab panel, choosing between the ready panel, a loading notice and
 * an error with a retry button. It only reads the state it is given; loading and retrying belong
 * to the page.
 */
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { UserLocationsPanel } from './locations/UserLocationsPanel.tsx';
import type { UserLocationsState } from './use-user-locations.ts';

/** Where the teachers are: the other view of the growth page. */
export function LocationsView({ state, onRetry }: { state: UserLocationsState; onRetry: () => void }) {
  // The error branch comes last, so the type is narrowed by then and state.message can be read.
  return (
    <div
      role="tabpanel"
      id="growth-panel-locations"
      aria-label="用户分布"
      className="flex min-w-0 flex-col gap-4 max-md:gap-2"
    >
      {state.kind === 'ready' ? (
        <UserLocationsPanel overview={state.overview} />
      ) : state.kind === 'loading' ? (
        <StatusPanel tone="loading" title="正在读取用户分布" description="正在加载最近 IP 与省市聚合。" />
      ) : (
        <StatusPanel
          tone="error"
          title="用户分布暂时无法读取"
          description={state.message}
          action={
            <Button variant="secondary" onClick={onRetry}>
              重试
            </Button>
          }
        />
      )}
    </div>
  );
}
