/*
 * Holds the page's view of the identity that the desktop wrapper has accepted, and passes
 * identities, cache writes, locks and the sign-out on to it. A sync clears scope and identity at
 * once and sets them again when the wrapper has agreed; in between `desktopScopeToken` gives null,
 * so what is read then gets no token to be stored with. A token taken before a read is checked
 * again when its queued step runs. Wrapper calls go through `ask`, so a failure arrives as a
 * result, and failed identity changes, locks and sign-outs are announced as window events.
 */
import { isRecord } from '#core/is-record.ts';
import {
  type DesktopBridge,
  type DesktopIdentity,
  type DesktopResult,
  type DesktopScope,
  getDesktopBridge,
  type OfflineCacheKind,
} from './bridge.ts';
import type { DesktopScopeToken, DesktopSyncRequest, DesktopSyncResult, Named } from './desktop.ts';

/**
 * Which identity the wrapper holds. Every change raises the generation, by which whatever was begun earlier knows
 * that it is stale. What must not overtake each other (identities, cache writes, signing out) waits in one queue.
 */
interface DesktopNames {
  accountId: string;
  workspaces: Map<string, string>;
  classes: Map<string, Map<string, string>>;
}

/** An identity that the wrapper could not take for now; a reconnect offers it again. */
interface PendingIdentity {
  identity: DesktopIdentity;
  scope: DesktopScope;
}

/**
 * In this module scope and identity are null together, and `pending` is set only while they are.
 */
interface OfflineState {
  generation: number;
  scope: DesktopScope | null;
  identity: DesktopIdentity | null;
  pending: PendingIdentity | null;
}

export const offlineState: OfflineState = { generation: 0, scope: null, identity: null, pending: null };
let names: DesktopNames | null = null;
let queue: Promise<unknown> = Promise.resolve();

export const NOT_LOCKED = '本地离线资料暂未锁定，请联网后重试。';
const NOT_SYNCED = '本地离线资料身份同步失败，请重试。';
const SOFT_FAILURES = ['CACHE_UNAVAILABLE', 'UNAVAILABLE'];

/**
 * The caller gets the step's own outcome, a rejection included. The queue goes on from a copy that
 * swallows it; otherwise one rejected step would keep all later ones from running. A step starts
 * after the current code has run, even in an empty queue, and must not await another `enqueue`:
 * the inner step would wait for the outer one for ever.
 */
function enqueue<Result>(step: () => Promise<Result>): Promise<Result> {
  const result = queue.then(step);
  queue = result.catch(() => {});
  return result;
}

/** A wrapper that throws has failed like one that says so. */
export async function ask<Value>(
  call: () => Promise<DesktopResult<Value>>,
  failureMessage = '',
): Promise<DesktopResult<Value>> {
  try {
    // `await` matters: a promise returned as it is would reject past the `catch`.
    return await call();
  } catch {
    return { ok: false, error: { code: 'FAILED', message: failureMessage } };
  }
}

export function announce(name: string, detail?: object): void {
  window.dispatchEvent(new CustomEvent(`kelvo:desktop-${name}`, { detail }));
}

function announceFailure(message: string): void {
  announce('auth-revocation-failed', { message });
}

/** A new generation, in which the wrapper's identity is unknown until it has accepted one. */
function startGeneration(): number {
  Object.assign(offlineState, { scope: null, identity: null, pending: null });
  return ++offlineState.generation;
}

export function resetOfflineState(): number {
  names = null;
  return startGeneration();
}

/**
 * Order counts: `1, 2` and `2, 1` differ. A missing list equals an empty one.
 */
function sameList(a: readonly string[] = [], b: readonly string[] = []): boolean {
  return a.length === b.length && a.every((item, index) => item === b[index]);
}

export function classScopes(identity: DesktopIdentity, workspaceId: string): DesktopScope[] {
  const classIds = identity.classIdsByWorkspace?.[workspaceId];
  const { accountId } = identity;
  return Array.isArray(classIds) ? classIds.map((classId: string) => ({ accountId, workspaceId, classId })) : [];
}

