/*
 * Shows the first six notices of an inbox that its parent holds, with the unread count, a button
 * that marks all as read and a link to the full list. The panel reads nothing of its own: state
 * and actions come in through `inbox`, and the choice of a notice goes back out through `onOpen`.
 * Each row offers two separate actions, marking as read and opening.
 */
import { ChevronRight } from 'lucide-react';
import { useEffect } from 'react';
import { Link } from 'react-router';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { Yabao } from '#core/kit/Yabao.tsx';
import { CourseDetailsList } from './CourseDetailsList.tsx';
import { MarkReadButton } from './MarkReadButton.tsx';
import { NotificationKindIcon } from './NotificationKindIcon.tsx';
import { type NotificationItem, receivedTime } from './notification.ts';
import type { InboxState } from './use-inbox.ts';

const MOST_SHOWN = 6;

/**
 * Leaves the day out for a notice of today. On 3 May one from 09:20 that morning shows its time
 * alone, one from 2 May shows month and day as well. The local calendar day decides, not the hours
 * passed: at 00:10 a notice from 23:50 already carries its date.
 */
function shortTime(time: Date): string {
  const isToday = time.toDateString() === new Date().toDateString();
  const day = isToday ? {} : ({ month: 'numeric', day: 'numeric' } as const);
  return time.toLocaleString('zh-CN', { ...day, hour: '2-digit', minute: '2-digit' });
}

/** The newest notices below the bell. */
export default function BellPanel({
  inbox,
  isDemo,
  onOpen,
  close,
}: {
  inbox: InboxState;
  /**
   * Changes the words of the empty state and nothing else.
   */
  isDemo: boolean;
  onOpen: (item: NotificationItem) => void;
  /**
   * Handed to the link at the bottom, so that the panel doesn't stay open over the page it leads
   * to.
   */
  close: () => void;
}) {
  const { items, unreadCount, isKnown, isReading, busy, error } = inbox;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once each time the panel opens
  useEffect(() => {
    // Reads again if the panel opens on an error. The empty dependency list matters: with `error`
    // in it, a refresh that fails anew could set off the next one.
    if (error) inbox.refresh();
  }, []);

  // The order of the cases in the body counts. Notices at hand stay visible during a refresh or
  // after a failure, since the waiting text needs an inbox that isn't known yet. The empty state
  // needs `isKnown`, so a first read that failed leaves the body blank below the alert instead of
  // claiming that there are no notices.
  return (
    <>
      <header className="flex items-center gap-2 border-line border-b py-2 pr-2 pl-4">
        <NotificationKindIcon kind="system" className="size-5" />
        <h2 className="font-semibold text-body text-ink">通知中心</h2>
        {unreadCount > 0 ? <StatusBadge tone="danger">{unreadCount} 未读</StatusBadge> : null}
        <Button
          variant="ghost"
          size="sm"
          disabled={busy || unreadCount === 0}
          onClick={inbox.markAllRead}
          className="ml-auto"
        >
          全部已读
        </Button>
      </header>
      {error ? (
        <p role="alert" className="border-line border-b px-4 py-2 text-bad text-small">
          {error}
        </p>
      ) : null}
      <div className="max-h-88 overflow-y-auto overscroll-contain">
        {isReading && !isKnown ? (
          <p role="status" className="px-4 py-8 text-center text-ink-3 text-small">
            正在读取通知…
          </p>
        ) : items.length > 0 ? (
          <ul className="divide-y divide-line">
            {items.slice(0, MOST_SHOWN).map((item) => (
              <BellRow key={item.id} item={item} busy={busy} onMark={inbox.markRead} onOpen={onOpen} />
            ))}
          </ul>
        ) : isKnown ? (
          <div className="flex flex-col items-center gap-1 px-4 py-6 text-center text-ink-3 text-small">
            <Yabao mood="sleep" size={64} />
            {isDemo ? '这是演示数据，真实业务接入后显示通知。' : '暂无通知'}
          </div>
        ) : null}
      </div>
      <Link
        to="/notifications"
        onClick={close}
        className="-mt-px flex items-center justify-center gap-1 border-line border-t px-4 py-2.5 text-primary text-small hover:bg-sunken focus-visible:-outline-offset-2"
      >
        查看全部通知
        <ChevronRight />
      </Link>
    </>
  );
}

/**
 * The mark button and the button with the text are siblings because HTML allows no button within a
 * button. So marking a notice doesn't open it as well.
 */
function BellRow({
  item,
  busy,
  onMark,
  onOpen,
}: {
  item: NotificationItem;
  busy: boolean;
  onMark: (item: NotificationItem) => void;
  onOpen: (item: NotificationItem) => void;
}) {
  return (
    <li className={classNames('flex items-start gap-1.5 py-2.5 pr-4 pl-2.5', !item.read && 'bg-primary-soft/45')}>
      <MarkReadButton item={item} busy={busy} onMark={onMark} />
      <button
        type="button"
        aria-label={`查看${item.title}详情`}
        onClick={() => onOpen(item)}
        className="group flex min-w-0 flex-1 flex-col gap-1 text-left"
      >
        <span className="flex w-full items-start gap-2">
          <span className={classNames('min-w-0 flex-1 text-body text-ink', !item.read && 'font-semibold')}>
            {item.read ? null : <span className="sr-only">未读：</span>}
            {item.title}
          </span>
          <StatusBadge>{item.type}</StatusBadge>
        </span>
        {item.content ? <span className="line-clamp-2 text-ink-2 text-small">{item.content}</span> : null}
        <CourseDetailsList details={item.courseDetails} compact />
        <span className="flex w-full justify-between text-ink-3 text-note">
          <time dateTime={item.receivedAt}>{receivedTime(item.receivedAt, shortTime)}</time>
          <span className="group-hover:text-primary">查看详情</span>
        </span>
      </button>
    </li>
  );
}
