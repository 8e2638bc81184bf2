/** Operators sign in on the console's own pages, without a password. */
export type LoginMode = 'platform' | 'teaching';

const START_PATH = '/workbench/';

export function isPlatformLoginPath(path: string): boolean {
  let plain = path;
  try {
    plain = decodeURIComponent(path);
  } catch {
    // A path that cannot be decoded is compared as it stands.
  }
  return /^(\/workbench)?\/(admin|platform)(\/|$)/i.test(plain);
}

interface PageAddress {
  pathname: string;
  search: string;
}

/** Where a WeChat login leads back to. `route` is the address below `/workbench`. */
export function loginReturnPath(mode: LoginMode, route: PageAddress, page: PageAddress): string {
  if (mode === 'teaching') {
    const isWorkbench = page.pathname === '/workbench' || page.pathname.startsWith(START_PATH);
    return isWorkbench ? page.pathname + page.search : START_PATH;
  }
  if (!isPlatformLoginPath(route.pathname)) return START_PATH;
  const path = route.pathname.startsWith(START_PATH) ? route.pathname : `/workbench${route.pathname}`;
  return path + route.search;
}
