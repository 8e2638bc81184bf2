import { useCallback, useState } from 'react';
import { messageOf } from '#core/errors.ts';
import type { NotificationItem } from './notification.ts';
import { listNotifications, markAllNotificationsRead, markNotificationRead } from './notification-client.ts';

interface Inbox {
  items: readonly NotificationItem[];
  unreadCount: number;
}

async function readInbox(isDemo: boolean): Promise<Inbox> {
  if (!isDemo) return listNotifications();
  const { demoNotifications } = await import('./demo-notifications.ts');
  return { items: demoNotifications, unreadCount: 0 };
}

const markedRead =
  (isMarked: (item: NotificationItem) => boolean) =>
  ({ items, unreadCount }: Inbox): Inbox => ({
    items: items.map((item) => (isMarked(item) ? { ...item, read: true } : item)),
    unreadCount: Math.max(0, unreadCount - items.filter((item) => isMarked(item) && !item.read).length),
  });

/** The notices of one place that shows them. In a demo build marking stays in the page. */
export function useInbox(isDemo: boolean) {
  const [inbox, setInbox] = useState<Inbox>({ items: [], unreadCount: 0 });
  const [loadState, setLoadState] = useState<'none' | 'loading' | 'loaded' | 'failed'>('none');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  const load = useCallback(async () => {
    setLoadState('loading');
    setError('');
    try {
      setInbox(await readInbox(isDemo));
      setLoadState('loaded');
    } catch (failure) {
      setError(messageOf(failure, '暂时无法读取通知'));
      setLoadState('failed');
    }
  }, [isDemo]);

  /** Reads again without a word: the client has shown a failure, and what was known stays. */
  const refresh = useCallback(async () => {
    if (!isDemo) await readInbox(false).then(setInbox, () => {});
  }, [isDemo]);

  async function mark(send: () => Promise<void>, change: (inbox: Inbox) => Inbox, failedText: string) {
    if (!isDemo) {
      setBusy(true);
      setError('');
      try {
        await send();
      } catch (failure) {
        setError(messageOf(failure, failedText));
        return;
      } finally {
        setBusy(false);
      }
    }
    setInbox(change);
  }

  return {
    ...inbox,
    loadState,
    busy,
    error,
    load,
    refresh,
    markRead: ({ id }: NotificationItem) =>
      mark(
        () => markNotificationRead(id),
        markedRead((item) => item.id === id),
        '标记已读失败，请稍后重试',
      ),
    markAllRead: () =>
      mark(
        markAllNotificationsRead,
        (before) => ({ ...markedRead(() => true)(before), unreadCount: 0 }),
        '全部已读失败，请稍后重试',
      ),
  };
}

export type InboxState = ReturnType<typeof useInbox>;
