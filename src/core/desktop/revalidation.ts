/*
 * Checks the held identity against the service in stages: the user, the workspaces, the kept
 * entries and the classes, then locks what was lost and renews the rest. A stage that returns null
 * ends the run. The stages depend on the shared offlineState, which can change during an await, so
 * subject.isCurrent is asked again after requests, and a scope token takes over once renew has
 * synced the identity. Locking comes before that sync because it works from the old list of
 * workspaces and classes.
 */
import { isRecord } from '#core/is-record.ts';
import { rawFetch, readJson } from '#core/request/transport.ts';
import type { DesktopBridge, DesktopIdentity, DesktopScope, OfflineCacheKind } from './bridge.ts';
import type { DesktopScopeToken, Named } from './desktop.ts';
import {
  announce,
  ask,
  classScopes,
  desktopScopeToken,
  identityScopes,
  isTokenCurrent,
  lockScopes,
  NOT_LOCKED,
  offlineState,
  rememberDesktopNames,
  resetOfflineState,
  syncDesktopIdentity,
  withNames,
  workspaceScopes,
} from './offline-data.ts';
import { fetchOfflinePayload, readForWorkspace } from './offline-payload.ts';

/**
 * After a reconnect: is the user still signed in, do they still have these workspaces and classes, and what do the
 * records kept offline say now? What is no longer theirs is locked, the rest refreshed. An unreachable service
 * changes nothing.
 */
interface CacheEntry {
  key: string;
  kind: OfflineCacheKind;
  scope: DesktopScope;
}

interface Workspace extends Named {
  classes: Named[];
}

/** The identity that is checked; the run ends in silence once it is no longer the current one. */
interface Subject {
  identity: DesktopIdentity;
  scope: DesktopScope;
  isCurrent: () => boolean;
}

function currentSubject(): Subject | null {
  const { generation, pending } = offlineState;
  const identity = offlineState.identity ?? pending?.identity;
  const scope = offlineState.scope ?? pending?.scope;
  if (!identity || !scope) return null;
  // Compares the identity by reference, so an equal but newly made object ends the run too. Of the
  // scope only account and workspace count; a move to another class lets the run go on.
  const isCurrent = () => {
    const heldIdentity = offlineState.identity ?? offlineState.pending?.identity;
    const heldScope = offlineState.scope ?? offlineState.pending?.scope;
    return (
      generation === offlineState.generation &&
      heldIdentity === identity &&
      heldScope?.accountId === scope.accountId &&
      heldScope.workspaceId === scope.workspaceId
    );
  };
  return { identity, scope, isCurrent };
}

export async function revalidateDesktopCache(bridge: DesktopBridge): Promise<void> {
  const subject = currentSubject();
  if (!subject) return;
  try {
    const accountId = await confirmUser(bridge, subject);
    if (!accountId) return;
    const listed = await readAccounts(bridge, subject);
    if (!listed) return;
    const entries = await listEntries(bridge, subject, listed);
    if (!subject.isCurrent()) return;
    const workspaces = await readClasses(bridge, subject, listed);
    if (!workspaces) return;
    await lockLost(bridge, subject, workspaces);
    if (!subject.isCurrent()) return;
    await renew(bridge, subject, accountId, workspaces, entries);
  } catch {
    // The next reconnect tries again.
  }
}

async function lock(bridge: DesktopBridge, scopes: readonly DesktopScope[]): Promise<void> {
  if (!(await lockScopes(bridge, scopes))) announce('auth-revocation-failed', { message: NOT_LOCKED });
}

/** Locks everything of the identity and forgets it. */
async function revoke(bridge: DesktopBridge, subject: Subject, isSignedOut: boolean): Promise<void> {
  await lock(bridge, identityScopes(subject.identity));
  // Another identity may have taken over while the lock ran, and the reset must not hit that one.
  if (!subject.isCurrent()) return;
  resetOfflineState();
  if (isSignedOut) announce('auth-revoked');
}

/**
 * Keeps the status next to the body, so that callers can tell a refusal from an outage: 401 with a
 * null body is the first, 503 with a null body the second.
 */
async function get(path: string): Promise<{ status: number; body: Record<string, unknown> | null }> {
  const response = await rawFetch(path, {
    credentials: 'include',
    cache: 'no-store',
    headers: { Accept: 'application/json' },
  });
  const body = await readJson(response);
  return { status: response.status, body: response.ok && isRecord(body) && body.ok === true ? body : null };
}

