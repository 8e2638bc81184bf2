import { useEffect, useRef } from 'react';
import { Navigate, type RouteObject, useLocation, useNavigate, useRoutes } from 'react-router';
import { rememberDesktopNames, trySyncDesktopIdentity } from '#core/desktop/desktop.ts';
import { lazy } from '#core/lazy.tsx';
import { whenIdle } from '#core/page/when-idle.ts';
import { findRouteByPath, type RouteDescriptor, RouteRegistry } from '#core/registries/routes.ts';
import {
  getSelectedClassId,
  isDemoId,
  setSelectedClassId,
  useSelectedAccountId,
} from '#core/request/request-context.ts';
import { useTimesOver } from '#core/request/session-over.ts';
import { isThere, takeReturnPath } from '#core/session/return-path.ts';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { PageRouting } from '#core/WorkbenchRouter.tsx';
import { WorkbenchShell } from '#shell/frame/WorkbenchShell.tsx';
import {
  lazyPage,
  ModuleLoadingFallback,
  namePages,
  preloadPageAt,
  preloadPointedPages,
  routeElement,
} from '#shell/page-modules.tsx';
import { getAndroidSharePlugin } from '#shell/personal/courseware/android-share.ts';
import { consoleLayouts, pages } from './pages.ts';

namePages(pages);

// What nobody sees comes after what everybody waits for.
const unseen = { whenMissing: 'HIDE' } as const;
const RouteTrackers = lazy(
  async () => {
    await new Promise<void>(whenIdle);
    return (await import('#shell/RouteTrackers.tsx')).RouteTrackers;
  },
  null,
  unseen,
);
const SignInAgain = lazy(async () => (await import('#core/session/SignInAgain.tsx')).default);
const AndroidShareUploader = lazy(
  async () => (await import('#shell/personal/courseware/AndroidShareUploader.tsx')).AndroidShareUploader,
  null,
  unseen,
);

export { prepareFirstPage } from '#shell/page-modules.tsx';

/** The root of every screen: each page of the route table in its frame. */
export default function AppRoot() {
  useReturnAfterSignIn();
  useDesktopIdentity();
  const hasDemoRemains = useDemoRemainsCleared();
  return hasDemoRemains ? <ModuleLoadingFallback /> : <Screens />;
}

/** The settings open over the page they were called from, which stays as it is. */
function Screens() {
  const { pathname, state } = useLocation();
  const navigate = useNavigate();
  const { session } = useSession();
  const timesOver = useTimesOver();
  return (
    <>
      <RouteTrackers />
      {session && timesOver > 0 ? <SignInAgain user={session} timesOver={timesOver} /> : null}
      {getAndroidSharePlugin() ? <AndroidShareUploader /> : null}
      <PageRouting>
        <Page />
      </PageRouting>
      {state?.backgroundLocation && findRouteByPath(pathname)?.component === 'settings'
        ? routeElement('settings', () => navigate(-1))
        : null}
    </>
  );
}

function Page() {
  return useRoutes(routesAt(useLocation().pathname));
}

type Frame = 'none' | 'teacher' | keyof typeof consoleLayouts;

function frameOf({ status, shell }: RouteDescriptor): Frame {
  if (status === 'RETIRED' || shell === 'public') return 'none';
  return shell && shell in consoleLayouts ? (shell as keyof typeof consoleLayouts) : 'teacher';
}

function pagesIn(frame: Frame): RouteObject[] {
  return RouteRegistry.all
    .filter((route) => frameOf(route) === frame)
    .map((route) => ({ id: route.id, path: route.path, element: routeElement(route.component) }));
}

const elsewhere: RouteObject = { path: '*', element: <Navigate to="/" replace /> };

const pageRoutes: RouteObject[] = [
  ...pagesIn('none'),
  { element: <WorkbenchShell />, children: pagesIn('teacher') },
  ...Object.entries(consoleLayouts).map(([shell, load]) => {
    const Layout = lazyPage(load);
    return { element: <Layout />, children: pagesIn(shell as Frame) };
  }),
  elsewhere,
];

/**
 * The router ranks all routes that it is given at every step, which takes longer than drawing most pages: so it gets the
 * one that fits, in its frame. An address that no route knows by itself is left to it.
 */
function routesAt(path: string): RouteObject[] {
  const id = findRouteByPath(path)?.id;
  const frame = id && pageRoutes.find((route) => route.id === id || route.children?.some((page) => page.id === id));
  if (!frame) return pageRoutes;
  const page = frame.children && { ...frame, children: frame.children.filter((child) => child.id === id) };
  return [(page as RouteObject) ?? frame, elsewhere];
}

// The module of the first page is asked for at once, not only when the frame around it is drawn.
preloadPageAt(window.location);

preloadPointedPages();

/** Somebody who signs in from the guest preview must not stay on its demo class. Returns whether she still is. */
function useDemoRemainsCleared(): boolean {
  const { session } = useSession();
  const { pathname, search, hash, state } = useLocation();
  const navigate = useNavigate();
  const query = new URLSearchParams(search);
  const remains =
    Boolean(session) && (isDemoId(query.get('classId')) || isDemoId(getSelectedClassId()) || query.get('demo') === '1');

  // No layout effect: at the first drawing the router doesn't listen yet while those run.
  useEffect(() => {
    if (!remains) return;
    setSelectedClassId(null);
    const rest = new URLSearchParams(search);
    rest.delete('classId');
    rest.delete('demo');
    // Through the router even when the address stays the same, so that this runs once more and finds nothing.
    navigate({ pathname, search: rest.toString(), hash }, { replace: true, state });
  }, [remains, pathname, search, hash, state, navigate]);

  return remains;
}

/** A newcomer goes there after her first class, unless she leaves the way to it for another page. */
function useReturnAfterSignIn(): void {
  const { session } = useSession();
  const { pathname, state } = useLocation();
  const isBeginning = findRouteByPath(state?.backgroundLocation?.pathname ?? pathname)?.component === 'onboarding';
  const began = useRef(isBeginning);
  useEffect(() => {
    if (!session || isBeginning) return;
    const target = takeReturnPath();
    if (target && !began.current && !isThere(target, window.location)) window.location.replace(target);
  }, [session, isBeginning]);
}

/** Tells the desktop app whose offline data it may keep. */
function useDesktopIdentity(): void {
  const { session, availableAccounts, initialClasses, initialClassesAccountId } = useSession();
  const workspaceId = useSelectedAccountId() ?? availableAccounts[0]?.id;
  useEffect(() => {
    if (!session || !workspaceId || availableAccounts.length === 0) return;
    if (!initialClasses && !initialClassesAccountId) return;
    const accountId = sessionOwnerId(session);
    const classes = initialClassesAccountId === workspaceId ? initialClasses : undefined;
    if (classes) rememberDesktopNames(accountId, availableAccounts, workspaceId, classes);
    void trySyncDesktopIdentity({
      accountId,
      workspaceIds: availableAccounts.map((account) => account.id),
      workspaceId,
      classIds: classes?.map((record) => record.id),
    });
  }, [session, availableAccounts, initialClasses, initialClassesAccountId, workspaceId]);
}
