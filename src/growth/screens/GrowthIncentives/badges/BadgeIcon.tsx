import { Lock } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import type { BadgeRecord, BadgeScope } from '../../../contract/achievements.ts';
import { badgePicture } from '../../../model/badge-gallery.ts';

/** The medal itself once it is earned, before that its shadow, and a lock where it is still a surprise. */
export function BadgeIcon({ scope, badge: { status, iconIndex } }: { scope: BadgeScope; badge: BadgeRecord }) {
  if (status === 'SEALED' || iconIndex === null) {
    return (
      <span className="grid size-18 shrink-0 place-items-center rounded-control bg-ink-2 text-sheet opacity-50 dark:bg-line dark:text-ink-2 dark:opacity-100">
        <Lock className="size-6" />
      </span>
    );
  }
  return (
    <img
      src={badgePicture(scope, iconIndex)}
      alt=""
      width={72}
      height={72}
      loading="lazy"
      decoding="async"
      className={classNames(
        'size-18 shrink-0 object-contain [image-rendering:pixelated]',
        status !== 'EARNED' && 'opacity-60 grayscale',
      )}
    />
  );
}
