import { useEffect } from 'react';
import { hasUnsavedWork } from '#core/page/unsaved-work.ts';
import { noteUnreachable, onServiceBack } from '#core/request/connection.ts';
import { isModuleLoadFailure, reloadOnModuleLoadFailure } from '#core/telemetry/client-errors.ts';
import { useLatest } from '#core/use-latest.ts';
import { MissingFileError } from './bring-files.ts';

let Panel: typeof import('./MissingPanel.tsx').MissingPanel | undefined;

/** Loads the panel soon after the first screen: it is needed when the connection is lost, and then it can't be fetched. */
export async function loadMissingPanel(): Promise<void> {
  Panel = (await import('./MissingPanel.tsx').catch(() => null))?.MissingPanel;
}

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
  const retry = useLatest(onRetry);

  useEffect(() => {
    if (isGone) {
      if (!isHidden && !hasUnsavedWork()) reloadOnModuleLoadFailure(error);
      return;
    }
    noteUnreachable();
    return onServiceBack(retry);
  }, [isGone, isHidden, error, retry]);

  if (isHidden || !Panel) return null;
  return <Panel isGone={isGone} onRetry={retry} onClose={onClose} />;
}
