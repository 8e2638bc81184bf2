import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/request/text-of.ts';
import { createDataClient } from '#core/request/transport.ts';
import { courseDetailsFromPayload, type NotificationItem, normalizeNotificationType } from './notification.ts';

const NOTIFICATIONS = '/api/notifications';
const UNAVAILABLE = '通知服务暂时不可用';
const request = createDataClient(UNAVAILABLE);
const requestSilently = createDataClient(UNAVAILABLE, () => {});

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

interface ListOptions {
  isSilent?: boolean;
  signal?: AbortSignal;
}

export interface Notices {
  items: NotificationItem[];
  unreadCount: number;
}

/** `isSilent`: nobody waits for them, and a failure is nobody's business. */
export async function listNotifications({ isSilent = false, signal }: ListOptions = {}): Promise<Notices> {
  const data = await (isSilent ? requestSilently : request)(`${NOTIFICATIONS}?limit=100`, { signal });
  const { items, unreadCount } = isRecord(data) ? data : {};
  return {
    items: Array.isArray(items) ? items.filter(isRecord).map(parseNotification) : [],
    unreadCount: Number.isInteger(unreadCount) ? (unreadCount as number) : 0,
  };
}

export async function markNotificationRead(id: string): Promise<void> {
  await request(`${NOTIFICATIONS}/${encodeURIComponent(id)}/read`, { method: 'PATCH', body: '{}' });
}

export async function markAllNotificationsRead(): Promise<void> {
  await request(`${NOTIFICATIONS}/read-all`, { method: 'POST', body: '{}' });
}
