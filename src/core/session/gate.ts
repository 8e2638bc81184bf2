/*
 * Finds out who is at the workbench and which screen follows. `bootstrap` runs a pass: `#decide`
 * asks for the session and, side by side, for the accounts, then hands over to `#admitVisitor` or
 * `#admitTeacher`, whose state `bootstrap` publishes. They return undefined when the pass was
 * overtaken or the page is leaving, and no new state is shown then. An account switch takes its
 * number from the same counter, so a pass that starts later ends it. Screens read one snapshot
 * object, replaced on each change, and hear of it through `subscribe`.
 */
import { type AccountListResult, type BusinessAccount, listBusinessAccounts } from '#core/account/accounts.ts';
import { syncTeacherSubjects } from '#core/classes/teacher-subjects.ts';
import { type ClassRecord, clearClassListCache } from '#core/classes/workspace-classes.ts';
import {
  lockDesktopOfflineData,
  rememberDesktopNames,
  signOutDesktop,
  syncDesktopIdentity,
} from '#core/desktop/desktop.ts';
import { registerGuestAnswerer, setGuestPreview } from '#core/guest/guest-preview.ts';
import { isRecord } from '#core/is-record.ts';
import { allowWechatReload } from '#core/login/wechat-reload.ts';
import { sendAcquisitionAttribution } from '#core/referral/attribution.ts';
import { claimStoredReferral } from '#core/referral/referral-code.ts';
import { messageOf } from '#core/request/errors.ts';
import { lastChosenIn } from '#core/request/last-chosen.ts';
import {
  applySelectedContext,
  claimContextOwner,
  clearSelectedContext,
  getSelectedAccountId,
  getSelectedRoleContextId,
  isRequestContextCurrent,
  readRequestContext,
  resolveStoredAccount,
} from '#core/request/request-context.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { keepToast, toastError } from '#core/toasts.tsx';
import { type AccountContext, resolveAccountContext } from './account-context.ts';
import { endSession } from './end-session.ts';
import { type ChosenAccount, FOREIGN_CLASS, followClassLink } from './linked-class.ts';
import type { PageKind } from './page-kind.ts';
import { probeSession } from './probe.ts';
import { isThere, keepLinkedPlace, readReturnPath } from './return-path.ts';
import { getSchoolFoundationContext, type SchoolContext } from './school-context.ts';
import { type SessionUser, sessionOwnerId } from './session.ts';

export interface ReadyState {
  kind: 'ready';
  session?: SessionUser;
  /**
   * True in the demo build alone. A guest gets false here; that preview is switched on through
   * `setGuestPreview`.
   */
  preview: boolean;
  schoolContext?: SchoolContext;
  availableAccounts: readonly BusinessAccount[];
  initialClasses?: readonly ClassRecord[];
  initialClassesAccountId?: string;
  desktopWarning?: string;
}

export interface AccountManagementState {
  kind: 'accountManagement';
  session: SessionUser;
  availableAccounts: readonly BusinessAccount[];
  message: string;
}

export type SessionGateState =
  | { kind: 'loading' }
  | ReadyState
  | AccountManagementState
  | { kind: 'invitation' }
  | { kind: 'displayAuthorizationLogin' }
  | { kind: 'unavailable'; message: string; reason?: 'NO_ACCOUNT' };

interface GateSnapshot {
  state: SessionGateState;
  /** The kind of page that the state was decided for. */
  page: PageKind | null;
  /**
   * Set while an account switch or a sign-out runs. It stays set after success, when the page is
   * being replaced.
   */
  busy: boolean;
  /** Shown under the message of a screen where a choice failed. */
  errorLine: string | null;
}

const START_PATH = '/workbench/';
const SIGN_OUT_FAILED = '切换账号失败，请稍后重试';
/**
 * With these codes the workbench opens with a warning; any other failure to sync the desktop
 * identity keeps it shut.
 */
const SOFT_DESKTOP_FAILURES = ['CACHE_UNAVAILABLE', 'UNAVAILABLE'];

const unavailable = (message: string): SessionGateState => ({ kind: 'unavailable', message });

/**
 * Decides who uses the workbench. Passes may overlap: each raises the counter, and an older one ends at its next
 * wait without touching the state. So every `await` below is followed by the question whether the pass still counts.
 */
export class SessionGateModel {
  #snapshot: GateSnapshot = { state: { kind: 'loading' }, page: null, busy: false, errorLine: null };
  readonly #listeners = new Set<() => void>();
  #passCounter = 0;
  #isSwitching = false;

  getSnapshot = (): GateSnapshot => this.#snapshot;

  subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  #update(change: Partial<GateSnapshot>): void {
    this.#snapshot = { ...this.#snapshot, ...change };
    for (const listener of this.#listeners) listener();
  }

