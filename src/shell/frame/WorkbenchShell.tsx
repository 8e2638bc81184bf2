/*
 * Builds the frame around the routed page and decides which of its parts a guest gets. A visitor
 * without a session counts as a guest unless this is a demo build, and that one flag picks the
 * foot of the sidebar and drawer, the wrapper around the page, and whether the login or the
 * assistant is mounted. The class list flows from the account and the query into the top bar,
 * while the collapsed state drives both the sidebar and the padding of the content beside it. A
 * press on the login button only sends a request, which the mounted login listener answers by
 * opening the dialog.
 */
import { useEffect, useLayoutEffect, useState } from 'react';
import { Outlet, useLocation } from 'react-router';
import { onGuestLoginRequired, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { ErrorBoundary } from '#core/kit/ErrorBoundary.tsx';
import { lazy } from '#core/lazy.tsx';
import { whenIdle } from '#core/page/when-idle.ts';
import { findRouteByPath } from '#core/registries/routes.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { trackPageView } from '#core/telemetry/usage-events.ts';
import { toastError } from '#core/toasts.tsx';
import { AccountMenu } from '../account/AccountMenu.tsx';
import { useCurrentAccount } from '../account/use-current-account.ts';
import { YabaoAssistantMount } from '../assistant/YabaoAssistantMount.tsx';
import { ClassroomDock } from '../navigation/ClassroomDock.tsx';
import { SidebarNav } from '../navigation/SidebarNav.tsx';
import { GuestArea } from './GuestArea.tsx';
import { Sidebar } from './Sidebar.tsx';
import { SkipLink } from './SkipLink.tsx';
import { TopBar } from './TopBar.tsx';
import { usePlaceOnPage } from './use-place-on-page.ts';
import { useSidebarCollapsed } from './use-sidebar-collapsed.ts';
import { useWorkspaceClasses } from './use-workspace-classes.ts';

// Most windows are wide, and never need it.
const MobileDrawer = lazy(async () => (await import('./MobileDrawer.tsx')).MobileDrawer);

function preloadDrawer(): void {
  const isNarrow = window.matchMedia('(width < 64rem)').matches;
  // The width is read once, at mount, so a window narrowed later gets no early load. A failed
  // preload is swallowed here because nobody has asked for the drawer yet.
  if (isNarrow) whenIdle(() => void MobileDrawer.preload().catch(() => undefined));
}

/** The frame of every teacher page: sidebar, top bar, and the page between them. */
export function WorkbenchShell() {
  const { session } = useSession();
  const isGuest = !session && !isDemoBuild;
  const { pathname, search } = useLocation();
  const { accountId, workspaceName, canInviteTeachers } = useCurrentAccount();
  // Guests pass no account id, so the hook makes none of its desktop updates for them. The query
  // goes along because a change of it makes the hook read the list again and may select another
  // class.
  const classes = useWorkspaceClasses(isGuest ? undefined : accountId, search);
  const [collapsed, toggleCollapsed] = useSidebarCollapsed();
  // Closing happens through `closeDrawer` alone, so whatever navigates from inside the drawer has
  // to be given it; a changed address does not close the drawer by itself.
  const [drawerOpen, setDrawerOpen] = useState(false);
  const closeDrawer = () => setDrawerOpen(false);

  // Keyed on the path only: a filter that changes just the query does not count as another view.
  useEffect(() => trackPageView(pathname), [pathname]);
  useEffect(preloadDrawer, []);
  usePlaceOnPage();
  useDesktopFailureNotices();

  // The route id as key remounts the boundary when another route is shown, which drops a caught
  // error. Without it, the error text could stay in place after the teacher has moved on. Paths of
  // the same route share one boundary.
  const page = (
    <ErrorBoundary
      key={findRouteByPath(pathname)?.id}
      place={pathname}
      title="当前页面出现异常"
      description="这个页面刚才遇到了未处理的错误；左侧导航仍然可用，重新加载即可恢复。"
    >
      <Outlet />
    </ErrorBoundary>
  );

  // `isGuest || undefined` leaves the attribute out for signed-in users, since React would write
  // `false` on a data attribute as the text "false". The negative tab index lets a script focus
  // the main area without adding a tab stop.
  return (
    <div data-desktop-app-shell>
      <SkipLink />
      <Sidebar
        collapsed={collapsed}
        onToggle={toggleCollapsed}
        canInviteTeachers={canInviteTeachers}
        foot={
          isGuest ? (
            <LoginButton short={collapsed} />
          ) : (
            <AccountMenu canInviteTeachers={canInviteTeachers} compact={collapsed} />
          )
        }
      />
      <div
        data-desktop-content
        data-sidebar-state={collapsed ? 'collapsed' : 'expanded'}
        className={classNames('min-h-dvh', collapsed ? 'lg:pl-17' : 'lg:pl-64')}
      >
        <TopBar classes={classes} workspaceName={workspaceName} onOpenDrawer={() => setDrawerOpen(true)} />
        <main
          id="page"
          tabIndex={-1}
          data-page-shell="teacher"
          data-desktop-main
          data-desktop-page={findRouteByPath(pathname)?.id}
          data-guest-preview={isGuest || undefined}
          className="mr-(--side-panel) px-6 outline-none pt-6 pb-22 max-md:px-0 max-md:pt-0"
        >
          {isGuest ? <GuestArea>{page}</GuestArea> : page}
        </main>
      </div>
      <ClassroomDock />
      {drawerOpen ? (
        <MobileDrawer
          onClose={closeDrawer}
          foot={
            isGuest ? <LoginButton /> : <AccountMenu canInviteTeachers={canInviteTeachers} onNavigate={closeDrawer} />
          }
        >
          <SidebarNav canInviteTeachers={canInviteTeachers} onNavigate={closeDrawer} />
        </MobileDrawer>
      ) : null}
      {isGuest ? <GuestLogin /> : <YabaoAssistantMount />}
    </div>
  );
}

function LoginButton({ short = false }: { short?: boolean }) {
  return (
    <Button block onClick={requestGuestLogin} className={short ? 'px-0' : undefined}>
      {short ? '登录' : '登录 / 注册'}
    </Button>
  );
}

const LoginDialog = lazy(async () => (await import('#core/login/LoginDialog.tsx')).LoginDialog);

/** Opens the login whenever something asks for it. It stays mounted, so that half a phone number survives closing. */
function GuestLogin() {
  // Undefined until the first request, then true or false.
  const [open, setOpen] = useState<boolean>();
  // Before the page's own effects: leading a guest back to an open page asks for the login at once.
  useLayoutEffect(() => onGuestLoginRequired(() => setOpen(true)), []);
  // The comparison must stay with undefined: a plain `!open` would unmount the closed dialog
  // together with what was typed into it.
  if (open === undefined) return null;
  return <LoginDialog open={open} onOpenChange={setOpen} />;
}

function useDesktopFailureNotices(): void {
  useEffect(() => {
    const show = (event: Event) => {
      // A plain event, a detail without a message, or a message that is not text or only spaces,
      // such as '  ', all end in the fallback text below.
      const message = event instanceof CustomEvent ? event.detail?.message : undefined;
      toastError(typeof message === 'string' && message.trim() ? message : '本地离线资料状态更新失败，请重试。');
    };
    window.addEventListener('kelvo:desktop-auth-revocation-failed', show);
    return () => window.removeEventListener('kelvo:desktop-auth-revocation-failed', show);
  }, []);
}
