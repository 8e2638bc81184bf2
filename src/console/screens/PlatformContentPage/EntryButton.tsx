import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/** A row of a list beside what it opens. */
export function EntryButton({
  title,
  note,
  isOpen,
  paused = false,
  onOpen,
}: {
  title: ReactNode;
  note: ReactNode;
  isOpen: boolean;
  /** Not to be opened for a moment. */
  paused?: boolean;
  onOpen: () => void;
}) {
  return (
    <li>
      <button
        type="button"
        aria-current={isOpen || undefined}
        aria-disabled={paused || undefined}
        onClick={paused ? undefined : onOpen}
        className={classNames(
          'block w-full px-5 py-2 text-left transition-colors focus-visible:-outline-offset-2 max-md:px-4',
          isOpen ? 'bg-primary-soft shadow-[inset_3px_0_var(--color-primary)]' : 'hover:bg-sunken',
        )}
      >
        <span className="block truncate text-ink">{title}</span>
        <span className="block text-ink-3 text-note">{note}</span>
      </button>
    </li>
  );
}

/** A list and beside it what was chosen there; on phones one below the other. */
export const besideList =
  'grid lg:grid-cols-[18rem_minmax(0,1fr)] lg:divide-x lg:divide-line max-lg:divide-y max-lg:divide-line';
