import { hasStatus } from '#core/request/errors.ts';
import { visibilityPoller } from '../../../client/visibility-poller.ts';
import type { AlertDeliveryList } from '../../../contract/alerts.ts';
import type { DeliveryEvent } from '../../../model/delivery-records.ts';
import { isConsoleClosed } from './use-alert-operations.ts';

/** Reads every 30 seconds while the page is seen, and tells what comes of it. */
export const deliveryPoller = (
  read: (signal: AbortSignal) => Promise<AlertDeliveryList>,
  tell: (event: DeliveryEvent) => void,
) =>
  visibilityPoller(
    read,
    {
      onLoading: () => tell({ kind: 'loading' }),
      onData: (answer) => tell({ kind: 'read', answer, at: Date.now() }),
      onError: (error) => {
        if (isConsoleClosed(error)) return tell({ kind: 'paused' });
        const isForbidden = hasStatus(error, 401, 403);
        tell({ kind: isForbidden ? 'forbidden' : 'failed' });
      },
      onPause: () => tell({ kind: 'paused' }),
    },
    { everyMs: 30_000 },
  );
