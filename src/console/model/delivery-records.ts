/*
 * Keeps the state of the delivery list as one immutable value, which `afterEvent` turns into the
 * next without touching the old one. A failed read leaves the last snapshot in place, while a lost
 * right or a turn of the page drops it. `noticeType` names a delivery for display.
 */
import type { AlertDelivery, AlertDeliveryList } from '../contract/alerts.ts';

/** What the list of deliveries knows while it is read again and again. */
export interface DeliveryRecords {
  snapshot: AlertDeliveryList | null;
  /** When it was read last. */
  readAt: number | null;
  isLoading: boolean;
  hasFailed: boolean;
  isForbidden: boolean;
  selectedId: number | null;
}

export const noRecords: DeliveryRecords = {
  snapshot: null,
  readAt: null,
  isLoading: false,
  hasFailed: false,
  isForbidden: false,
  selectedId: null,
};

export type DeliveryEvent =
  | { kind: 'loading' | 'paused' | 'failed' | 'forbidden' | 'closed' | 'turned' }
  | { kind: 'read'; answer: AlertDeliveryList; at: number }
  | { kind: 'selected'; id: number };

export function afterEvent(records: DeliveryRecords, event: DeliveryEvent): DeliveryRecords {
  switch (event.kind) {
    case 'loading':
      return { ...records, isLoading: true };
    case 'paused':
      return { ...records, isLoading: false };
    case 'read':
      // Starts from `noRecords`, which clears loading, failure and refusal at once; only the
      // selection is carried over.
      return { ...noRecords, snapshot: event.answer, readAt: event.at, selectedId: records.selectedId };
    case 'failed':
      return { ...records, isLoading: false, hasFailed: true };
    case 'forbidden':
      return { ...noRecords, isForbidden: true };
    case 'selected':
      // Returns the same object when the id isn't in the snapshot, so a comparison by identity
      // sees no change.
      return records.snapshot?.items.some(({ id }) => id === event.id) ? { ...records, selectedId: event.id } : records;
    case 'closed':
      return { ...records, selectedId: null };
    case 'turned': // to another page, which begins anew
      return noRecords;
  }
}

export function noticeType({ kind, event }: Pick<AlertDelivery, 'kind' | 'event'>): string {
  // Must come first: past this line, whatever isn't `js` is named API.
  if (kind === 'test') return '渠道连接测试';
  return `${kind === 'js' ? 'JS' : 'API'} ${event === 'recovered' ? '恢复通知' : '异常告警'}`;
}
