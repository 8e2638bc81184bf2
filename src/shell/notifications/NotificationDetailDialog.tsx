/*
 * Shows a single notice in a dialog: its text, its lessons and whatever can be followed up from
 * it. The payload yields a reminder, the notice a resource link, and `useNoticePage` a page of the
 * app, each of which may be missing. Links to such a page close the dialog on the way.
 */
import { Link } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';
import { Dialog } from '#core/kit/Dialog.tsx';
import { CourseDetailsList } from './CourseDetailsList.tsx';
import { NotificationKindIcon } from './NotificationKindIcon.tsx';
import { useNoticePage } from './notice-page.ts';
import { type NotificationItem, notificationCategory, notificationResourceSlug, receivedTime } from './notification.ts';
import { ReminderSection } from './reminders/ReminderSection.tsx';
import { reminderReference } from './reminders/reminder.ts';

/** One notice with all that it brings along; open while there is an `item`. */
export function NotificationDetailDialog({ item, onClose }: { item?: NotificationItem; onClose: () => void }) {
  // The hooks sit in the inner component, which is mounted only with an item, so they needn't cope
  // with a missing one.
  return item ? <NotificationDetails item={item} onClose={onClose} /> : null;
}

function NotificationDetails({ item, onClose }: { item: NotificationItem; onClose: () => void }) {
  const reminder = reminderReference(item.payload);
  const resource = notificationResourceSlug(item);
  // `isKnown` is false while the classes needed to judge the page are still unread. The line that
  // says there are no further details waits for it, or it could appear and then give way to a
  // link.
  const { page, isKnown } = useNoticePage(item);
  // The reminder section is keyed by the notice, so its state starts afresh when another notice
  // takes the place of this one.
  return (
    <Dialog
      open
      onClose={onClose}
      title={
        <span className="flex items-start gap-2">
          <NotificationKindIcon kind={notificationCategory(item)} className="mt-px" />
          {item.title}
        </span>
      }
      description={receivedTime(item.receivedAt, (time) => time.toLocaleString('zh-CN'))}
    >
      <div className="flex flex-col items-start gap-4 text-body">
        {item.content ? (
          <p className="w-full whitespace-pre-line rounded-control bg-sunken px-4 py-3 text-ink">{item.content}</p>
        ) : null}
        <CourseDetailsList details={item.courseDetails} />
        {resource ? (
          <a href={`/resources/${resource}`} className="text-primary hover:text-primary-strong">
            查看资源与更新说明
          </a>
        ) : null}
        {page ? (
          <Link to={page.path} onClick={onClose} className={buttonLook('secondary')}>
            {page.label}
          </Link>
        ) : null}
        {reminder ? <ReminderSection key={item.id} {...reminder} /> : null}
        {reminder || resource || page || !isKnown || item.courseDetails.length > 0 ? null : (
          <p className="text-ink-3 text-small">暂无更多结构化详情。</p>
        )}
      </div>
    </Dialog>
  );
}
