/*
 * Chooses between four views by `state.kind`: the caller's content, a loading panel, a refusal or
 * a failure with a retry button. It reads nothing itself; `onRetry` is the caller's way to start
 * again.
 */
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { PanelState } from './use-panel-state.ts';

/** Shows what `usePanelState` says, and with `children` the data once they are there. */
export function PanelStateView<Data>({
  state,
  loadingTitle,
  loadingDescription,
  onRetry,
  children,
}: {
  state: PanelState<Data>;
  loadingTitle: string;
  loadingDescription: string;
  onRetry: () => void;
  children: (data: Data) => ReactNode;
}) {
  if (state.kind === 'ready') return children(state.data);
  if (state.kind === 'loading')
    return <StatusPanel tone="loading" title={loadingTitle} description={loadingDescription} />;
  if (state.kind === 'forbidden') {
    return (
      <StatusPanel
        tone="error"
        title="无权查看平台数据"
        description="平台数据跨组织，需要系统管理员身份。组织管理员权限不覆盖这里。"
      />
    );
  }
  // Only `error` is left here. The refusal above has a fixed text and no button, whereas this one
  // shows the message that the state carries.
  return (
    <StatusPanel
      tone="error"
      title="平台数据暂时无法读取"
      description={state.message}
      action={
        <Button variant="secondary" onClick={onRetry}>
          重试
        </Button>
      }
    />
  );
}
