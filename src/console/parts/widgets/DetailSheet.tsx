import { type ReactNode, useRef } from 'react';
import { Button } from '#core/kit/Button.tsx';
import { Drawer } from '#core/kit/Drawer.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { type Load, usePanelState } from './use-panel-state.ts';

interface DetailSheetProps<Data> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  description: ReactNode;
  load: Load<Data>;
  /** Names all that `load` asks for: with another one it loads anew. */
  requestKey: string;
  children: (data: Data) => ReactNode;
}

/** Details from the right that load by themselves, as long as they are open. */
export function DetailSheet<Data>(properties: DetailSheetProps<Data>) {
  const { open, onOpenChange } = properties;
  // While it closes, it shows what it showed: the page has forgotten by then what was asked for.
  const shown = useRef(properties);
  if (open) shown.current = properties;
  const { title, description, ...body } = shown.current;
  const close = () => onOpenChange(false);
  return (
    <Drawer
      open={open}
      wide
      title={<span className="wrap-anywhere">{title}</span>}
      description={description}
      onClose={close}
    >
      <Body {...body} onClose={close} />
    </Drawer>
  );
}

function Body<Data>({
  load,
  requestKey,
  onClose,
  children,
}: Pick<DetailSheetProps<Data>, 'load' | 'requestKey' | 'children'> & { onClose: () => void }) {
  const { state } = usePanelState(load, [requestKey], { forbidden: [401, 403], fallback: '明细暂不可用' });
  if (state.kind === 'ready') return children(state.data);
  if (state.kind === 'loading')
    return <StatusPanel tone="loading" title="正在读取明细" description="正在按所选切片汇总。" />;
  if (state.kind === 'forbidden') {
    return (
      <StatusPanel
        tone="permission"
        title="无权查看平台数据"
        description="明细与概览使用相同权限，请确认后台授权仍有效。"
      />
    );
  }
  return (
    <StatusPanel
      tone="error"
      title="明细暂时无法读取"
      description={state.message}
      action={
        <Button variant="secondary" onClick={onClose}>
          关闭
        </Button>
      }
    />
  );
}
