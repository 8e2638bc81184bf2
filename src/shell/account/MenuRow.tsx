/*
 * Gives the rows of the account menus one shape: a button with the menuitem role, an icon and its
 * content.
 */
import type { LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from '#core/kit/class-names.ts';

/**
 * The rest is spread after type and role, so a caller can replace those, and before className, so
 * the row's own look stands whatever is passed. This is how hover events, ARIA attributes and
 * disabled reach the button.
 */
export function MenuRow({
  icon: Icon,
  danger = false,
  children,
  ...rest
}: ComponentProps<'button'> & { icon: LucideIcon; danger?: boolean }) {
  return (
    <button
      type="button"
      role="menuitem"
      {...rest}
      className={classNames(
        'flex h-control w-full items-center gap-2.5 rounded-stamp px-2.5 text-left text-body transition-colors hover:bg-sunken focus-visible:bg-sunken focus-visible:-outline-offset-2 disabled:text-ink-3',
        danger ? 'text-bad' : 'text-ink',
      )}
    >
      <Icon aria-hidden="true" />
      {children}
    </button>
  );
}