export function workspaceScopes(identity: DesktopIdentity, workspaceId: string): DesktopScope[] {
  return [{ accountId: identity.accountId, workspaceId, classId: null }, ...classScopes(identity, workspaceId)];
}

/**
 * Walks `workspaceIds`; a class list of a workspace not named there is passed over. `me` with
 * classes 1 and 2 and `school` with none give four scopes.
 */
export function identityScopes(identity: DesktopIdentity): DesktopScope[] {
  return identity.workspaceIds.flatMap((workspaceId) => workspaceScopes(identity, workspaceId));
}

/** Makes the entries of these scopes unreadable, all at once. A wrapper that cannot lock has nothing to lock. */
export async function lockScopes(bridge: DesktopBridge, scopes: readonly DesktopScope[]): Promise<boolean> {
  const { cache } = bridge;
  const results = await Promise.all(scopes.map((scope) => ask(async () => cache.lock?.(scope) ?? { ok: true })));
  return results.every((result) => result.ok);
}

export async function lockDesktopOfflineData(): Promise<boolean> {
  const bridge = getDesktopBridge();
  if (!bridge?.cache.lock) return true;
  // Before the first wait, so that waiting writes and tokens taken earlier are stale from here on.
  // This runs outside the queue.
  const generation = resetOfflineState();
  const stored = await ask(() => bridge.session.getIdentity());
  if (generation !== offlineState.generation) return true; // a newer operation took over
  if (!stored?.ok) {
    announceFailure(stored?.error?.message || '无法读取本地离线资料授权范围');
    return false;
  }
  if (!stored.value) return true;
  const isLocked = await lockScopes(bridge, identityScopes(stored.value));
  if (isLocked || generation !== offlineState.generation) return true;
  announceFailure(NOT_LOCKED);
  return false;
}

function isKnownToWrapper(request: DesktopSyncRequest): boolean {
  const { identity, scope } = offlineState;
  if (!identity || !scope || request.force) return false;
  if (identity.accountId !== request.accountId || scope.workspaceId !== request.workspaceId) return false;
  if (!sameList(identity.workspaceIds, request.workspaceIds)) return false;
  const { classIds, classIdsByWorkspace } = request;
  const known = identity.classIdsByWorkspace;
  if (classIdsByWorkspace) return request.workspaceIds.every((id) => sameList(known[id], classIdsByWorkspace[id]));
  return !classIds || sameList(known[request.workspaceId], classIds);
}

/** Workspaces whose classes the request doesn't name keep the list that the wrapper has stored. */
function identityFrom(request: DesktopSyncRequest, stored: DesktopIdentity | null): DesktopIdentity {
  const storedLists = stored?.accountId === request.accountId ? stored.classIdsByWorkspace : undefined;
  const lists = request.workspaceIds.flatMap((id): [string, readonly string[]][] => {
    const isCurrent = id === request.workspaceId;
    // An empty list is truthy and counts as an answer: a request that says `[]` doesn't fall back
    // to the stored list.
    const list = (isCurrent && request.classIds) || request.classIdsByWorkspace?.[id] || storedLists?.[id];
    // The workspace in use gets an entry in any case, if need be an empty one; another without a
    // list is left out. The double brackets are for `flatMap`, which takes one level off.
    return list || isCurrent ? [[id, list || []]] : [];
  });
  return {
    accountId: request.accountId,
    workspaceIds: request.workspaceIds,
    classIdsByWorkspace: Object.fromEntries(lists),
  };
}

