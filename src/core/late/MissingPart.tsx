import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { hasUnsavedWork, mayLeavePage } from '#core/page/unsaved-work.ts';
import { noteUnreachable, onServiceBack } from '#core/request/connection.ts';
import { isModuleLoadFailure, reloadOnModuleLoadFailure } from '#core/telemetry/client-errors.ts';
import { useLatest } from '#core/use-latest.ts';
import { MissingFileError } from './bring-files.ts';

/**
 * Stands where a part of the page would be whose files can't be had, and has them fetched again as soon as the service
 * answers. `onClose` makes it a card over the page, in place of a dialog or menu. After a release that has taken the files
 * away only another page helps: it comes by itself, unless something on this one is unsaved.
 */
export function MissingPart({
  error,
  onRetry,
  onClose,
  isHidden = false,
}: {
  error: unknown;
  onRetry: () => Promise<unknown>;
  onClose?: () => void;
  /** Nobody waits for it: it is fetched again without a word. */
  isHidden?: boolean;
}) {
  if (!isModuleLoadFailure(error)) throw error; // it came, and is broken: the boundary around it answers
  const isGone = error instanceof MissingFileError && error.isGone;
  const [isTrying, setTrying] = useState(false);
  const retry = useLatest(async () => {
    setTrying(true);
    await onRetry();
    setTrying(false);
  });

  useEffect(() => {
    if (isGone) {
      if (!isHidden && !hasUnsavedWork()) reloadOnModuleLoadFailure(error);
      return;
    }
    noteUnreachable();
    return onServiceBack(retry);
  }, [isGone, isHidden, error, retry]);

  if (isHidden) return null;
  const close = onClose && (
    <Button variant="secondary" size="sm" onClick={onClose}>
      关闭
    </Button>
  );
  const panel = isGone ? (
    <StatusPanel
      compact
      tone="conflict"
      title="课岚网已更新"
      description="重新加载页面后，就能打开这里。"
      action={
        <>
          {close}
          <Button size="sm" onClick={() => mayLeavePage({ byReload: true }) && window.location.reload()}>
            重新加载
          </Button>
        </>
      }
    />
  ) : (
    <StatusPanel
      compact
      tone="error"
      title="网络异常，请检查连接"
      description="连接恢复后，这里会自动打开。"
      action={
        <>
          {close}
          <Button variant="secondary" size="sm" loading={isTrying} loadingText="重试中…" onClick={retry}>
            重试
          </Button>
        </>
      }
    />
  );
  return onClose ? <OverPage>{panel}</OverPage> : panel;
}

/** Needs nothing of what dialogs need: that may be just what is missing. */
const OverPage = ({ children }: { children: ReactNode }) =>
  createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps presses from whatever closes at one beside it
    <div
      className="fixed inset-x-4 top-16 z-70 mx-auto max-w-120 rounded-sheet bg-raised shadow-dialog"
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={(event) => event.preventDefault()}
    >
      {children}
    </div>,
    document.body,
  );
