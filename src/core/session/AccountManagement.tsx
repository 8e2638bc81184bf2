/*
 * Lets a user whose account can't be used go on with another one, sign in as somebody else or have
 * the check repeated. It keeps no state of its own: message, accounts, `busy` and error come in as
 * props, and each press goes to the gate, which decides what is shown next. The list of accounts
 * handles its arrow keys itself and reports only a press.
 */
import { type KeyboardEvent, useId, useRef } from 'react';
import type { BusinessAccount } from '#core/account/accounts.ts';
import { arrowTarget } from '#core/kit/arrow-keys.ts';
import { Button } from '#core/kit/Button.tsx';
import { GateError, GateSheet } from './GateSheet.tsx';
import type { AccountManagementState, SessionGateModel } from './gate.ts';

interface AccountManagementProps {
  gate: SessionGateModel;
  state: AccountManagementState;
  /**
   * Disables every button here, so that no second step starts while one is under way.
   */
  busy: boolean;
  /**
   * Null draws no error at all.
   */
  errorLine: string | null;
}

/** The teacher's school account is gone: which of the others now? */
export default function AccountManagement({ gate, state, busy, errorLine }: AccountManagementProps) {
  return (
    <GateSheet title="账号管理">
      <p className="mt-2 text-pretty text-body">{state.message}</p>
      <GateError message={errorLine} />
      <AccountChoice
        accounts={state.availableAccounts}
        busy={busy}
        onChoose={(accountId) => gate.switchToAccount(accountId)}
      />
      <div className="mt-6 flex justify-end gap-2">
        <Button variant="ghost" disabled={busy} onClick={() => gate.signOutAndRestart()}>
          切换登录账号
        </Button>
        <Button variant="secondary" disabled={busy} onClick={gate.restart}>
          重新检查
        </Button>
      </div>
    </GateSheet>
  );
}

interface AccountChoiceProps {
  accounts: readonly BusinessAccount[];
  busy: boolean;
  onChoose: (accountId: string) => void;
}

/** Arrow keys only move: choosing loads another account, so it takes a press. */
function AccountChoice({ accounts, busy, onChoose }: AccountChoiceProps) {
  const labelId = useId();
  const group = useRef<HTMLDivElement>(null);

  // Sits on the group and hears the keys of whichever button has the focus.
  function onKeyDown(event: KeyboardEvent) {
    // Read from the page at each key press, so the order is that of the accounts shown. With three
    // accounts and the focus on the second, `arrowTarget` gets index 1 and length 3.
    const entries = [...(group.current?.querySelectorAll('button') ?? [])];
    const target = arrowTarget(event.key, entries.indexOf(event.target as HTMLButtonElement), entries.length);
    // Any key without a target keeps its usual effect in the browser.
    if (target === null) return;
    // Otherwise the arrow key would scroll the list as well, which has a limited height.
    event.preventDefault();
    entries[target]?.focus();
  }

  // No entry is ever checked, because a press leads straight to the switch. An organization
  // without a name is shown as 组织账号.
  return (
    <>
      <p id={labelId} className="mt-4 text-small">
        选择可用账号
      </p>
      <div
        ref={group}
        role="radiogroup"
        aria-labelledby={labelId}
        onKeyDown={onKeyDown}
        className="mt-1 max-h-80 divide-y divide-line overflow-y-auto rounded-control border border-line"
      >
        {accounts.map((account) => (
          // biome-ignore lint/a11y/useSemanticElements: a native radio would choose at every arrow key
          <button
            key={account.id}
            type="button"
            role="radio"
            aria-checked={false}
            disabled={busy}
            onClick={() => onChoose(account.id)}
            className="flex min-h-14 w-full items-center gap-3 px-4 py-2 text-left transition-colors hover:bg-sunken focus-visible:-outline-offset-2 disabled:pointer-events-none disabled:text-ink-3"
          >
            <span className="min-w-0 flex-1">
              <span className="block font-semibold text-ink">{account.displayName}</span>
              <span className="block text-ink-3 text-note">
                {account.kind === 'PERSONAL' ? '个人账号' : account.organization.name || '组织账号'}
              </span>
            </span>
            <span className="text-primary text-small">{busy ? '读取中…' : '选择'}</span>
          </button>
        ))}
      </div>
    </>
  );
}
