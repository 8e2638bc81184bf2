import { getSelectedRoleContextId, useSelectedAccountId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { type AccountOption, previewAccountOptions, toAccountOption, toRoleOptions } from './account-options.ts';
import { useAccountSwitch } from './use-account-switch.ts';
import { useInvitationAccess } from './use-invitation-access.ts';
import { useSignOut } from './use-sign-out.ts';

/** Who is signed in, in which account, and what the account menu can change about it. */
export function useAccountMenu() {
  const { session, preview, availableAccounts, schoolContext } = useSession();
  const selectedAccountId = useSelectedAccountId();
  const selectedRoleId = getSelectedRoleContextId();
  const mayInvite = useInvitationAccess();
  const { switching, switchTo } = useAccountSwitch();
  const { signingOut, signOut } = useSignOut();

  const accountOptions = session
    ? availableAccounts.map((account) => toAccountOption(account, selectedRoleId))
    : previewAccountOptions;
  const current = session ? pickCurrent(accountOptions, selectedAccountId) : accountOptions[0];
  const currentAccount = availableAccounts.find((account) => account.id === current?.id);
  const roleOptions = toRoleOptions(currentAccount, schoolContext);

  return {
    accountOptions,
    currentAccountId: current?.id,
    workspaceName: current?.name ?? schoolContext?.organization.name ?? '当前账号',
    roleOptions,
    currentRoleContextId: selectedRoleId ?? undefined,
    canInviteTeachers: preview || mayInvite || Boolean(schoolContext?.capabilities?.includes('school.manage')),
    accountSwitching: switching,
    loggingOut: signingOut,
    onAccountChange(accountId: string) {
      const account = availableAccounts.find((candidate) => candidate.id === accountId);
      if (account && accountId !== current?.id) void switchTo(account);
    },
    onRoleChange(roleContextId: string) {
      const isOffered = roleOptions.some((role) => role.id === roleContextId);
      if (currentAccount && isOffered && roleContextId !== selectedRoleId) void switchTo(currentAccount, roleContextId);
    },
    onLogout: () => void signOut(),
  };
}

function pickCurrent(options: readonly AccountOption[], selectedId: string | null): AccountOption | undefined {
  return (
    options.find((option) => option.id === selectedId) ??
    options.find((option) => option.kind === 'PERSONAL') ??
    options[0]
  );
}
