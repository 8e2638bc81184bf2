import type { ComponentType, ReactElement } from 'react';
import { Spinner } from '#core/kit/Spinner.tsx';
import { lazy } from '#core/lazy.tsx';
import { prepareNameOrder } from '#core/name-order.ts';
import { whenIdle } from '#core/page/when-idle.ts';
import { findRouteByPath } from '#core/registries/routes.ts';
import type { SessionUser } from '#core/session/session.ts';
import Dashboard, { preloadDashboard, prepareDashboard } from './dashboard/Dashboard.tsx';

/** A page's module. Its default export is the page: it takes no properties and reads the address and session itself. */
export interface PageModule {
  default: ComponentType;
  /** Begins to read what the page shows first, as soon as the pointer or the focus reaches a link to it. */
  readAhead?: (query: URLSearchParams) => void;
}

/** A page that doesn't come leaves its place to the error panel; one that can be closed lies over another and says so there. */
export const lazyPage = (load: () => Promise<PageModule>) =>
  lazy<{ onClose?: () => void }>(async () => (await load()).default, <ModuleLoadingFallback />, {
    whenMissing: 'THROW',
  });

const DomainPreview = lazyPage(() => import('./stand-ins/DomainPreview.tsx'));

type Pages = Record<string, () => Promise<PageModule>>;
let pages: Pages = {};
let lazyPages = new Map<string, ReturnType<typeof lazyPage>>();

/** Names the module of each page, before anything is drawn: the frame itself knows no page but the dashboard. */
export function namePages(named: Pages) {
  pages = named;
  // Made once: a lazy component made while rendering would mount anew each time.
  lazyPages = new Map(Object.entries(named).map(([component, load]) => [component, lazyPage(load)]));
}

/** The page of a component key of the route table. The dashboard comes with the frame, being what most visits begin with. */
export function routeElement(component: string, onClose?: () => void): ReactElement {
  const Page: ComponentType<{ onClose?: () => void }> =
    component === 'dashboard' ? Dashboard : (lazyPages.get(component) ?? DomainPreview);
  return <Page onClose={onClose} />;
}

/** Fetches a page before it is asked for, as when the pointer reaches its link. */
export function preloadRouteModule(component: string): void {
  const preload = component === 'dashboard' ? preloadDashboard : lazyPages.get(component)?.preload;
  // A failure here is not the page's failure: opening it loads it again.
  preload?.().catch(() => undefined);
}

const componentAt = (pathname: string) => findRouteByPath(pathname.replace(/^\/workbench/, ''))?.component ?? '';

/** The same for an address, as that of a link. */
export function preloadPageAt({ pathname }: { pathname: string }): void {
  preloadRouteModule(componentAt(pathname));
}

/** What is drawn with the frame where it is the first page: the dashboard, with which most visits begin. */
export async function prepareFirstPage(user: SessionUser | undefined): Promise<void> {
  // What can't be had now is the page's own to ask for.
  if (componentAt(window.location.pathname) === 'dashboard') await prepareDashboard(user).catch(() => undefined);
}

function readAhead({ pathname, search }: HTMLAnchorElement): void {
  if (pathname === window.location.pathname) return;
  const begin = (page: PageModule) => page.readAhead?.(new URLSearchParams(search));
  pages[componentAt(pathname)]?.().then(begin, () => undefined);
}

/** Every link fetches its page as soon as the pointer or the focus reaches it, and with it what the page reads first. */
export function preloadPointedPages(): void {
  let pointed: HTMLAnchorElement | null = null;
  const preload = ({ target }: Event) => {
    const link = target instanceof Element ? target.closest<HTMLAnchorElement>('a[href^="/workbench/"]') : null;
    if (link && link !== pointed) {
      preloadPageAt(link);
      readAhead(link);
      whenIdle(prepareNameOrder);
    }
    pointed = link;
  };
  document.addEventListener('pointerover', preload, { passive: true });
  document.addEventListener('focusin', preload);
}

export function ModuleLoadingFallback() {
  return (
    <p role="status" className="flex items-center justify-center gap-2 p-12 text-ink-3 text-small">
      <Spinner />
      正在加载模块…
    </p>
  );
}
