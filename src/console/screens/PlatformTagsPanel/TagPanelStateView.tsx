import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { type Load, type PanelState, useRun } from '../../parts/widgets/use-panel-state.ts';

/** Reads in each `run`; what belongs to an older one is never shown. */
export const useTagPanelLoad = <Data,>(load: Load<Data>, run: object): PanelState<Data> =>
  useRun(load, run, { forbidden: [401, 403], fallback: '' });

/** `title` names what is read; what the service said of a failure stands in the toast alone. */
export function TagPanelStateView<Data>({
  state,
  title,
  onRetry,
  children,
}: {
  state: PanelState<Data>;
  title: string;
  onRetry: () => void;
  children: (data: Data) => ReactNode;
}) {
  if (state.kind === 'ready') return children(state.data);
  if (state.kind === 'loading') return <StatusPanel title={`正在读取${title}`} description="正在读取当前标签数据。" />;
  if (state.kind === 'forbidden') {
    return (
      <StatusPanel
        tone="permission"
        title={`无权查看${title}`}
        description="请确认具有平台数据查看权限，且后台授权仍有效。"
      />
    );
  }
  return (
    <StatusPanel
      tone="error"
      title={`${title}暂时无法读取`}
      description="读取失败，请稍后重试。"
      action={
        <Button variant="secondary" onClick={onRetry}>
          重试
        </Button>
      }
    />
  );
}
