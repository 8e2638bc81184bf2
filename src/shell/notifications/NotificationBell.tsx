/*
 * Puts the unread count on a bell button and opens the newest notices below it. One `useInbox`
 * serves the badge, the panel and the marking, and is refreshed on a timer and on return to the
 * page. A notice chosen in the panel moves into state held here, which shows its details in a
 * dialog.
 */
import { Bell } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { Popover } from '#core/kit/Popover.tsx';
import { lazy } from '#core/lazy.tsx';
import { useReturn } from '#core/page/use-return.ts';
import { refreshShown } from '#core/request/query-client.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSilentRefresh } from '#core/request/use-silent-refresh.ts';
import { useSession } from '#core/session/session.ts';
import type { NotificationItem } from './notification.ts';
import { INBOX, useInbox } from './use-inbox.ts';

const BellPanel = lazy(
  async () => (await import('./BellPanel.tsx')).default,
  <p className="px-4 py-8 text-center text-ink-3 text-small">正在读取通知…</p>,
);
/**
 * Rendered only while a notice is opened, so the bell by itself doesn't call for this module.
 */
const NotificationDetailDialog = lazy(
  async () => (await import('./NotificationDetailDialog.tsx')).NotificationDetailDialog,
);

/** A lesson is announced ten minutes before it begins. */
const NOTICES_MS = 60_000;

/** How many notices wait to be read, and at a press which. */
export function NotificationBell() {
  const { session } = useSession();
  const inbox = useInbox();
  // Kept here and not in the panel, so that the dialog outlives the panel that closes before it.
  const [opened, setOpened] = useState<NotificationItem>();
  const { unreadCount } = inbox;

  // Not in silence: whoever comes back to a page whose sign-in has ended is told so at once.
  useReturn(() => isDemoBuild || void refreshShown(INBOX));
  useSilentRefresh(inbox.refreshSilently, session !== undefined, NOTICES_MS);

  // The label speaks the exact number where the badge is capped: with 120 unread it says 120 and
  // the badge shows 99+.
  const label = unreadCount > 0 ? `消息通知，${unreadCount} 条未读` : '消息通知';
  return (
    <>
      <Popover
        label="通知中心"
        align="end"
        offset={10}
        className="w-96 overflow-hidden p-0! max-md:w-[calc(100vw-2rem)]"
        trigger={
          <IconButton label={label} data-tooltip="通知" className="relative rounded-full!">
            <Bell className="size-4.5 max-md:size-5" />
            {unreadCount > 0 ? (
              <span className="absolute -top-0.5 left-1/2 min-w-4 rounded-full bg-bad px-1 text-center font-semibold text-[10px]/4 text-sheet">
                {unreadCount > 99 ? '99+' : unreadCount}
              </span>
            ) : null}
          </IconButton>
        }
      >
        {(close) => (
          <BellPanel
            inbox={inbox}
            isDemo={isDemoBuild}
            close={close}
            onOpen={(item) => {
              // The panel goes first, so that it doesn't stay open along with the dialog. Marking
              // isn't awaited: the details appear at once, whatever becomes of that request.
              close();
              setOpened(item);
              if (!item.read) void inbox.markRead(item);
            }}
          />
        )}
      </Popover>
      {opened ? <NotificationDetailDialog item={opened} onClose={() => setOpened(undefined)} /> : null}
    </>
  );
}
