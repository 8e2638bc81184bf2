import type { ReactNode } from 'react';
import { NamedStateView } from '../../parts/widgets/NamedStateView.tsx';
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
  return (
    <NamedStateView
      state={state}
      name={title}
      loading="正在读取当前标签数据。"
      failure="读取失败，请稍后重试。"
      onRetry={onRetry}
    >
      {children}
    </NamedStateView>
  );
}
