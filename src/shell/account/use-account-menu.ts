/*
 * Gathers what the account menu shows and passes its choices on to the hooks that switch or sign
 * out. Accounts from the session become options, the current one is picked from them, and its
 * roles follow from the school context. Without a session, fixed previews take their place.
 */
import { getSelectedRoleContextId, useSelectedAccountId } from '#core/request/request-context.ts';
import { useSession } from '#core/session/session.ts';
import { previewAccountOptions, toAccountOption, toRoleOptions } from './account-options.ts';
import { useAccountSwitch } from './use-account-switch.ts';
import { pickCurrent } from './use-current-account.ts';
import { useSignOut } from './use-sign-out.ts';

/** The user's accounts and roles, and what the account menu can change about them. */
export function useAccountMenu() {
  const { session, availableAccounts, schoolContext } = useSession();
  const selectedAccountId = useSelectedAccountId();
  const selectedRoleId = getSelectedRoleContextId();
  const { switching, switchTo } = useAccountSwitch();
  const { signingOut, signOut } = useSignOut();

  // The selected role id goes to every account, but only one that holds it shows a single role;
  // the others list all of theirs.
  const accountOptions = session
    ? availableAccounts.map((account) => toAccountOption(account, selectedRoleId))
    : previewAccountOptions;
  // Null matches no id, so guests land on the personal preview.
  const current = pickCurrent(accountOptions, session ? selectedAccountId : null);
  // Looked up again because switching needs the full account, not its option.
  const currentAccount = availableAccounts.find((account) => account.id === current?.id);
  const roleOptions = toRoleOptions(currentAccount, schoolContext);

  return {
    accountOptions,
    currentAccountId: current?.id,
    roleOptions,
    currentRoleContextId: selectedRoleId ?? undefined,
    accountSwitching: switching,
    loggingOut: signingOut,
    onAccountChange(accountId: string) {
      const account = availableAccounts.find((candidate) => candidate.id === accountId);
      // Choosing the current account, or an id not among the available ones, does nothing.
      if (account && accountId !== current?.id) void switchTo(account);
    },
    onRoleChange(roleContextId: string) {
      const isOffered = roleOptions.some((role) => role.id === roleContextId);
      // The account stays the same; the second argument makes this a change of role.
      if (currentAccount && isOffered && roleContextId !== selectedRoleId) void switchTo(currentAccount, roleContextId);
    },
    onLogout: () => void signOut(),
  };
}

export type AccountChoices = ReturnType<typeof useAccountMenu>;
