import { isAbortError, KelvoApiError } from '#core/request/errors.ts';
import type { AlertDeliveryList } from '../../../contract/alerts.ts';
import type { DeliveryEvent } from '../../../model/delivery-records.ts';

const EVERY_MS = 30_000;

/** Reads every 30 seconds while the page is to be seen, one request at a time. */
export function deliveryPoller(
  read: (signal: AbortSignal) => Promise<AlertDeliveryList>,
  tell: (event: DeliveryEvent) => void,
) {
  let request: AbortController | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function halt() {
    clearTimeout(timer);
    request?.abort();
  }

  function run() {
    halt();
    const current = new AbortController();
    request = current;
    const say = (event: DeliveryEvent) => current.signal.aborted || tell(event);
    say({ kind: 'loading' });
    read(current.signal).then(
      (answer) => say({ kind: 'read', answer, at: Date.now() }),
      (error) => {
        if (isAbortError(error)) return;
        const isForbidden = error instanceof KelvoApiError && [401, 403].includes(error.status);
        say({ kind: isForbidden ? 'forbidden' : 'failed' });
      },
    );
    timer = setTimeout(run, EVERY_MS);
  }

  function onVisibility() {
    if (document.visibilityState === 'visible') return run();
    halt();
    tell({ kind: 'paused' });
  }

  document.addEventListener('visibilitychange', onVisibility);
  if (document.visibilityState === 'visible') run();
  return {
    run,
    stop() {
      document.removeEventListener('visibilitychange', onVisibility);
      halt();
    },
  };
}
