import { LogOut } from 'lucide-react';
import { IconButton } from '#core/kit/Button.tsx';
import type { AccountOption, RoleOption } from '../frame/account-options.ts';

export type AccountMenuProps = {
  accountOptions: readonly AccountOption[];
  currentAccountId?: string;
  roleOptions: readonly RoleOption[];
  currentRoleContextId?: string;
  canInviteTeachers: boolean;
  accountSwitching: boolean;
  loggingOut: boolean;
  onAccountChange: (accountId: string) => void;
  onRoleChange: (roleContextId: string) => void;
  onLogout: () => void;
  compact?: boolean;
  onNavigate?: () => void;
};

export function AccountMenu({ onLogout, loggingOut }: AccountMenuProps) {
  return (
    <IconButton label="退出登录" onClick={onLogout} loading={loggingOut}>
      <LogOut />
    </IconButton>
  );
}
