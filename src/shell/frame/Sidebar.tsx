import { PanelLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { SidebarNav } from '../navigation/SidebarNav.tsx';
import { Brand } from './Brand.tsx';

export function Sidebar({
  collapsed,
  onToggle,
  canInviteTeachers,
  foot,
}: {
  collapsed: boolean;
  onToggle: () => void;
  canInviteTeachers: boolean;
  foot: ReactNode;
}) {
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
      <div
        data-desktop-sidebar-nav
        className={classNames('min-h-0 flex-1 overflow-y-auto pb-4', collapsed ? 'px-2' : 'px-3')}
      >
        <SidebarNav compact={collapsed} canInviteTeachers={canInviteTeachers} />
      </div>
      <div className={collapsed ? 'px-2 pb-3' : 'px-3 pb-3'}>{foot}</div>
    </aside>
  );
}
