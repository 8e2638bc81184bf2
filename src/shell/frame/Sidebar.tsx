/*
 * Draws the desktop sidebar, either at full width or as a narrow column of icons. It keeps no
 * state: the caller holds `collapsed` and changes it in `onToggle`. Both forms use the same
 * elements with other classes, so the scrolling part stays mounted when the width changes.
 */
import { PanelLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { SidebarNav } from '../navigation/SidebarNav.tsx';
import { Brand } from './Brand.tsx';
import { SidebarScroller } from './SidebarScroller.tsx';

export function Sidebar({
  collapsed,
  onToggle,
  canInviteTeachers,
  foot,
}: {
  /**
   * Must reach the mark, the navigation and the spacing together, as the narrow column has no room
   * for the full form of any of them.
   */
  collapsed: boolean;
  onToggle: () => void;
  canInviteTeachers: boolean;
  foot: ReactNode;
}) {
  // When collapsed, the toggle lies over the mark and is transparent until hovered or focused. It
  // is not removed, so the keyboard can still reach it.
  return (
    <aside
      aria-label="侧边栏"
      data-desktop-sidebar
      data-sidebar-state={collapsed ? 'collapsed' : 'expanded'}
      className={classNames(
        'fixed inset-y-0 left-0 z-30 flex flex-col border-line border-r bg-canvas text-ink-2 max-lg:hidden',
        collapsed ? 'w-17' : 'w-64',
      )}
    >
      <div
        className={classNames(
          'group relative flex h-17 shrink-0 items-center',
          collapsed ? 'justify-center' : 'justify-between pr-4 pl-5',
        )}
      >
        <Brand compact={collapsed} />
        <IconButton
          label={collapsed ? '展开侧边栏' : '收起侧边栏'}
          onClick={onToggle}
          className={
            collapsed ? 'absolute bg-canvas opacity-0 focus-visible:opacity-100 group-hover:opacity-100' : undefined
          }
        >
          <PanelLeft className="size-4.5" />
        </IconButton>
      </div>
      {/* The cards of the icon column reach out of it: no fading edge may cut them. */}
      <SidebarScroller data-desktop-sidebar-nav className={collapsed ? 'px-2' : 'kit-more-below px-3'}>
        <SidebarNav compact={collapsed} canInviteTeachers={canInviteTeachers} />
      </SidebarScroller>
      <div className={collapsed ? 'px-2 pb-3' : 'px-3 pb-3'}>{foot}</div>
    </aside>
  );
}
