import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import type { NotificationItem } from './notification.ts';
import {
  listNotifications,
  markAllNotificationsRead,
  markNotificationRead,
  type Notices,
} from './notification-client.ts';

async function readInbox(isDemo: boolean): Promise<Notices> {
  if (!isDemo) return listNotifications();
  const { demoNotifications } = await import('./demo-notifications.ts');
  return { items: demoNotifications, unreadCount: 0, total: 0 };
}

/** The newest, and below them the older ones that the page has shown, as long as these still follow on them. */
export function withEarlier(newest: Notices, known: Notices | undefined): Notices {
  const end = known?.items.findIndex(({ id }) => id === newest.items.at(-1)?.id) ?? -1;
  const items = [...newest.items, ...(end === -1 ? [] : (known?.items.slice(end + 1) ?? []))];
  return items.length > newest.total ? newest : { ...newest, items };
}

const markedRead =
  (isMarked: (item: NotificationItem) => boolean) =>
  ({ items, unreadCount, total }: Notices): Notices => ({
    total,
    items: items.map((item) => (isMarked(item) ? { ...item, read: true } : item)),
    unreadCount: Math.max(0, unreadCount - items.filter((item) => isMarked(item) && !item.read).length),
  });

export const INBOX = ['inbox'];

/** The notices, the same in every place that shows them. In a demo build marking lasts until they are read again. */
export function useInbox() {
  const queries = useQueryClient();
  const { data, error, isFetching, refetch } = useLoad(INBOX, async () =>
    withEarlier(await readInbox(isDemoBuild), queries.getQueryData(INBOX)),
  );
  const [busy, setBusy] = useState(false);
  const [markError, setMarkError] = useState('');

  async function mark(send: () => Promise<void>, change: (inbox: Notices) => Notices, failedText: string) {
    if (!isDemoBuild) {
      setBusy(true);
      setMarkError('');
      try {
        await send();
      } catch (failure) {
        setMarkError(messageOf(failure, failedText));
        return false;
      } finally {
        setBusy(false);
      }
    }
    // An answer that is on its way may still call it unread.
    await queries.cancelQueries({ queryKey: INBOX });
    queries.setQueryData<Notices>(INBOX, (inbox) => inbox && change(inbox));
    return true;
  }

  return {
    items: data?.items ?? [],
    unreadCount: data?.unreadCount ?? 0,
    total: data?.total ?? 0,
    /** False until the notices have been read once; they stay when a later reading fails. */
    isKnown: data !== undefined,
    isReading: isFetching,
    busy,
    error: markError || (error ? messageOf(error, '暂时无法读取通知') : ''),
    refresh() {
      setMarkError('');
      void refetch();
    },
    /** Reads them again in the background: a failure shows nothing and leads nowhere. */
    async refreshSilently(signal: AbortSignal) {
      const readAt = () => queries.getQueryState(INBOX)?.dataUpdatedAt;
      const before = readAt();
      if (queries.isFetching({ queryKey: INBOX }) > 0) return;
      const fresh = await listNotifications(signal);
      // What was read or marked meanwhile is newer.
      if (!signal.aborted && readAt() === before)
        queries.setQueryData<Notices>(INBOX, (known) => withEarlier(fresh, known));
    },
    markRead: ({ id }: NotificationItem) =>
      mark(
        () => markNotificationRead(id),
        markedRead((item) => item.id === id),
        '标记已读失败，请稍后重试',
      ),
    async markAllRead() {
      const shown = new Set(data?.items.map(({ id }) => id));
      const [newestId] = shown;
      const isDone = await mark(
        () => markAllNotificationsRead(newestId),
        markedRead(({ id }) => shown.has(id)),
        '全部已读失败，请稍后重试',
      );
      // What came meanwhile shows now, and only the service knows of older ones.
      if (isDone && !isDemoBuild) await refetch();
    },
  };
}

export type InboxState = ReturnType<typeof useInbox>;
