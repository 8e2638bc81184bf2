import { useSyncExternalStore } from 'react';
import { randomUuidV4 } from '#core/random-uuid.ts';
import { lastChosenIn, rememberChosenAccount, rememberChosenClass } from './last-chosen.ts';

/**
 * Which account, role and class this browser tab works in. Every change of account or role raises the
 * generation, by which the transport knows an answer that was asked for under an earlier selection.
 */
const ACCOUNT_KEY = 'kelvo.selected-account-context';
const OWNER_KEY = 'kelvo.selected-account-context-owner';
const SESSION_KEY = 'kelvo.selected-account-context-session';
const GENERATION_KEY = 'kelvo.selected-account-context-generation';
const ROLE_KEY = 'kelvo.selected-role-context';
const CLASS_KEY = 'kelvo.selected-class-context';
const WORKSPACE_HINT_KEY = 'kelvo.selected-workspace-context';
const MANUAL_WORKSPACE_KEY = 'kelvo.manually-selected-workspace-context';

const ACCOUNT_EVENT = 'kelvo:selected-account-context-change';
const ROLE_EVENT = 'kelvo:selected-role-context-change';
const CLASS_EVENT = 'kelvo:selected-class-context-change';

export interface RequestContext {
  sessionKey: string | null;
  generation: number;
  accountId: string | null;
  roleContextId: string | null;
}

export interface ContextSelection {
  accountId: string;
  roleContextId: string | null;
  classContextId: string | null;
}

interface ListedAccount {
  id: string;
  kind: 'PERSONAL' | 'ORGANIZATION';
  organization: { id: string } | null;
}

function tabStorage(): Storage | null {
  try {
    return typeof window === 'undefined' ? null : window.sessionStorage;
  } catch {
    return null;
  }
}

function read(key: string): string | null {
  return tabStorage()?.getItem(key) || null;
}

function write(storage: Storage, key: string, value: string | null): void {
  if (value) storage.setItem(key, value);
  else storage.removeItem(key);
}

function readGeneration(): number {
  const generation = Number(read(GENERATION_KEY) ?? Number.NaN);
  return Number.isSafeInteger(generation) && generation >= 0 ? generation : 0;
}

function bumpGeneration(storage: Storage): void {
  storage.setItem(GENERATION_KEY, String(readGeneration() + 1));
}

function forgetWorkspaceHint(storage: Storage): void {
  storage.removeItem(WORKSPACE_HINT_KEY);
  storage.removeItem(MANUAL_WORKSPACE_KEY);
}

function announce(...events: string[]): void {
  for (const event of events) window.dispatchEvent(new Event(event));
}

export function readRequestContext(): RequestContext {
  return {
    sessionKey: read(SESSION_KEY),
    generation: readGeneration(),
    accountId: read(ACCOUNT_KEY),
    roleContextId: read(ROLE_KEY),
  };
}

export function isRequestContextCurrent(snapshot: RequestContext): boolean {
  const current = readRequestContext();
  return (
    snapshot.sessionKey === current.sessionKey &&
    snapshot.generation === current.generation &&
    snapshot.accountId === current.accountId &&
    snapshot.roleContextId === current.roleContextId
  );
}

export function isSessionKeyCurrent(sessionKey: string | null): boolean {
  return read(SESSION_KEY) === sessionKey;
}

/** Who has signed in. */
export function getContextOwner(): string | null {
  return read(OWNER_KEY);
}

export function getSelectedAccountId(): string | null {
  return read(ACCOUNT_KEY);
}

export function getSelectedRoleContextId(): string | null {
  return read(ROLE_KEY);
}

export function getSelectedClassId(): string | null {
  return read(CLASS_KEY);
}

function subscribe(event: string, listener: () => void): () => void {
  window.addEventListener(event, listener);
  return () => window.removeEventListener(event, listener);
}

export function subscribeAccountContext(listener: () => void): () => void {
  return subscribe(ACCOUNT_EVENT, listener);
}

function subscribeClassContext(listener: () => void): () => void {
  return subscribe(CLASS_EVENT, listener);
}

const nothingSelected = () => null;

export function useSelectedClassId(): string | null {
  return useSyncExternalStore(subscribeClassContext, getSelectedClassId, nothingSelected);
}

export function useSelectedAccountId(): string | null {
  return useSyncExternalStore(subscribeAccountContext, getSelectedAccountId, nothingSelected);
}

/** Local demo records have ids of this form. */
export function isDemoId(id: unknown): boolean {
  return typeof id === 'string' && id.startsWith('demo-');
}

/** Answers on their way stay valid: a change of class alone raises no generation. */
export function setSelectedClassId(classId: string | null): void {
  const storage = tabStorage();
  if (!storage) return;
  write(storage, CLASS_KEY, classId);
  announce(CLASS_EVENT);
}

/** The same for a class that the teacher has chosen herself: her next window begins there, too. */
export function chooseClassContext(classId: string | null): void {
  setSelectedClassId(classId);
  const ownerId = read(OWNER_KEY);
  if (ownerId && classId && !isDemoId(classId)) rememberChosenClass(ownerId, classId);
}

export function storeSelectedAccount(accountId: string): void {
  const storage = tabStorage();
  if (!storage) return;
  write(storage, ACCOUNT_KEY, accountId);
  forgetWorkspaceHint(storage);
  bumpGeneration(storage);
  announce(ACCOUNT_EVENT);
}

