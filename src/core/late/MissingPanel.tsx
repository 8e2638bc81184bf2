/*
 * Tells people that a part of the page couldn't be loaded and offers the one step that fits: a
 * reload when its files are gone, another try when the connection failed. Without `onClose` the
 * panel stands in its place in the page; with it, the same panel becomes a card over the page.
 */
import { useState } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '#core/kit/Button.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { mayLeavePage } from '#core/page/unsaved-work.ts';

/** What `MissingPart` says. */
export function MissingPanel({
  isGone,
  onRetry,
  onClose,
}: {
  isGone: boolean;
  onRetry: () => Promise<unknown>;
  onClose?: () => void;
}) {
  const [isTrying, setTrying] = useState(false);
  async function retry() {
    setTrying(true);
    // Waits for the try to end, so the button shows that it is busy for as long. A failed load has
    // to resolve here as well: `fetchIt` in `lazy` does so by keeping the error as state.
    await onRetry();
    setTrying(false);
  }
  // `as const` keeps each `tone` a literal type instead of a plain string.
  const words = isGone
    ? ({ tone: 'conflict', title: '课岚网已更新', description: '重新加载页面后，就能打开这里。' } as const)
    : ({ tone: 'error', title: '网络异常，请检查连接', description: '连接恢复后，这里会自动打开。' } as const);
  const panel = (
    <StatusPanel
      compact
      {...words}
      action={
        <>
          {onClose && (
            <Button variant="secondary" size="sm" onClick={onClose}>
              关闭
            </Button>
          )}
          {isGone ? (
            <Button size="sm" onClick={() => mayLeavePage({ byReload: true }) && window.location.reload()}>
              重新加载
            </Button>
          ) : (
            <Button variant="secondary" size="sm" loading={isTrying} loadingText="重试中…" onClick={retry}>
              重试
            </Button>
          )}
        </>
      }
    />
  );
  // A portal moves only the DOM nodes: React events still bubble to the React parents, which is
  // why the card stops `onPointerDown` itself.
  if (!onClose) return panel;
  // Needs nothing of what dialogs need: that may be just what is missing.
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps presses from whatever closes at one beside it
    <div
      className="fixed inset-x-4 top-16 z-70 mx-auto max-w-120 rounded-sheet bg-raised shadow-dialog"
      onPointerDown={(event) => event.stopPropagation()}
      onMouseDown={(event) => event.preventDefault()}
    >
      {panel}
    </div>,
    document.body,
  );
}
