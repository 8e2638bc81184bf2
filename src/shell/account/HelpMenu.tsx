/*
 * Offers the manual, the community and the agreements in a side menu next to the help row. It
 * decides nothing itself: the manual goes up through onManual, which leads to a page, and the
 * other two pass a dialog name to onDialog.
 */
import { BookOpen, FileText, Users } from 'lucide-react';
import type { HoverOpen } from '../use-hover-open.ts';
import type { AccountDialogName } from './AccountDialogs.tsx';
import { MenuRow } from './MenuRow.tsx';
import { SideMenu } from './SideMenu.tsx';

export function HelpMenu({
  hover,
  onManual,
  onDialog,
}: {
  hover: HoverOpen;
  onManual: () => void;
  onDialog: (name: AccountDialogName) => void;
}) {
  return (
    <SideMenu
      label="帮助子菜单"
      hover={hover}
      place="absolute top-22 left-full pl-1.5 max-lg:top-33 max-lg:left-3 max-lg:pl-0"
      className="w-50"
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
    </SideMenu>
  );
}