export async function syncDesktopIdentity(request?: DesktopSyncRequest): Promise<DesktopSyncResult> {
  const bridge = getDesktopBridge();
  if (!bridge) return { ok: true };
  if (!request) {
    return (await lockDesktopOfflineData())
      ? { ok: true }
      : { ok: false, code: 'CACHE_UNAVAILABLE', message: NOT_LOCKED };
  }
  if (isKnownToWrapper(request)) return { ok: true };

  const { accountId, workspaceId } = request;
  const scope: DesktopScope = { accountId, workspaceId, classId: null };
  // Done at the call and not in the queued step: until the wrapper accepts, no token is given out,
  // and writes still waiting are dropped.
  const generation = startGeneration();
  pruneNames(accountId, request.workspaceIds);

  return enqueue(async () => {
    // Read in the queue, after earlier steps have sent theirs. A failed read counts as nothing
    // stored.
    const stored = await ask(() => bridge.session.getIdentity());
    const identity = identityFrom(request, (stored.ok && stored.value) || null);
    const result = await ask(() => bridge.session.setIdentity(identity), NOT_SYNCED);
    if (generation !== offlineState.generation) return { ok: true }; // a newer operation speaks for itself
    if (result.ok) {
      Object.assign(offlineState, { scope, identity, pending: null });
      return { ok: true };
    }
    const { code, message } = result.error;
    // Kept for a reconnect; after any other code the identity is dropped. The scope stays null
    // either way.
    if (SOFT_FAILURES.includes(code)) offlineState.pending = { identity, scope };
    announceFailure(message);
    return { ok: false, code, message };
  });
}

export async function updateDesktopWorkspaceClasses(workspaceId: string, classIds: readonly string[]): Promise<void> {
  const bridge = getDesktopBridge();
  if (!bridge) return;
  // As it was at the call; the step may run after a sync that was still under way.
  const before = { generation: offlineState.generation, scope: offlineState.scope };

  // Generations alone don't decide, as an earlier queued update raises them too. With a scope at
  // the call, its workspace has to be the one updated and its account still the current one.
  // Without one, a sync may have been under way: if it has since been accepted, the update goes
  // ahead; if a newer generation began and still has no scope, the update is dropped.
  const isOutdated = () => {
    const { scope, generation } = offlineState;
    if (!before.scope) return generation !== before.generation && !scope;
    return before.scope.workspaceId !== workspaceId || scope?.accountId !== before.scope.accountId;
  };

  await enqueue(async () => {
    // Read when the step runs, so two updates in a row build on each other.
    const known = offlineState.identity;
    if (isOutdated() || !known?.workspaceIds.includes(workspaceId)) return;
    if (sameList(known.classIdsByWorkspace[workspaceId], classIds)) return;
    // Tokens taken before are stale, but the scope stays, so new ones can be had while the wrapper
    // is asked.
    const generation = ++offlineState.generation;
    const identity = { ...known, classIdsByWorkspace: { ...known.classIdsByWorkspace, [workspaceId]: classIds } };
    const result = await ask(() => bridge.session.setIdentity(identity), NOT_SYNCED);
    if (generation !== offlineState.generation) return;
    if (result.ok) {
      Object.assign(offlineState, { identity, pending: null });
      return;
    }
    if (SOFT_FAILURES.includes(result.error.code)) {
      const scope = before.scope ?? { accountId: known.accountId, workspaceId, classId: null };
      Object.assign(offlineState, { scope: null, identity: null, pending: { identity, scope } });
    }
    announceFailure(result.error.message);
  });
}

function nameMap(items: readonly Named[]): Map<string, string> {
  const named = items.map(({ id, name }): [string, string] => [id, name?.trim()]);
  return new Map(named.filter(([id, name]) => id && name));
}

export function rememberDesktopNames(
  accountId: string,
  workspaces: readonly Named[],
  workspaceId: string,
  classes: readonly Named[],
): void {
  if (!getDesktopBridge()) return;
  if (names?.accountId !== accountId) names = { accountId, workspaces: new Map(), classes: new Map() };
  for (const [id, name] of nameMap(workspaces)) names.workspaces.set(id, name);
  // Replaced as a whole, so that a class no longer in the list loses its name; the workspace names
  // above are added to.
  names.classes.set(workspaceId, nameMap(classes));
}

function pruneNames(accountId: string, workspaceIds: readonly string[]): void {
  if (names?.accountId !== accountId) {
    names = { accountId, workspaces: new Map(), classes: new Map() };
    return;
  }
  for (const map of [names.workspaces, names.classes]) {
    for (const id of map.keys()) if (!workspaceIds.includes(id)) map.delete(id);
  }
}

