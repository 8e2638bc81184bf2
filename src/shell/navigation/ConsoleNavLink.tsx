/*
 * Renders one console page as a navigation link with an optional icon, badge and leaf. The look of
 * the current page hangs on `aria-current`, which the underlying NavLink sets when its route is
 * active.
 */
import type { ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { NavEntryLink } from './NavEntryLink.tsx';

/** A page in the navigation of a console. `badge` says why there is little to see yet. */
export function ConsoleNavLink({
  route,
  icon,
  badge,
  onNavigate,
}: {
  route: RouteDescriptor;
  icon?: ReactNode;
  badge?: string;
  onNavigate?: () => void;
}) {
  // Only one element takes the automatic left margin that pushes to the right end: the badge if
  // there is one, otherwise the leaf. An empty badge counts as none.
  return (
    <NavEntryLink
      route={route}
      onNavigate={onNavigate}
      className="group flex h-9 items-center gap-2.5 rounded-control px-2.5 transition-colors hover:bg-sunken hover:text-ink aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary max-lg:h-11"
    >
      {icon}
      {route.label}
      {badge ? <StatusBadge className="ml-auto">{badge}</StatusBadge> : null}
      <Leaf className={classNames('hidden size-2.5 group-aria-[current]:block', !badge && 'ml-auto')} />
    </NavEntryLink>
  );
}
