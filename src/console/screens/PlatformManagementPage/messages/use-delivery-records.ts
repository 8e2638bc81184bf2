import { useEffect, useReducer, useRef } from 'react';
import { listAlertDeliveries } from '../../../client/alerts-api.ts';
import { afterEvent, noRecords } from '../../../model/delivery-records.ts';
import { deliveryPoller } from './delivery-poller.ts';

/** One page of the deliveries, kept up to date. `revision` reads it at once. */
export function useDeliveryRecords(offset: number, revision: number) {
  const [records, tell] = useReducer(afterEvent, noRecords);
  const poller = useRef<ReturnType<typeof deliveryPoller>>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after an operation there may be more
  useEffect(() => {
    const started = deliveryPoller((signal) => listAlertDeliveries(offset, signal), tell);
    poller.current = started;
    return () => started.stop();
  }, [offset, revision]);
  return { records, tell, refresh: () => poller.current?.refresh() };
}