  /**
   * A state other than the account choice ends a running switch and frees `busy`. The switch
   * cannot do so itself once a newer pass has raised the counter, because its `finally` then
   * leaves everything alone; without this the screen would stay busy.
   */
  #setState(state: SessionGateState): void {
    if (this.#isSwitching && state.kind !== 'accountManagement') {
      this.#isSwitching = false;
      this.#update({ state, busy: false });
    } else {
      this.#update({ state });
    }
  }

  /** Starts a pass for a page of this kind. */
  async bootstrap(page: PageKind): Promise<void> {
    const pass = ++this.#passCounter;
    this.#update({ page, errorLine: null });
    this.#setState({ kind: 'loading' });
    setGuestPreview(false);
    try {
      const state = await this.#decide(page, () => pass === this.#passCounter);
      if (!state || pass !== this.#passCounter) return;
      this.#setState(state);
      // Comes after the state, when a teacher's selection is already stored and the claim can go
      // out under it. Guests have no session and claim nothing.
      if (state.kind === 'ready' && state.session) void claimStoredReferral();
    } catch (error) {
      if (pass === this.#passCounter) this.#setState(unavailable('暂时无法连接 Kelvo 服务'));
      throw error; // a module that failed to load: the window's handlers know what to do
    }
  }

  /** Checks again for the page shown. */
  restart = (): void => {
    if (this.#snapshot.page) void this.bootstrap(this.#snapshot.page);
  };

  /** The selected account is gone for the service. An account switch that runs finds out by itself. */
  restartForUnavailableAccount = (): void => {
    if (!this.#isSwitching) this.restart();
  };

  async #decide(page: PageKind, isPassCurrent: () => boolean): Promise<SessionGateState | undefined> {
    if (page.singleSignOn) {
      clearClassListCache();
      return { kind: 'ready', preview: false, availableAccounts: [] };
    }
    if (isDemoBuild) return { kind: 'ready', preview: true, availableAccounts: [] };

    // Most visitors are signed in, so their accounts are read beside the question who they are.
    const visit = new AbortController();
    const accountList = page.operator ? undefined : listBusinessAccounts(visit.signal);
    // The handler marks the promise as handled, or an abort would surface as an unhandled
    // rejection when nobody awaits the list. `#admitTeacher` awaits the original promise, so an
    // error is not swallowed there.
    accountList?.catch(() => {}); // only ever aborted, below
    const probe = await probeSession();
    if (probe.kind !== 'authenticated' || !isPassCurrent()) visit.abort();
    if (!isPassCurrent()) return undefined;
    if (probe.kind === 'unavailable') return unavailable(probe.message);
    if (probe.kind !== 'authenticated') return this.#admitVisitor(page, isPassCurrent);

    const { session } = probe;
    allowWechatReload();
    if (!page.operator) void sendAcquisitionAttribution();
    clearClassListCache();
    // An operator page stops here, before the request context is claimed or a selection is read.
    if (!accountList) return { kind: 'ready', session, preview: false, availableAccounts: [] };
    return this.#admitTeacher(session, accountList, isPassCurrent);
  }

  async #admitVisitor(page: PageKind, isPassCurrent: () => boolean): Promise<SessionGateState | undefined> {
    // Comes first because offline data of the last user may still be open: until it is locked, not
    // even the invitation or the login for a display appears.
    const isLocked = await lockDesktopOfflineData();
    if (!isPassCurrent()) return undefined;
    if (!isLocked) return unavailable('本地离线资料暂未锁定，请联网后重试。');
    if (page.invitation) return { kind: 'invitation' };
    if (page.displayAuthorization) return { kind: 'displayAuthorizationLogin' };

    if (!page.operator) keepLinkedPlace(location);
    setGuestPreview(true);
    const { guestApiResponse } = await import('#core/guest/guest-api.ts');
    if (!isPassCurrent()) return undefined;
    // Registered before 'ready' is published, so the answerer is in place when the first page
    // asks.
    registerGuestAnswerer(guestApiResponse);
    return { kind: 'ready', preview: false, availableAccounts: [] };
  }

  async #admitTeacher(
    session: SessionUser,
    accountList: Promise<AccountListResult>,
    isPassCurrent: () => boolean,
  ): Promise<SessionGateState | undefined> {
    claimContextOwner(sessionOwnerId(session));
    const list = await accountList;
    if (!isPassCurrent()) return undefined;
    if (list.kind === 'unavailable') return unavailable(list.message);
    const { accounts } = list;
    if (accounts.length === 0) {
      return { kind: 'unavailable', reason: 'NO_ACCOUNT', message: '当前登录状态有效，但个人账号尚未初始化完成' };
    }

    const storedId = getSelectedAccountId();
    // An id stored in this tab that the service no longer lists is not replaced by another
    // account. If 'lost' is stored and the list holds 'me' and 'school', the pass ends here with
    // both on offer.
    if (storedId && !accounts.some((account) => account.id === storedId)) {
      const message = '当前组织账号的授权已变化，请选择仍可用的账号。';
      return { kind: 'accountManagement', session, availableAccounts: accounts, message };
    }
    const resolvedId = resolveStoredAccount(accounts);
    const find = (wanted: string | null | undefined) => accounts.find(({ id }) => id === wanted);
    // Counts only when this tab has no selection of its own. With `kelvo-account-user-7=school` in
    // the cookie the school is opened although 'me' comes first in the list. An id that is not
    // listed finds nothing, and the first account is used; that one exists, since an empty list
    // has returned above.
    const lastChosen = find(lastChosenIn(document.cookie, sessionOwnerId(session)).accountId);
    // Personal accounts come first in the list.
    const first = find(resolvedId) ?? lastChosen ?? (accounts[0] as BusinessAccount);

    const snapshot = readRequestContext();
    // Stricter than the pass alone: the decision now rests on the request context as read here, so
    // a change to it also ends this pass before it could overwrite the newer selection.
    const isCurrent = () => isPassCurrent() && isRequestContextCurrent(snapshot);
    const resolve = async (account: BusinessAccount): Promise<ChosenAccount | undefined> => {
      const context = await resolveAccountContext(account, getSelectedRoleContextId(), isCurrent);
      return context && { account, context };
    };
    let own: ChosenAccount | undefined;
    try {
      own = await resolve(first);
    } catch (error) {
      // Caught here, so a failed read becomes a screen with its own message; left to `bootstrap`,
      // it would be thrown on like a module that failed to load.
      return isCurrent() ? unavailable(messageOf(error, '暂时无法读取当前账号的班级')) : undefined;
    }
    if (!own) return undefined;
    const others = accounts.filter((candidate) => candidate !== first);
    // Only a tab without a selection follows the link to other accounts. Say the first account has
    // `class-1` and the address names `class-2`: the others are read in turn until one has it, and
    // that one is chosen. If none has it, the first account stays and `isForeign` is true, unless
    // one of them could not be read.
    const { chosen, isForeign } = resolvedId
      ? { chosen: own, isForeign: false }
      : await followClassLink(own, others, resolve);
    if (!isCurrent()) return undefined;
    const { account, context } = chosen;

    // Comes before the selection is stored, so a hard failure leaves the old selection as it was.
    const desktop = await this.#alignUser(session, accounts, account, context);
    if (!isCurrent()) return undefined;
    if (desktop.failure) return unavailable(desktop.failure);
    const linked = readReturnPath();
    const isLeaving = this.#applyContext(account, context, false);
    if (isForeign) {
      if (isLeaving || (linked && !isThere(linked, location))) keepToast('error', FOREIGN_CLASS);
      else toastError(FOREIGN_CLASS);
    }
    // A teacher without classes, for instance, is sent to onboarding. Returning no state keeps the
    // workbench from showing before the page is gone.
    if (isLeaving) {
      keepLinkedPlace(location); // for after her first class
      return undefined;
    }
    return {
      kind: 'ready',
      session,
      preview: false,
      schoolContext: context.schoolContext,
      availableAccounts: accounts,
      initialClasses: context.classes,
      initialClassesAccountId: account.id,
      desktopWarning: desktop.warning,
    };
  }

  /** Brings what this browser keeps for the user in step with the account chosen. */
  async #alignUser(
    session: SessionUser,
    accounts: readonly BusinessAccount[],
    account: BusinessAccount,
    { classes }: AccountContext,
  ): Promise<{ failure?: string; warning?: string }> {
    const ownerId = sessionOwnerId(session);
    syncTeacherSubjects(ownerId, session.defaultSubject);
    rememberDesktopNames(ownerId, accounts, account.id, classes);
    // `accountId` is the user here, such as 'user-7'; the business accounts go in as workspaces.
    // All of them are listed, but the classes are those of the chosen one.
    const result = await syncDesktopIdentity({
      accountId: ownerId,
      workspaceIds: accounts.map(({ id }) => id),
      workspaceId: account.id,
      classIds: classes.map(({ id }) => id),
    });
    if (result.ok) return {};
    if (SOFT_DESKTOP_FAILURES.includes(result.code)) {
      return { warning: '离线资料暂不可用，当前在线工作台仍可使用。' };
    }
    return { failure: result.message || '本地离线资料身份同步失败，请重试。' };
  }

  /** Stores the selection. Says whether the page goes elsewhere. */
  #applyContext(account: BusinessAccount, context: AccountContext, returnHomeWhenReady: boolean): boolean {
    const target = applySelectedContext({
      scope: {
        accountId: account.id,
        roleContextId: context.roleContextId,
        classContextId: context.classContextId,
      },
      accountKind: account.kind,
      classCount: context.classes.length,
      pathname: location.pathname,
      search: location.search,
      homePath: START_PATH,
      returnHomeWhenReady,
      navigate: (path) => location.replace(path),
    });
    return target !== undefined;
  }

  async switchToAccount(accountId: string): Promise<void> {
    const { state } = this.#snapshot;
    // `busy` is asked as well because a sign-out sets it without `#isSwitching`, and no switch may
    // start beside that.
    if (state.kind !== 'accountManagement' || this.#isSwitching || this.#snapshot.busy) return;
    const account = state.availableAccounts.find((candidate) => candidate.id === accountId);
    if (!account) return;

    const pass = ++this.#passCounter;
    const snapshot = readRequestContext();
    const isCurrent = () => this.#isSwitching && pass === this.#passCounter && isRequestContextCurrent(snapshot);
    this.#isSwitching = true;
    this.#update({ busy: true, errorLine: null });
    let isLeaving = false;
    try {
      const context = await resolveAccountContext(account, getSelectedRoleContextId(), isCurrent);
      if (!context) return;
      const desktop = await this.#alignUser(state.session, state.availableAccounts, account, context);
      if (!isCurrent()) return;
      // Thrown so that the message reaches `errorLine` below and the account choice stays on the
      // screen.
      if (desktop.failure) throw new Error(desktop.failure);
      isLeaving = this.#applyContext(account, context, true);
    } catch (error) {
      if (isCurrent()) this.#update({ errorLine: messageOf(error, '账号切换失败，请保留当前账号后重试。') });
    } finally {
      // Runs after the early returns, too. `busy` is kept when the page leaves, and an outdated
      // switch touches nothing, since the newer pass has already set its own state.
      if (!isLeaving && pass === this.#passCounter) {
        this.#isSwitching = false;
        this.#update({ busy: false });
      }
    }
  }

  async signOutAndRestart(): Promise<void> {
    if (this.#snapshot.busy) return;
    this.#update({ busy: true, errorLine: null });
    try {
      // The order matters: the selection is cleared last, so a refusal by the service or the
      // wrapper leaves it in place. If the wrapper fails, the session has already ended; pressing
      // again still works because `endSession` does not need one.
      await endSession(SIGN_OUT_FAILED);
      if (!(await signOutDesktop())) throw new Error('本地离线资料退出清理失败，请重试。');
      clearSelectedContext();
      location.replace(START_PATH);
    } catch (error) {
      this.#update({ busy: false, errorLine: messageOf(error, SIGN_OUT_FAILED) });
    }
  }

  /**
   * Does nothing outside 'ready' or without a session. With a display name '周', a PERSONAL account
   * gets it as `name` and `displayName`, any other as `displayName` alone; without one the
   * accounts stay as they are.
   */
  #updateSession(change: (session: SessionUser) => SessionUser): void {
    const { state } = this.#snapshot;
    if (state.kind !== 'ready' || !state.session) return;
    const session = change(state.session);
    const { displayName } = session;
    // The accounts say her name, too, and her own is called after her.
    const named = (account: BusinessAccount) =>
      displayName ? { ...account, displayName, ...(account.kind === 'PERSONAL' && { name: displayName }) } : account;
    this.#setState({ ...state, session, availableAccounts: state.availableAccounts.map(named) });
  }

  updateSessionProfile = (profile: Partial<SessionUser>): void => {
    this.#updateSession((session) => ({ ...session, ...profile }));
  };

  refreshSession = async (): Promise<void> => {
    const { state } = this.#snapshot;
    const isInSchool = state.kind === 'ready' && state.schoolContext !== undefined;
    const [probe, schoolContext] = await Promise.all([probeSession(), isInSchool && getSchoolFoundationContext()]);
    // A failed or signed-out answer changes nothing, so a refresh does not take the screen away.
    if (probe.kind !== 'authenticated') return;
    this.#updateSession(() => probe.session);
    // Read again, because `#updateSession` may just have replaced the state: spreading the one
    // from the start would bring the old session back.
    const present = this.#snapshot.state;
    if (schoolContext && present.kind === 'ready') this.#setState({ ...present, schoolContext });
  };

  /** The desktop wrapper has refreshed its offline copies after a reconnect. */
  acceptDesktopRevalidation = (event: Event): void => {
    const detail: unknown = event instanceof CustomEvent ? event.detail : null;
    const failedKinds = isRecord(detail) ? detail.failedKinds : null;
    const { state } = this.#snapshot;
    // The warning stays while a kind has failed. An event without a list of failed kinds counts
    // like one with an empty list and ends it.
    if (state.kind !== 'ready' || !state.desktopWarning || (Array.isArray(failedKinds) && failedKinds.length > 0))
      return;
    this.#setState({ ...state, desktopWarning: undefined });
  };
}