/** The payload with the names of its workspace and class, as far as they are known. */
export function withNames(payload: unknown, { accountId, workspaceId, classId }: DesktopScope): unknown {
  if (names?.accountId !== accountId) return payload;
  const workspaceName = names.workspaces.get(workspaceId);
  const className = classId ? names.classes.get(workspaceId)?.get(classId) : undefined;
  if (!workspaceName && !className) return payload;
  // Spread last, so these names win over fields of the same name in the payload.
  return {
    ...(isRecord(payload) ? payload : {}),
    ...(workspaceName && { workspaceName }),
    ...(className && { className }),
  };
}

export function desktopScopeToken(classId: string | null = null): DesktopScopeToken | null {
  const { scope, generation } = offlineState;
  return scope && getDesktopBridge() ? { scope: { ...scope, classId }, generation } : null;
}

/**
 * The class is not compared, as the scope in the state is that of the whole workspace.
 */
export function isTokenCurrent({ scope, generation }: DesktopScopeToken): boolean {
  const current = offlineState.scope;
  return (
    generation === offlineState.generation &&
    current?.accountId === scope.accountId &&
    current.workspaceId === scope.workspaceId
  );
}

export function writeDesktopCache(kind: OfflineCacheKind, payload: unknown, token: DesktopScopeToken): void {
  const bridge = getDesktopBridge();
  if (!bridge) return;
  // The token is checked when the step runs, since the identity may change while it waits. The
  // names are added then too, and a failed write is dropped without notice.
  void enqueue(async () => {
    if (!isTokenCurrent(token)) return;
    const { scope } = token;
    await ask(() => bridge.cache.write({ scope, kind, payload: withNames(payload, scope) }));
  });
}

export function lockDesktopScope(token: DesktopScopeToken): void {
  const bridge = getDesktopBridge();
  if (!bridge?.cache.lock) return;
  // In the queue, so it comes after writes to the same scope that were requested earlier.
  void enqueue(async () => {
    if (!isTokenCurrent(token)) return;
    const isLocked = await lockScopes(bridge, [token.scope]);
    if (!isLocked && token.generation === offlineState.generation) announceFailure(NOT_LOCKED);
  });
}

export async function signOutDesktop(): Promise<boolean> {
  const bridge = getDesktopBridge();
  if (!bridge) return true;
  // First the reset, then the queue: writes still waiting turn stale, and the logout comes after
  // one already in progress.
  resetOfflineState();
  const result = await enqueue(() => ask(() => bridge.session.logout(), '本地离线资料退出清理失败，请重试。'));
  if (!result.ok) announceFailure(result.error.message);
  return result.ok === true;
}

export function installDesktopShellListeners(): () => void {
  const bridge = getDesktopBridge();
  if (!bridge) return () => {};
  const { dataset } = document.documentElement;
  dataset.kelvoDesktop = '1';

  const showNetwork = (event: Event) => {
    // Anything but an explicit `online: true` counts as offline, a plain `Event` included.
    const online = event instanceof CustomEvent && event.detail?.online === true;
    dataset.kelvoNetwork = online ? 'online' : 'offline';
    announce('network-state', { online });
  };
  const revalidate = async () => {
    const { revalidateDesktopCache } = await import('./revalidation.ts');
    await revalidateDesktopCache(bridge);
  };
  // The browser's own `online` event asks the wrapper to reconnect; the refresh waits for
  // `kelvo:desktop-reconnect`.
  const reconnect = () => void ask(() => bridge.window.reconnect());

  window.addEventListener('kelvo:desktop-network', showNetwork);
  window.addEventListener('kelvo:desktop-reconnect', revalidate);
  window.addEventListener('online', reconnect);
  return () => {
    delete dataset.kelvoDesktop;
    delete dataset.kelvoNetwork;
    window.removeEventListener('kelvo:desktop-network', showNetwork);
    window.removeEventListener('kelvo:desktop-reconnect', revalidate);
    window.removeEventListener('online', reconnect);
    resetOfflineState();
  };
}
