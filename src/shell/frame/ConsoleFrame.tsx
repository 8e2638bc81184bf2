/*
 * Lays out an admin console around the routed page, with all wording and navigation handed in by
 * the caller. The navigation is drawn in the fixed sidebar and, on narrower screens, in a drawer
 * opened from the top bar; the frame holds only whether that drawer is open. The page sits in an
 * error boundary keyed by the path, so going to another path clears a failure, and also mounts the
 * page afresh.
 */
import { ArrowLeft, Menu } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Link, Outlet, useLocation } from 'react-router';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { IconButton } from '#core/kit/Button.tsx';
import { ErrorBoundary } from '#core/kit/ErrorBoundary.tsx';
import { useSession } from '#core/session/session.ts';
import { Brand } from './Brand.tsx';
import { MobileDrawer } from './MobileDrawer.tsx';
import { SidebarScroller } from './SidebarScroller.tsx';

interface ConsoleFrameProps {
  /**
   * Ends up as `data-page-shell` on the main element.
   */
  shell: 'school-admin' | 'platform-admin';
  /** What the navigation is called, as "学校管理导航". */
  navigationName: string;
  /** Under the mark. */
  subtitle: string;
  /** Between the mark and the navigation: whose console it is. */
  owner?: ReactNode;
  /**
   * Called once for the sidebar without an argument and once for the open drawer with the function
   * that closes it. Its links should call `onNavigate`, or the drawer stays open over the new
   * page.
   */
  navigation: (onNavigate?: () => void) => ReactNode;
  /** Two lines in the top bar of phones, which have no sidebar. */
  phoneTitle: [title: string, note: string];
  /**
   * Placed once, in the top bar, between the titles for phones and the person.
   */
  search: ReactNode;
  /** Who works here, and what she is called without a name. */
  memberNote: string;
  /**
   * The last resort for the name, whose first character also fills the circle when there is no
   * picture.
   */
  nameless: string;
  /** The breadcrumbs. */
  trail: ReactNode;
  /** Stands in place of a page that broke. */
  failure: { title: string; description: string };
}

/** The frame of a console: navigation at the left, search and person at the top, the routed page between. */
export function ConsoleFrame(props: ConsoleFrameProps) {
  // `props` is kept whole because the top bar gets all of it and picks its own part.
  const { shell, navigationName, subtitle, owner, navigation, trail, failure } = props;
  const { pathname } = useLocation();
  // The drawer is mounted only while open: its focus handling runs on mounting and gives the focus
  // back on unmounting, so hiding it by style instead would break both.
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  const closeDrawer = () => setDrawerOpen(false);

  return (
    <div>
      <aside className="fixed inset-y-0 left-0 z-30 flex w-64 flex-col border-line border-r bg-canvas max-lg:hidden">
        <div className="flex h-17 shrink-0 items-center px-5">
          <Brand subtitle={subtitle} />
        </div>
        {owner}
        <SidebarScroller className="kit-more-below px-3">{navigation()}</SidebarScroller>
        <div className="px-3 pb-3">
          <BackToWorkbench />
        </div>
      </aside>

      <div className="min-h-dvh lg:pl-64">
        <TopBar {...props} onOpenDrawer={() => setDrawerOpen(true)} />
        <main data-page-shell={shell} className="relative mr-(--side-panel) px-6 pt-5 pb-22 max-md:px-0 max-md:pt-3">
          <nav aria-label="当前位置" className="mb-4 flex h-6 items-center gap-1.5 text-small max-md:mb-2 max-md:px-4">
            {trail}
          </nav>
          <ErrorBoundary key={pathname} {...failure}>
            <Outlet />
          </ErrorBoundary>
        </main>
      </div>

      {isDrawerOpen ? (
        <MobileDrawer
          label={navigationName}
          closeLabel={`关闭${navigationName}`}
          subtitle={subtitle}
          onClose={closeDrawer}
          foot={<BackToWorkbench onNavigate={closeDrawer} />}
        >
          {navigation(closeDrawer)}
        </MobileDrawer>
      ) : null}
    </div>
  );
}

/**
 * Used in the sidebar without a handler and at the foot of the drawer with the one that closes it.
 */
function BackToWorkbench({ onNavigate }: { onNavigate?: () => void }) {
  return (
    <Link
      to="/"
      onClick={onNavigate}
      className="flex h-9 items-center gap-2.5 rounded-control px-2.5 text-ink-2 transition-colors hover:bg-sunken hover:text-ink max-lg:h-11"
    >
      <ArrowLeft aria-hidden="true" />
      返回教学工作台
    </Link>
  );
}

/**
 * Its menu button carries `data-opens-drawer`, by which `MobileDrawer` finds a place for the focus
 * when the element that had it before is gone.
 */
function TopBar({
  navigationName,
  phoneTitle: [title, note],
  search,
  memberNote,
  nameless,
  onOpenDrawer,
}: ConsoleFrameProps & { onOpenDrawer: () => void }) {
  const { session } = useSession();
  // `||` passes over empty strings as well as missing values. A display name of two blanks with
  // the account label "demo" gives "demo", and "D" in the circle. The spread there takes a whole
  // character even where it needs two code units.
  const name = session?.displayName?.trim() || session?.accountLabel || session?.email || nameless;
  return (
    <header className="sticky top-0 z-20 flex h-(--top-bar) items-center gap-4 border-line border-b bg-canvas px-6 max-md:px-2">
      <IconButton label={`打开${navigationName}`} data-opens-drawer onClick={onOpenDrawer} className="lg:hidden">
        <Menu className="size-5" />
      </IconButton>
      <div className="min-w-0 md:hidden">
        <p className="truncate font-semibold text-ink">{title}</p>
        <p className="text-ink-3 text-note">{note}</p>
      </div>
      {search}
      <div className="ml-auto min-w-0 text-right max-sm:hidden">
        <p className="truncate text-ink text-small">{name}</p>
        <p className="text-ink-3 text-note">{memberNote}</p>
      </div>
      {session?.avatarUrl ? (
        <AvatarImage src={session.avatarUrl} fallback={name[0]} alt="" className="size-9 max-sm:ml-auto" />
      ) : (
        <span
          aria-hidden="true"
          className="grid size-9 shrink-0 place-items-center rounded-full bg-primary-soft font-semibold text-primary max-sm:ml-auto"
        >
          {[...name][0]?.toUpperCase()}
        </span>
      )}
    </header>
  );
}
