import { findRouteByPath, listNavigationRoutes } from '#core/registries/routes.ts';
import { answersOneTimeLink } from '#core/request/request-context.ts';

/** The class, and the public resource for which a page asks to sign in. */
const PLAIN = ['classId', 'resource', 'revision', 'openResource'];

/** These ask by themselves to sign in. */
export const ASKING_PAGES = ['school-circle', 'school-create', 'school-friends', 'school-start'];

type Address = { pathname: string; search: string; hash: string };

/**
 * Guests see the pages of the navigation, each in its plain form, and whoever confirms something signs in where it is
 * asked. Returns where an address outside of these leads,
 * or nothing when the guest may stay.
 */
export function guestTarget({ pathname, search, hash }: Address): string | undefined {
  if (answersOneTimeLink(pathname, search)) return undefined;
  const route = findRouteByPath(pathname);
  if (route && ASKING_PAGES.includes(route.component)) return undefined;
  const isPlain = !hash && [...new URLSearchParams(search).keys()].every((key) => PLAIN.includes(key));
  if (route?.navigation && isPlain) return undefined;
  const open = route ? listNavigationRoutes(route.domainId) : [];
  const nearest =
    open.find((candidate) => candidate === route) ??
    open.find((candidate) => pathname.startsWith(`${candidate.path}/`)) ??
    open[0];
  return nearest?.path ?? '/';
}
