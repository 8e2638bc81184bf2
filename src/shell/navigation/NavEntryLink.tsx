import type { ReactNode } from 'react';
import { NavLink, type NavLinkProps } from 'react-router';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { preloadRouteModule } from '../page-modules.tsx';

/** For a button that leads to a page; links do so by themselves. */
export function preloadOnPointing(component: string) {
  const preload = () => preloadRouteModule(component);
  return { onPointerEnter: preload, onFocus: preload };
}

/** A link to a page of the navigation. It knows when the page is the current one. */
export function NavEntryLink({
  route,
  title,
  className,
  onNavigate,
  children,
}: {
  route: RouteDescriptor;
  title?: string;
  className: NavLinkProps['className'];
  onNavigate?: () => void;
  children: ReactNode;
}) {
  return (
    <NavLink
      to={route.path}
      end={route.end ?? false}
      title={title}
      aria-label={title}
      data-guest-route={route.path}
      data-guest-label={route.label}
      onClick={onNavigate}
      className={className}
    >
      {children}
    </NavLink>
  );
}
