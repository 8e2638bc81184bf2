import { isRecord } from '#core/is-record.ts';
import { createDataClient } from '#core/request/data-client.ts';
import { textOf } from '#core/request/text-of.ts';
import { courseDetailsFromPayload, type NotificationItem, normalizeNotificationType } from './notification.ts';

const NOTIFICATIONS = '/api/notifications';
const request = createDataClient('通知服务暂时不可用');

function parseNotification(record: Record<string, unknown>): NotificationItem {
  const payload = isRecord(record.payload) ? record.payload : undefined;
  const organizationId = textOf(record.organizationId);
  return {
    id: textOf(record.id),
    type: normalizeNotificationType(record.type),
    title: textOf(record.title),
    content: textOf(record.content),
    receivedAt: textOf(record.receivedAt),
    read: record.read === true,
    courseDetails: courseDetailsFromPayload(payload),
    ...(payload && { payload }),
    ...(organizationId && { organizationId }),
  };
}

export interface Notices {
  items: readonly NotificationItem[];
  unreadCount: number;
  /** How many there are, read or not, listed here or not. */
  total: number;
}

const countOf = (value: unknown) => (Number.isInteger(value) ? (value as number) : 0);

/** The newest hundred, or the hundred after the first `offset`. */
export async function listNotifications(signal?: AbortSignal, offset = 0): Promise<Notices> {
  const data = await request(`${NOTIFICATIONS}?limit=100${offset > 0 ? `&offset=${offset}` : ''}`, { signal });
  const { items, unreadCount, total } = isRecord(data) ? data : {};
  return {
    items: Array.isArray(items) ? items.filter(isRecord).map(parseNotification) : [],
    unreadCount: countOf(unreadCount),
    total: countOf(total),
  };
}

export async function markNotificationRead(id: string): Promise<void> {
  await request(`${NOTIFICATIONS}/${encodeURIComponent(id)}/read`, { method: 'PATCH', body: '{}' });
}

/** `newestId` is the newest of those that were read: what came later stays unread. Without one all are marked. */
export async function markAllNotificationsRead(newestId?: string): Promise<void> {
  await request(`${NOTIFICATIONS}/read-all`, { method: 'POST', body: JSON.stringify({ newestId }) });
}
