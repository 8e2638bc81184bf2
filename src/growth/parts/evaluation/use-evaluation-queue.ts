import { useEffect } from 'react';
import { useBrowserStore } from '#core/browser-store.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import {
  type EvaluationQueueItem,
  queueOf,
  setEvaluationQueueOwner,
  startEvaluationQueueSync,
} from './evaluation-queue.ts';

/** What still waits to be sent for the signed-in teacher. Whoever shows it starts the sending, for all pages. */
export function useEvaluationQueue(): readonly EvaluationQueueItem[] {
  const { session } = useSession();
  const owner = session && sessionOwnerId(session);
  useEffect(() => {
    setEvaluationQueueOwner(owner);
    startEvaluationQueueSync();
  }, [owner]);
  return useBrowserStore(queueOf(owner ?? 'anon'));
}