/** The user's key when it is still the one whose data is kept. */
async function confirmUser(bridge: DesktopBridge, subject: Subject): Promise<string | null> {
  const { status, body } = await get('/api/me');
  if (!subject.isCurrent()) return null;
  // A 401 goes on without a body, finds no user key and ends in revoke. Another answer without a
  // usable body, such as a 500, changes nothing.
  if (status !== 401 && !body) return null;
  const user = isRecord(body?.user) ? body.user : {};
  const id = typeof user.id === 'number' || typeof user.id === 'string' ? String(user.id) : '';
  // publicId is preferred; id fills in when that is missing or empty. A numeric id 42 has become
  // the text 42, so that it can equal the stored accountId.
  const userKey = typeof user.publicId === 'string' && user.publicId ? user.publicId : id;
  if (userKey && userKey === subject.identity.accountId) return userKey;
  await revoke(bridge, subject, true);
  return null;
}

/**
 * Drops items without an id and those whose name is blank after trimming, so an id that comes from
 * here is never empty.
 */
function namedItems(list: unknown): Named[] {
  if (!Array.isArray(list)) return [];
  return list.flatMap((item: unknown) => {
    if (!isRecord(item) || typeof item.id !== 'string' || !item.id || typeof item.name !== 'string') return [];
    const name = item.name.trim();
    return name ? [{ id: item.id, name }] : [];
  });
}

async function readAccounts(bridge: DesktopBridge, subject: Subject): Promise<Named[] | null> {
  const { status, body } = await get('/api/kelvo/v1/roster/accounts');
  if (!subject.isCurrent()) return null;
  const isRefused = status === 401 || status === 403;
  if (!isRefused && !body) return null;
  const accounts = namedItems(isRecord(body?.data) ? body.data.accounts : null);
  if (accounts.length > 0) return accounts;
  // Reached on a refusal and also when the answer lists no usable account. Everything is locked,
  // but auth-revoked isn't announced.
  await revoke(bridge, subject, false);
  return null;
}

const KINDS: readonly unknown[] = ['personal-timetable', 'class-timetable', 'roster', 'seating'];
const STATES: readonly unknown[] = ['ready', 'expired', 'corrupt', 'locked'];

/**
 * The times and the state must be valid for an entry to count, though they aren't passed on. An
 * entry that fails is skipped by listEntries.
 */
function readEntry(entry: unknown): CacheEntry | null {
  if (!isRecord(entry) || !isRecord(entry.scope)) return null;
  const { key, kind, capturedAt, expiresAt, state } = entry;
  const { accountId, workspaceId, classId = null } = entry.scope;
  const areTexts = [key, capturedAt, expiresAt, accountId, workspaceId].every((value) => typeof value === 'string');
  const isValid = areTexts && KINDS.includes(kind) && STATES.includes(state);
  if (!isValid || (classId !== null && typeof classId !== 'string')) return null;
  return { key, kind, scope: { accountId, workspaceId, classId } } as CacheEntry;
}

async function listEntries(bridge: DesktopBridge, { identity }: Subject, listed: Named[]): Promise<CacheEntry[]> {
  const { cache } = bridge;
  const { accountId } = identity;
  const held = listed.filter(({ id }) => identity.workspaceIds.includes(id));
  const answers = await Promise.all(
    held.map(({ id: workspaceId }) =>
      ask(async () => cache.list?.({ accountId, workspaceId, classId: null }) ?? { ok: true, value: [] }),
    ),
  );
  // Keyed by the entry's key, so an entry that several answers contain is refreshed once; the last
  // one read wins.
  const byKey = new Map<string, CacheEntry>();
  for (const answer of answers) {
    const list = answer.ok && Array.isArray(answer.value) ? answer.value : [];
    for (const entry of list.map(readEntry)) if (entry) byKey.set(entry.key, entry);
  }
  return [...byKey.values()];
}

