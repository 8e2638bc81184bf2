/*
 * Lists the accounts the user can switch to and, for an organization account with several roles,
 * the roles as well. It keeps no state: options, current ids and the switching flag come in
 * through AccountChoices, and a click only calls onAccountChange or onRoleChange with an id. The
 * current entry is checked and disabled, and while a switch is under way every entry is disabled,
 * so a second one cannot be started from here.
 */
import { Building, Check } from 'lucide-react';
import { AvatarImage } from '#core/avatars/AvatarImage.tsx';
import { avatarInitial } from '#core/avatars/avatar-choice.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import type { HoverOpen } from '../use-hover-open.ts';
import type { AccountOption } from './account-options.ts';
import { SideMenu } from './SideMenu.tsx';
import type { AccountChoices } from './use-account-menu.ts';

/**
 * Only 'PERSONAL' gives the personal label. Everything else shows its organization's name or,
 * where that is null or undefined, the general word for an organization account; an undefined
 * account gets that word too. AccountPanel uses it for the current account, so both places name an
 * account alike.
 */
export function accountKind(account: AccountOption | undefined): string {
  return account?.kind === 'PERSONAL' ? '个人账号' : (account?.organizationName ?? '组织账号');
}

/**
 * The hover colour is bound to enabled, so the current entry, which is disabled, does not light up
 * like something to press.
 */
const entryLook =
  'flex w-full items-center gap-2.5 rounded-stamp px-2.5 py-2 text-left text-body transition-colors enabled:hover:bg-sunken focus-visible:bg-sunken focus-visible:-outline-offset-2';

/** The user's accounts and, within a school's account, the roles. Choosing one loads the workbench afresh. */
export function AccountSwitcher({
  accountOptions,
  currentAccountId,
  roleOptions,
  currentRoleContextId,
  accountSwitching,
  onAccountChange,
  onRoleChange,
  hover,
}: AccountChoices & { hover: HoverOpen }) {
  const { session } = useSession();
  // Needed only for the roles below. They appear when this account is an organization's and there
  // are at least two of them: with one role there is nothing to choose, and a personal account
  // shows none even if roleOptions is filled.
  const current = accountOptions.find((option) => option.id === currentAccountId);
  return (
    <SideMenu
      label={isDemoBuild ? '开发预览账号' : '账号管理'}
      hover={hover}
      place="max-lg:fixed max-lg:inset-x-4 max-lg:bottom-4 lg:absolute lg:top-0 lg:left-full lg:pl-1.5"
      className="max-h-[min(30rem,60dvh)] overflow-y-auto lg:w-60"
    >
      <p className="px-2.5 pt-2 font-semibold text-ink text-small">账号管理</p>
      <p className="px-2.5 pb-2 text-ink-3 text-note">
        {isDemoBuild ? '选择开发预览账号' : '选择已有个人账号或组织账号'}
      </p>
      {accountOptions.map((option) => {
        // Accounts and roles are both radio items, so the check must rest on the id alone. Two
        // options with the same id would both be marked as current and would clash as React keys.
        const isCurrent = option.id === currentAccountId;
        return (
          <button
            key={option.id}
            type="button"
            role="menuitemradio"
            aria-checked={isCurrent}
            disabled={accountSwitching || isCurrent}
            onClick={() => onAccountChange(option.id)}
            className={entryLook}
          >
            <span className="relative size-9 shrink-0">
              <AvatarImage
                src={option.avatarUrl}
                // All of them are the same person, and she keeps her face.
                seed={session?.id ?? option.id}
                gender={session?.gender}
                fallback={avatarInitial(option.displayName)}
                alt=""
                className="size-full"
              />
              {option.kind === 'ORGANIZATION' ? (
                <span className="absolute -right-1 -bottom-1 grid size-4.5 place-items-center rounded-full border border-line bg-raised">
                  <Building aria-hidden="true" className="size-2.5" />
                </span>
              ) : null}
            </span>
            <span className="min-w-0 flex-1">
              <span className="block truncate font-semibold text-ink">{option.displayName}</span>
              <span className="block truncate text-ink-3 text-note">{accountKind(option)}</span>
              {option.roleLabel ? (
                <span className="block truncate text-ink-3 text-note">{option.roleLabel}</span>
              ) : null}
            </span>
            {isCurrent ? <Check aria-label="当前账号" className="text-primary" /> : null}
          </button>
        );
      })}
      {current?.kind === 'ORGANIZATION' && roleOptions.length > 1 ? (
        <fieldset aria-label="切换组织角色" className="mt-1 border-line border-t pt-1">
          <p className="px-2.5 py-1 text-ink-3 text-note">当前角色</p>
          {roleOptions.map((role) => {
            // Compared with the role context's id, not the account's; the two lists mark their
            // current entries independently, so an account and a role are checked at the same
            // time.
            const isCurrent = role.id === currentRoleContextId;
            return (
              <button
                key={role.id}
                type="button"
                role="menuitemradio"
                aria-checked={isCurrent}
                disabled={accountSwitching || isCurrent}
                onClick={() => onRoleChange(role.id)}
                className={entryLook}
              >
                <span className="flex-1 text-ink">{role.label}</span>
                {isCurrent ? <Check aria-label="当前角色" className="text-primary" /> : null}
              </button>
            );
          })}
        </fieldset>
      ) : null}
    </SideMenu>
  );
}
