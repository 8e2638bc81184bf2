import type { ReactNode } from 'react';
import { NamedStateView } from '../../parts/widgets/NamedStateView.tsx';
import type { PanelState } from '../../parts/widgets/use-panel-state.ts';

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
