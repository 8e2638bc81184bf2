/*
 * Small marks for follow-ups: a status badge whose colour and label follow from the status, and a
 * round badge with the first character of a name.
 */
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { FollowupStatus } from '../../contract/followups.ts';
import { STATUS_LABELS } from '../../model/followups.ts';

export function FollowupBadge({ status }: { status: FollowupStatus }) {
  return <StatusBadge tone={status === 'IN_PROGRESS' ? 'info' : 'success'}>{STATUS_LABELS[status]}</StatusBadge>;
}

/** Whom a follow-up is about, in one character. */
export function NameBadge({ name, warns = false, className }: { name: string; warns?: boolean; className: string }) {
  // Hidden from screen readers. Spreading splits by code point, so a rare character is not cut in
  // half; a blank name gives 学.
  return (
    <span
      aria-hidden="true"
      className={classNames(
        'inline-grid shrink-0 place-items-center rounded-full font-semibold',
        warns ? 'bg-warn-soft text-warn' : 'bg-primary-soft text-primary',
        className,
      )}
    >
      {[...name.trim()][0] ?? '学'}
    </span>
  );
}