export function storeSelectedContext(selection: ContextSelection): void {
  const storage = tabStorage();
  if (!storage) return;
  write(storage, ACCOUNT_KEY, selection.accountId);
  write(storage, ROLE_KEY, selection.roleContextId);
  write(storage, CLASS_KEY, selection.classContextId);
  forgetWorkspaceHint(storage);
  bumpGeneration(storage);
  announce(ACCOUNT_EVENT, ROLE_EVENT, CLASS_EVENT);
}

/** The same for an account that the teacher has chosen herself: her next window begins there, too. */
export function chooseContext(selection: ContextSelection): void {
  storeSelectedContext(selection);
  const ownerId = read(OWNER_KEY);
  if (ownerId) rememberChosenAccount(ownerId, selection.accountId);
}

/**
 * Binds the tab to the signed-in user and draws a new session key, so that answers asked for earlier are
 * discarded. Another user than before loses the old selection. Returns whether the user changed.
 */
export function claimContextOwner(ownerId: string): boolean {
  const storage = tabStorage();
  if (!storage) return false;
  const changed = storage.getItem(OWNER_KEY) !== ownerId;
  if (changed) {
    for (const key of [ACCOUNT_KEY, ROLE_KEY, CLASS_KEY]) storage.removeItem(key);
    forgetWorkspaceHint(storage);
  }
  storage.setItem(OWNER_KEY, ownerId);
  storage.setItem(SESSION_KEY, randomUuidV4());
  bumpGeneration(storage);
  if (changed) announce(ACCOUNT_EVENT, ROLE_EVENT, CLASS_EVENT);
  else announce(ACCOUNT_EVENT);
  return changed;
}

/** For signing out. */
export function clearSelectedContext(): void {
  const storage = tabStorage();
  if (!storage) return;
  for (const key of [ACCOUNT_KEY, ROLE_KEY, CLASS_KEY, OWNER_KEY, SESSION_KEY]) storage.removeItem(key);
  bumpGeneration(storage);
  forgetWorkspaceHint(storage);
  announce(ACCOUNT_EVENT, ROLE_EVENT, CLASS_EVENT);
}

/** The stored account when it is still listed; without one, the account that the workspace hint names. */
export function resolveStoredAccount(accounts: readonly ListedAccount[]): string | null {
  const storedId = getSelectedAccountId();
  if (storedId) return accounts.some((account) => account.id === storedId) ? storedId : null;
  const hint = read(WORKSPACE_HINT_KEY);
  if (!hint) return null;
  const account =
    accounts.find((candidate) => candidate.organization?.id === hint) ??
    accounts.find((candidate) => candidate.kind === 'PERSONAL');
  if (!account) return null;
  storeSelectedAccount(account.id);
  return account.id;
}

export function pickClassContext(
  classIds: readonly string[],
  addressId: string | null | undefined,
  ...storedIds: (string | null | undefined)[]
): string | null {
  return [addressId, ...storedIds].find((id) => id && classIds.includes(id)) ?? classIds[0] ?? null;
}

/** Where this tab begins: with the class of its address, its own, the one last chosen in this browser, or the first. */
export function pickFirstClass(classIds: readonly string[], search = location.search): string | null {
  const addressId = new URLSearchParams(search).get('classId');
  const lastChosen = lastChosenIn(document.cookie, read(OWNER_KEY) ?? '').classIds;
  return pickClassContext(classIds, addressId, getSelectedClassId(), ...lastChosen);
}

/** Whether one of these was chosen, by the address, in this browser or in this tab, which begins with the first. */
export function hasChosenClass(classIds: readonly string[], search = location.search): boolean {
  const addressId = new URLSearchParams(search).get('classId');
  const lastChosen = lastChosenIn(document.cookie, read(OWNER_KEY) ?? '').classIds;
  const isChosen = (classId: string) => classId === addressId || lastChosen.includes(classId);
  return classIds.some(isChosen) || classIds.indexOf(getSelectedClassId() ?? '') > 0;
}

interface SelectionToApply {
  scope: ContextSelection;
  accountKind: 'PERSONAL' | 'ORGANIZATION';
  classCount: number;
  pathname: string;
  /** The page's query text. */
  search: string;
  homePath: string;
  /** She has just chosen the account. */
  returnHomeWhenReady: boolean;
  navigate: (path: string) => void;
}

const ONBOARDING_PATH = '/workbench/onboarding/';

/** Stores the selection and sends a teacher who has no class yet to onboarding. Returns where the page went. */
export function applySelectedContext(selection: SelectionToApply): string | undefined {
  const { scope, pathname, search, homePath, returnHomeWhenReady, navigate } = selection;
  const needsOnboarding = selection.accountKind === 'PERSONAL' && selection.classCount === 0;
  const mayStay = /\/workbench\/onboarding\/?$/.test(pathname) || answersOneTimeLink(pathname, search);

  let target: string | undefined;
  if (needsOnboarding && (returnHomeWhenReady || !mayStay)) target = ONBOARDING_PATH;
  else if (returnHomeWhenReady) target = homePath;

  if (returnHomeWhenReady) chooseContext(scope);
  else storeSelectedContext(scope);
  if (target !== undefined) navigate(target);
  return target;
}

/** An invitation, a confirmation or a download would be lost with the address, and its link may work only once. */
export function answersOneTimeLink(pathname: string, search: string): boolean {
  const query = new URLSearchParams(search);
  return (
    Boolean(query.get('invitation') || query.get('downloadFile')) ||
    /\/(tools\/display\/authorize|profile-access\/confirm|grade-access\/confirm)\/?$/.test(pathname)
  );
}