async function readClasses(bridge: DesktopBridge, subject: Subject, listed: Named[]): Promise<Workspace[] | null> {
  const answers = await Promise.all(listed.map(({ id }) => readForWorkspace(id, '/api/kelvo/v1/roster/classes')));
  if (!subject.isCurrent()) return null;
  // One refusal is enough to end the run: the classes of the refusing workspaces are locked and
  // nothing is renewed.
  const refused = listed.filter((_, index) => answers[index]?.kind === 'permission');
  if (refused.length > 0) {
    await lock(
      bridge,
      refused.flatMap(({ id }) => classScopes(subject.identity, id)),
    );
    return null;
  }
  const lists = answers.map((answer) =>
    answer.kind === 'ready' && Array.isArray(answer.payload) ? answer.payload : null,
  );
  // A list that couldn't be read must not pass as an empty one, since lockLost would then lock the
  // classes of that workspace.
  if (lists.includes(null)) return null;
  return listed.map((account, index) => ({ ...account, classes: namedItems(lists[index]) }));
}

/** Workspaces and classes that the user no longer has. */
async function lockLost(bridge: DesktopBridge, { identity }: Subject, workspaces: Workspace[]): Promise<void> {
  // With workspaces A and B held and only A still listed, the scopes of B are all lost. If A had
  // classes 1 and 2 and now has 2, the scope of class 1 is locked and that of 2 stays.
  const lost = [...new Set(identity.workspaceIds)].flatMap((workspaceId) => {
    const workspace = workspaces.find(({ id }) => id === workspaceId);
    if (!workspace) return workspaceScopes(identity, workspaceId);
    const stays = new Set(workspace.classes.map(({ id }) => id));
    return classScopes(identity, workspaceId).filter(({ classId }) => !stays.has(classId ?? ''));
  });
  await lock(bridge, lost);
}

async function renew(
  bridge: DesktopBridge,
  subject: Subject,
  accountId: string,
  workspaces: Workspace[],
  entries: CacheEntry[],
): Promise<void> {
  // A first workspace exists here: readAccounts ends the run on an empty list, and readClasses
  // returns one workspace per account.
  const current = workspaces.find(({ id }) => id === subject.scope.workspaceId) ?? (workspaces[0] as Workspace);
  const workspaceIds = workspaces.map(({ id }) => id);
  const classIds = (workspace: Workspace) => workspace.classes.map(({ id }) => id);
  await syncDesktopIdentity({
    accountId,
    workspaceIds,
    workspaceId: current.id,
    classIds: classIds(current),
    classIdsByWorkspace: Object.fromEntries(workspaces.map((workspace) => [workspace.id, classIds(workspace)])),
    force: true,
  });
  // Taken after the sync, so that it stands for the renewed identity. From here on it replaces
  // subject.isCurrent as the test for going on.
  const token = desktopScopeToken();
  const { identity } = offlineState;
  if (!token || identity?.accountId !== accountId) return;

  for (const workspace of workspaces) rememberDesktopNames(accountId, [workspace], workspace.id, workspace.classes);
  const outcomes = await Promise.all(entries.map((entry) => refreshEntry(bridge, identity, token, entry)));
  if (!isTokenCurrent(token)) return;
  // A kind can stand in both lists: with two roster entries, one written and one failed, roster is
  // reported as refreshed and as failed.
  const kindsWhere = (isRefreshed: boolean) => [
    ...new Set(entries.filter((_, index) => outcomes[index] === isRefreshed).map(({ kind }) => kind)),
  ];
  announce('revalidated', {
    accountId,
    workspaceIds,
    refreshedKinds: kindsWhere(true),
    failedKinds: kindsWhere(false),
  });
}

/** Says whether the offline copy is a fresh one now. */
async function refreshEntry(
  bridge: DesktopBridge,
  identity: DesktopIdentity,
  token: DesktopScopeToken,
  { kind, scope }: CacheEntry,
): Promise<boolean> {
  const { accountId, workspaceId, classId } = scope;
  // Checked against the renewed identity, so an entry of a class that was lost in this run isn't
  // fetched again.
  const isHeld =
    accountId === identity.accountId &&
    identity.workspaceIds.includes(workspaceId) &&
    (!classId || Boolean(identity.classIdsByWorkspace[workspaceId]?.includes(classId)));
  if (!isTokenCurrent(token) || !isHeld) return false;

  const fresh = await fetchOfflinePayload(kind, scope);
  // The scope may have changed during the request; the answer must then neither lock nor be
  // written.
  if (!isTokenCurrent(token)) return false;
  // A refused entry is locked and still counts as failed.
  if (fresh.kind === 'permission') await lock(bridge, [scope]);
  if (fresh.kind !== 'ready') return false;
  const written = await ask(() => bridge.cache.write({ scope, kind, payload: withNames(fresh.payload, scope) }));
  return written.ok && isTokenCurrent(token);
}
