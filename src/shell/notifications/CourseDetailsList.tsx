/*
 * Lists the lessons of a notice as up to two lines each, when and what, in a tighter form for the
 * bell panel.
 */
import { classNames } from '#core/kit/class-names.ts';
import { type CourseDetail, courseLines } from './notification.ts';

/** The lessons that a notice tells of. */
export function CourseDetailsList({
  details,
  compact = false,
}: {
  details: readonly CourseDetail[];
  compact?: boolean;
}) {
  // Details that yield neither line go before the count is taken, so a notice with nothing but
  // such details renders no empty, labelled list.
  const lessons = details.map(courseLines).filter(({ when, what }) => when || what);
  if (lessons.length === 0) return null;
  return (
    <ul
      aria-label="课程详情"
      className={classNames(
        'flex flex-col border-line-strong border-l-2 pl-2.5',
        compact ? 'gap-1 text-note' : 'gap-1.5 text-small',
      )}
    >
      {lessons.map(({ when, what }) => (
        <li key={`${when} ${what}`}>
          {when ? <p className="text-ink-3">{when}</p> : null}
          {what ? <p className="text-ink">{what}</p> : null}
        </li>
      ))}
    </ul>
  );
}
