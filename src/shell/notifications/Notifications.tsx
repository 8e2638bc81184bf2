/*
 * Shows the inbox as a full page with filters, an unread count, marking as read and a dialog for
 * the details. Data and actions come from `useInbox`; the page itself holds just the chosen filter
 * and the opened notice. Filtering happens here, on the notices read so far, while older ones are
 * fetched on request at the foot of the list. A demo build takes the same path with other words
 * and its own way of counting.
 */
import { CheckCheck, ChevronRight, ListFilter, RefreshCw, RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { InfoHint } from '#core/kit/InfoHint.tsx';
import { PageHeader, PageShell } from '#core/kit/PageShell.tsx';
import { Sheet, SheetHead } from '#core/kit/Sheet.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { CourseDetailsList } from './CourseDetailsList.tsx';
import { EarlierNotices } from './EarlierNotices.tsx';
import { MarkReadButton } from './MarkReadButton.tsx';
import { NotificationDetailDialog } from './NotificationDetailDialog.tsx';
import { NotificationKindIcon } from './NotificationKindIcon.tsx';
import { type NotificationItem, notificationTypes, receivedTime } from './notification.ts';
import { useInbox } from './use-inbox.ts';

/**
 * Used twice: under the title on wide screens and in the hint beside it, which is where narrow
 * screens still find it.
 */
const INTRO = '站内通知承接审批、考勤、成绩和组织流程；通知失败不会影响业务记录本身。';
const RULES = [
  { title: '流程通知：按角色和范围派送', description: '@提及与系统事件共同决定通知对象。' },
  { title: '通知策略：即时与汇总可配置', description: '后续接入组织级别的偏好设置。' },
];

/**
 * The chips in their order, and the source of the `Filter` type. A type added to
 * `notificationTypes` gets its chip and its filter without a change here.
 */
const filters = ['全部', '未读', ...notificationTypes] as const;
type Filter = (typeof filters)[number];

/**
 * Takes the filter first and returns a test to hand to `items.filter`. The first two names are
 * special; any other is compared with the type, so '审批' keeps read and unread notices alike.
 */
const passes = (filter: Filter) => (item: NotificationItem) =>
  filter === '全部' || (filter === '未读' ? !item.read : item.type === filter);

/**
 * Gives month and day even for today, unlike the short time in the bell panel.
 */
const rowTime = (time: Date) =>
  time.toLocaleString('zh-CN', { month: 'numeric', day: 'numeric', hour: '2-digit', minute: '2-digit' });

/**
 * Shared by the loading, failure and empty panels, so that the place doesn't shift as one replaces
 * another.
 */
const PANEL_PLACE = 'mx-5 mb-5 max-md:mx-4';

/** The whole inbox of the signed-in user. */
export default function Notifications() {
  const { items, total, unreadCount, isKnown, isReading, busy, error, refresh, markRead, markAllRead } = useInbox();
  // Lives as long as the page is mounted; whoever comes back starts with all notices again.
  const [filter, setFilter] = useState<Filter>('全部');
  // Holds the notice itself, not its id. With the unread filter on, an opened notice drops out of
  // the list once it is marked, and the dialog still has what it shows.
  const [opened, setOpened] = useState<NotificationItem>();
  // Older ones than those read so far count, too; a demo build has no others.
  const unread = isDemoBuild ? items.filter(passes('未读')).length : unreadCount;
  // Covers only what has been read so far. With 100 of 250 notices read and 8 that pass, 8 rows
  // appear and the button for earlier ones stays. That button gets 100, the count before
  // filtering, because it serves as the offset of the next read.
  const shown = items.filter(passes(filter));

  // Both ways into a row end here. The dialog doesn't wait for the marking, and a notice already
  // read sends no request.
  function open(item: NotificationItem) {
    setOpened(item);
    if (!item.read) void markRead(item);
  }

  // An error is told in one place at a time: above the list when there is an inbox to show,
  // otherwise in the failure panel with its retry button. Until the inbox is known the figure is a
  // dash, since a zero would claim that nothing is unread. Not known and not reading can only be
  // shown as a failure, so the loading case has to be tested before it.
  return (
    <PageShell
      header={
        <PageHeader
          title={
            <span className="flex items-center gap-1">
              通知
              <InfoHint label="通知规则说明" intro={INTRO} items={RULES} />
            </span>
          }
          description={<span className="max-md:hidden">{INTRO}</span>}
          actions={
            <>
              <Button variant="secondary" disabled={busy || unread === 0} onClick={markAllRead}>
                <CheckCheck />
                全部已读
              </Button>
              <IconButton
                variant="secondary"
                label={isDemoBuild ? '重置模拟通知' : '刷新通知'}
                disabled={!isDemoBuild && (busy || isReading)}
                onClick={refresh}
              >
                {isDemoBuild ? <RotateCcw /> : <RefreshCw />}
              </IconButton>
            </>
          }
        />
      }
    >
      {error && isKnown ? (
        <p role="alert" className="text-bad text-small max-md:px-4">
          {error}
        </p>
      ) : null}
      <Sheet className="flex items-center gap-3 px-5 py-3 max-md:px-4">
        <NotificationKindIcon kind="system" />
        <span className="text-small">未读通知</span>
        <strong className="font-semibold text-figure text-ink">{isKnown ? unread : '—'}</strong>
        {isDemoBuild ? <span className="text-ink-3 text-note">此数量为前端模拟状态</span> : null}
      </Sheet>
      <Sheet>
        <SheetHead title="收件箱" count={isDemoBuild ? <StatusBadge>模拟数据</StatusBadge> : null}>
          <ListFilter aria-hidden="true" className="text-ink-3" />
        </SheetHead>
        <p className="px-5 text-small max-md:px-4">
          {isDemoBuild
            ? '点击通知查看完整内容，动作按钮在接入后将导航到对应业务页面。'
            : '仅展示当前登录账号收到的通知，不展示模拟内容。'}
        </p>
        <div className="flex flex-wrap gap-2 px-5 py-4 max-md:px-4">
          {filters.map((name) => (
            <Chip key={name} pressed={name === filter} onClick={() => setFilter(name)}>
              {name === '未读' && unread > 0 ? `未读 (${unread})` : name}
            </Chip>
          ))}
        </div>
        {!isKnown && isReading ? (
          <StatusPanel tone="loading" title="正在读取通知…" className={PANEL_PLACE} />
        ) : !isKnown ? (
          <StatusPanel
            tone="error"
            title="通知加载失败"
            description={error}
            className={PANEL_PLACE}
            action={
              <Button variant="secondary" onClick={refresh}>
                重试
              </Button>
            }
          />
        ) : shown.length > 0 ? (
          <ul className="divide-y divide-line border-line border-t">
            {shown.map((item) => (
              <InboxRow key={item.id} item={item} busy={busy} onMark={markRead} onOpen={open} />
            ))}
          </ul>
        ) : (
          <StatusPanel title={isDemoBuild ? '没有符合条件的通知。' : '当前没有通知。'} className={PANEL_PLACE} />
        )}
        {total > items.length ? (
          <div className="border-line border-t px-5 py-2.5 max-md:px-4">
            <EarlierNotices shown={items.length} />
          </div>
        ) : null}
      </Sheet>
      <NotificationDetailDialog item={opened} onClose={() => setOpened(undefined)} />
    </PageShell>
  );
}

/**
 * One notice across the page, with the text in full where the bell panel cuts it to two lines. The
 * text and the button at the end call the same `onOpen`; the icon marks without opening.
 */
function InboxRow({
  item,
  busy,
  onMark,
  onOpen,
}: {
  item: NotificationItem;
  busy: boolean;
  /**
   * Called for unread notices only, as `MarkReadButton` holds back the others.
   */
  onMark: (item: NotificationItem) => void;
  onOpen: (item: NotificationItem) => void;
}) {
  // Three columns on wide screens, two on narrow ones. There the last button falls into a new row
  // under the text, and its negative top margin lifts it back up beside the time.
  return (
    <li
      className={classNames(
        'grid grid-cols-[auto_1fr] items-start gap-x-3 gap-y-1 py-3 pr-5 pl-3.5 max-md:pr-4 max-md:pl-1.5 md:grid-cols-[auto_1fr_auto]',
        !item.read && 'bg-primary-soft/45',
      )}
    >
      <MarkReadButton item={item} busy={busy} onMark={onMark} />
      <button
        type="button"
        aria-label={`查看${item.title}详情`}
        onClick={() => onOpen(item)}
        className="flex min-w-0 flex-col items-start gap-1 text-left"
      >
        <span className="flex flex-wrap items-center gap-2">
          <span className={classNames('text-body text-ink', !item.read && 'font-semibold')}>
            {item.read ? null : <span className="sr-only">未读：</span>}
            {item.title}
          </span>
          <StatusBadge>{item.type}</StatusBadge>
        </span>
        {item.content ? (
          <span className="max-w-[38em] whitespace-pre-line text-ink-2 text-small">{item.content}</span>
        ) : null}
        <CourseDetailsList details={item.courseDetails} />
        <time dateTime={item.receivedAt} className="text-ink-3 text-note">
          {receivedTime(item.receivedAt, rowTime)}
        </time>
      </button>
      <Button
        variant="ghost"
        size="sm"
        onClick={() => onOpen(item)}
        className="-mr-2.5 max-md:col-start-2 max-md:-mt-9 max-md:justify-self-end"
      >
        查看详情
        <ChevronRight />
      </Button>
    </li>
  );
}
