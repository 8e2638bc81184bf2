import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import type { PanelState } from './use-panel-state.ts';

/** Shows what came of reading `name`, and with `children` the answer once it is there. */
export function NamedStateView<Answer>({
  state,
  name,
  loading,
  forbidden = '请确认具有平台数据查看权限，且后台授权仍有效。',
  failure,
  onRetry,
  children,
}: {
  state: PanelState<Answer>;
  name: string;
  loading: string;
  forbidden?: string;
  /** In place of what the service said. */
  failure?: string;
  onRetry: () => void;
  children?: (answer: Answer) => ReactNode;
}) {
  if (state.kind === 'ready') return children?.(state.data);
  if (state.kind === 'loading') return <StatusPanel tone="loading" title={`正在读取${name}`} description={loading} />;
  if (state.kind === 'forbidden') {
    return <StatusPanel tone="permission" title={`无权查看${name}`} description={forbidden} />;
  }
  return (
    <StatusPanel
      tone="error"
      title={`${name}暂时无法读取`}
      description={failure ?? state.message}
      action={
        <Button variant="secondary" onClick={onRetry}>
          重试
        </Button>
      }
    />
  );
}
