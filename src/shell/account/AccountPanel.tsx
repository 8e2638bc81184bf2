/*
 * Draws the menu above the account card: the user's identity, the settings, feedback, the
 * invitation, the school circle and signing out. Two side menus, for accounts and for help, open
 * beside it by hover or press, and a press on one closes the other. Rows that lead to a page go
 * through goTo, which closes the panel first; dialogs are handed up through onDialog, since this
 * panel is unmounted when it closes. Account data and the actions on it come from useAccountMenu.
 */
import { ChevronRight, CircleHelp, Gift, LogOut, MessageSquareText, School, Settings } from 'lucide-react';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { useSession } from '#core/session/session.ts';
import { preloadOnPointing } from '../navigation/NavEntryLink.tsx';
import { supportEmail } from '../site-settings.ts';
import { type HoverOpen, useHoverOpen } from '../use-hover-open.ts';
import type { AccountDialogName } from './AccountDialogs.tsx';
import { AccountSwitcher, accountKind } from './AccountSwitcher.tsx';
import { HelpMenu } from './HelpMenu.tsx';
import { MenuRow } from './MenuRow.tsx';
import { focusFirstItem, moveInMenu } from './menu-keys.ts';
import { OwnAvatar } from './OwnAvatar.tsx';
import { type AccountChoices, useAccountMenu } from './use-account-menu.ts';
import { useOwnName } from './use-own-name.ts';

/**
 * How long the feedback line stays, in milliseconds.
 */
const STATUS_MS = 2_200;

/** What the account card opens: who is signed in, and everything that concerns the account. */
export function AccountPanel({
  canInviteTeachers,
  onNavigate,
  onClose,
  onDialog,
}: {
  /**
   * Decides only whether the invitation row is shown.
   */
  canInviteTeachers: boolean;
  onNavigate?: () => void;
  onClose: () => void;
  onDialog: (name: AccountDialogName) => void;
}) {
  const menu = useAccountMenu();
  const location = useLocation();
  const navigate = useNavigate();
  // Each hover state is shared by a row and its side menu: the row takes hoverEvents and open, and
  // the menu takes the whole object.
  const accounts = useHoverOpen({ closeDelayMs: 160 });
  const help = useHoverOpen({ closeDelayMs: 180 });
  const [status, setStatus] = useState('');
  const list = useRef<HTMLDivElement>(null);

  /** On phones both menus lie over this one, so there is one at a time. */
  const openOnly = (wanted: HoverOpen, other: HoverOpen) => (event: MouseEvent) => {
    // The other menu is closed first, then the press goes to the wanted one. Identity uses this as
    // (accounts, help) and the help row as (help, accounts).
    other.setOpen(false);
    wanted.press(event);
  };

  // Runs once after mounting, when the ref is already set, so the arrow keys have an item to start
  // from.
  useEffect(() => focusFirstItem(list.current), []);
  useEffect(() => {
    // An empty status sets no timer, so clearing the text does not start another round. The
    // cleanup drops the timer when the text changes or the panel closes. Asking for the same text
    // again changes no state, so a second press after 1,000 ms does not prolong the 2,200 ms.
    if (!status) return;
    const timer = setTimeout(() => setStatus(''), STATUS_MS);
    return () => clearTimeout(timer);
  }, [status]);

  // The settings row passes the current location as backgroundLocation, but not when she is
  // already on '/settings', since the settings would then be their own background. onNavigate
  // comes last and lets the surroundings react to the page change.
  function goTo(path: string, state?: unknown): void {
    onClose();
    navigate(path, { state });
    onNavigate?.();
  }

  // The side menus are siblings of the list, not children, so keys pressed in them do not bubble
  // into the list's moveInMenu.
  return (
    <div className="absolute bottom-full left-0 z-60 mb-2">
      <div
        ref={list}
        role="menu"
        aria-label="账户与设置"
        tabIndex={-1}
        onKeyDown={moveInMenu}
        className="max-h-[min(34rem,calc(100dvh-6rem))] w-54 max-w-[calc(100vw-2rem)] overflow-y-auto rounded-pop border border-line bg-raised p-1 shadow-pop"
      >
        <Identity menu={menu} accounts={accounts} onPress={openOnly(accounts, help)} />
        <hr className="my-1 border-line" />
        <MenuRow
          icon={CircleHelp}
          aria-haspopup="menu"
          aria-expanded={help.open}
          {...help.hoverEvents}
          onClick={openOnly(help, accounts)}
        >
          帮助
          <ChevronRight aria-hidden="true" className="ml-auto text-ink-3" />
        </MenuRow>
        <MenuRow
          icon={MessageSquareText}
          onClick={() => setStatus(`用户反馈渠道：${supportEmail ?? '请联系学校的系统管理员'}`)}
        >
          用户反馈
        </MenuRow>
        <MenuRow
          icon={Settings}
          {...preloadOnPointing('settings')}
          onClick={() =>
            goTo('/settings', location.pathname === '/settings' ? undefined : { backgroundLocation: location })
          }
        >
          设置
        </MenuRow>
        {canInviteTeachers ? (
          <MenuRow icon={Gift} onClick={() => onDialog('invite')}>
            邀请有礼
          </MenuRow>
        ) : null}
        <MenuRow icon={School} onClick={() => goTo('/community/friends')}>
          加入学校圈
        </MenuRow>
        <hr className="my-1 border-line" />
        <MenuRow icon={LogOut} disabled={menu.loggingOut} onClick={menu.onLogout} danger>
          {menu.loggingOut ? '退出中…' : '退出登录'}
        </MenuRow>
        {isDemoBuild ? <p className="px-2.5 py-1 text-ink-3 text-note">当前为开发预览模式。</p> : null}
        <p role="status" className={classNames('break-all text-note', status && 'px-2.5 py-1')}>
          {status}
        </p>
      </div>
      {accounts.open ? <AccountSwitcher {...menu} hover={accounts} /> : null}
      {help.open ? <HelpMenu hover={help} onManual={() => goTo('/docs')} onDialog={onDialog} /> : null}
    </div>
  );
}

