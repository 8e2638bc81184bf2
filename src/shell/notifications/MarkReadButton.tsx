/*
 * Draws the icon of a notice as a button with a red dot while it is unread, and leaves the marking
 * itself to `onMark`.
 */
import { IconButton } from '#core/kit/Button.tsx';
import { NotificationKindIcon } from './NotificationKindIcon.tsx';
import { type NotificationItem, notificationCategory } from './notification.ts';

/** The icon of a notice: pressing it marks the notice as read. */
export function MarkReadButton({
  item,
  busy,
  onMark,
}: {
  item: NotificationItem;
  busy: boolean;
  onMark: (item: NotificationItem) => void;
}) {
  // A read notice keeps its button enabled, but a press stops at `item.read ||` and marks nothing
  // twice.
  return (
    <IconButton
      label={item.read ? `${item.title}，已读` : `标记${item.title}为已读，未读`}
      data-tooltip={item.read ? undefined : '标为已读'}
      disabled={busy}
      onClick={() => item.read || onMark(item)}
      className="relative"
    >
      <NotificationKindIcon kind={notificationCategory(item)} />
      {item.read ? null : <span className="absolute top-1 right-1 size-2 rounded-full bg-bad" />}
    </IconButton>
  );
}
