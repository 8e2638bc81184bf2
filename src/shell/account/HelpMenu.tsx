import { BookOpen, FileText, Users } from 'lucide-react';
import type { useHoverOpen } from '../use-hover-open.ts';
import type { AccountDialogName } from './AccountDialogs.tsx';
import { MenuRow } from './MenuRow.tsx';
import { moveInMenu } from './menu-keys.ts';

export function HelpMenu({
  hoverEvents,
  onManual,
  onDialog,
}: {
  hoverEvents: ReturnType<typeof useHoverOpen>['hoverEvents'];
  onManual: () => void;
  onDialog: (name: AccountDialogName) => void;
}) {
  return (
    <div {...hoverEvents} className="absolute top-22 left-full pl-1.5 max-lg:left-3 max-lg:pl-0">
      <div
        role="menu"
        aria-label="帮助子菜单"
        tabIndex={-1}
        onKeyDown={moveInMenu}
        className="w-50 rounded-pop border border-line bg-raised p-1 shadow-pop"
      >
        <MenuRow icon={BookOpen} onClick={onManual}>
          使用手册
        </MenuRow>
        <MenuRow icon={Users} onClick={() => onDialog('community')}>
          加入社群
        </MenuRow>
        <MenuRow icon={FileText} onClick={() => onDialog('agreements')}>
          用户协议
        </MenuRow>
      </div>
    </div>
  );
}
