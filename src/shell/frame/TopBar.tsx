/*
 * Draws the bar above the teacher's pages: class picker, trail, term, search, assistant and
 * notifications. What there is to show decides the parts: without classes or a term, that part
 * goes together with its dividing line. The session decides the right end, where a guest outside
 * the demo build gets a login button in place of the bell.
 */
import { Calendar, Menu } from 'lucide-react';
import type { ClassRecord } from '#core/classes/workspace-classes.ts';
import { requestGuestLogin } from '#core/guest/guest-preview.ts';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { NotificationBell } from '../notifications/NotificationBell.tsx';
import { FeatureSearch } from '../search/FeatureSearch.tsx';
import { teacherSearchEntries } from '../search/teacher-search-entries.ts';
import { AssistantCard } from './AssistantCard.tsx';
import { Breadcrumb } from './Breadcrumb.tsx';
import { ClassPicker } from './ClassPicker.tsx';
import { termText } from './term-text.ts';

export function TopBar({
  classes,
  workspaceName,
  onOpenDrawer,
}: {
  /**
   * When empty, the picker is left out, so it is not drawn without an option to choose.
   */
  classes: readonly ClassRecord[];
  workspaceName: string;
  /**
   * Called by the menu button, which is there only below the width at which the sidebar appears.
   * Its `data-opens-drawer` mark lets `MobileDrawer` return the focus to it.
   */
  onOpenDrawer: () => void;
}) {
  const { session, schoolContext } = useSession();
  // A falsy text leaves out the calendar icon and the line before it too.
  const term = termText(schoolContext);
  return (
    <header
      data-desktop-topbar
      className="sticky top-0 z-20 flex h-(--top-bar) items-center gap-4 border-line border-b bg-canvas px-6 text-ink-2 max-lg:gap-3 max-md:px-2 max-sm:gap-1"
    >
      <IconButton
        label="打开导航"
        data-opens-drawer
        data-settings-return-focus
        onClick={onOpenDrawer}
        className="lg:hidden"
      >
        <Menu className="size-5" />
      </IconButton>
      {classes.length > 0 ? (
        <>
          <ClassPicker classes={classes} />
          <Line />
        </>
      ) : null}
      <Breadcrumb workspaceName={workspaceName} />
      {term ? (
        <>
          <Line />
          <p className="flex min-w-0 items-center gap-1.5 text-ink-3 text-small max-sm:hidden">
            <Calendar aria-hidden="true" className="size-3.5" />
            <span className="truncate">{term}</span>
          </p>
        </>
      ) : null}
      <div data-desktop-search="true" className="mx-auto max-w-80 flex-1 basis-32 max-md:hidden">
        <FeatureSearch routes={teacherSearchEntries} />
      </div>
      <div className="flex shrink-0 items-center max-md:ml-auto max-md:gap-1">
        {isDemoBuild ? <StatusBadge className="max-md:hidden">演示数据，真实业务接入中</StatusBadge> : null}
        <AssistantCard />
        {session || isDemoBuild ? (
          <NotificationBell />
        ) : (
          <Button variant="secondary" onClick={requestGuestLogin}>
            <span className="max-sm:hidden">演示数据 · </span>登录
          </Button>
        )}
      </div>
    </header>
  );
}

/**
 * Disappears at the same width as the trail and the term, so no line is left standing between
 * parts that are hidden. It is decoration only, and kept from screen readers.
 */
function Line() {
  return <span aria-hidden="true" className="h-5 w-px shrink-0 bg-line-strong max-sm:hidden" />;
}
