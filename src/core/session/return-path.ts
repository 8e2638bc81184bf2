import { findRouteByPath } from '#core/registries/routes.ts';
import { answersOneTimeLink, isDemoId } from '#core/request/request-context.ts';

const KEY = 'kelvoReturnTo';

/** The address within the site that a remembered path means. The public resource pages lie outside the workbench. */
export function resolveReturnPath(path: string, base: string): string {
  const absolute = path.startsWith('/') ? path : `/${path}`;
  const root = `/${base.replace(/^\/+|\/+$/g, '')}`;
  const isWhole = [root, '/resources'].some((start) => absolute === start || absolute.startsWith(`${start}/`));
  return isWhole ? absolute : root + absolute;
}

/** Remembers where somebody wanted to go, until she has signed in. */
export function keepReturnPath(path: string): void {
  try {
    sessionStorage.setItem(KEY, path);
  } catch {
    // Then she starts at the beginning.
  }
}

/** What a link says beyond the pages that everybody finds in the navigation would be lost with its address. */
export function keepLinkedPlace({ pathname, search, hash }: Pick<Location, 'pathname' | 'search' | 'hash'>): void {
  const route = findRouteByPath(pathname.replace(/^\/workbench(?=\/|$)/, ''));
  const query = new URLSearchParams(search);
  const classId = query.get('classId');
  if (!route || isDemoId(classId) || answersOneTimeLink(pathname, search)) return;
  const isPlain = route.path === '/' ? !classId : route.navigation && !search && !hash;
  if (!isPlain) keepReturnPath(pathname + search + hash);
}

/** Where the user wanted to go before signing in. */
export function readReturnPath(): string | undefined {
  try {
    const stored = sessionStorage.getItem(KEY);
    return stored ? resolveReturnPath(stored, '/workbench/') : undefined;
  } catch {
    return undefined;
  }
}

/** The same, asked once and then forgotten. */
export function takeReturnPath(): string | undefined {
  const path = readReturnPath();
  if (path) sessionStorage.removeItem(KEY);
  return path;
}

/** Whether somebody stands where `target` leads. A page that asks to sign in remembers itself without its query. */
export const isThere = (target: string, { pathname, search }: Pick<Location, 'pathname' | 'search'>): boolean =>
  target === pathname || target === pathname + search;