/**
 * The head of the menu: picture, name, ID and kind of account. It shares the accounts hover state
 * with the switcher, so its arrow turns when that menu opens.
 */
function Identity({
  menu,
  accounts,
  onPress,
}: {
  menu: AccountChoices;
  accounts: HoverOpen;
  onPress: (event: MouseEvent) => void;
}) {
  const { session } = useSession();
  const name = useOwnName();
  // Undefined when no option carries the current id; accountKind copes with that.
  const current = menu.accountOptions.find((option) => option.id === menu.currentAccountId);
  const hasAccounts = menu.accountOptions.length > 0;
  const content = (
    <>
      <OwnAvatar className="size-11" />
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1 font-semibold text-ink">
          <span className="truncate">{name}</span>
          {hasAccounts ? (
            <ChevronRight
              aria-hidden="true"
              className={classNames('transition-transform', accounts.open && 'rotate-90')}
            />
          ) : null}
        </span>
        <span className="block truncate text-ink-3 text-note">
          {session ? `ID：${session.publicCode ?? session.id}` : '本地预览'}
        </span>
        <span className="block truncate text-ink-3 text-note">{accountKind(current)}</span>
      </span>
    </>
  );
  const look = 'flex w-full items-center gap-2.5 rounded-stamp p-2 text-left';
  // Without accounts to choose from there is nothing to open, so the same content stands in a
  // plain div that is neither focusable nor a menu item.
  if (!hasAccounts) return <div className={look}>{content}</div>;
  return (
    <button
      type="button"
      role="menuitem"
      aria-label="打开账号管理"
      aria-haspopup="menu"
      aria-expanded={accounts.open}
      {...accounts.hoverEvents}
      onClick={onPress}
      className={classNames(look, 'transition-colors hover:bg-sunken focus-visible:bg-sunken')}
    >
      {content}
    </button>
  );
}
