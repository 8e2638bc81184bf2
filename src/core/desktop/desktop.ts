import { type DesktopScope, getDesktopBridge, type OfflineCacheKind } from './bridge.ts';

/**
 * The workbench inside its desktop wrapper, which keeps what a teacher last read for times without network.
 * In a browser there is no wrapper: every operation succeeds and does nothing, and the rest of this folder never loads.
 */
export interface DesktopScopeToken {
  scope: DesktopScope;
  /** What was read under an earlier identity is not kept. */
  generation: number;
}

export interface DesktopSyncRequest {
  accountId: string;
  workspaceIds: readonly string[];
  /** The workspace in use, and its classes. */
  workspaceId: string;
  classIds?: readonly string[];
  classIdsByWorkspace?: Readonly<Record<string, readonly string[]>>;
  /** Also when the wrapper already knows all this. */
  force?: boolean;
}

export type DesktopSyncResult = { ok: true } | { ok: false; code: string; message: string };

export interface Named {
  id: string;
  name: string;
}

type OfflineData = typeof import('./offline-data.ts');

let offlineData: OfflineData | null = null;

/** Calls `use` synchronously when the module is loaded, so that the code after the call sees the change. */
function withOfflineData<Result>(use: (loaded: OfflineData) => Promise<Result>, otherwise: Result): Promise<Result> {
  if (!getDesktopBridge()) return Promise.resolve(otherwise);
  if (offlineData) return use(offlineData);
  return import('./offline-data.ts').then((loaded) => {
    offlineData = loaded;
    return use(loaded);
  });
}

/** Once at start. Gives back what removes the listeners. */
export function installDesktopShellListeners(): Promise<() => void> {
  return withOfflineData(
    async (loaded) => loaded.installDesktopShellListeners(),
    () => {},
  );
}

/** Closes all offline data of the last user; false when it may still be open. */
export function lockDesktopOfflineData(): Promise<boolean> {
  return withOfflineData((loaded) => loaded.lockDesktopOfflineData(), true);
}

/** Tells the wrapper who is signed in and what they may see. Without a request it locks everything. */
export function syncDesktopIdentity(request?: DesktopSyncRequest): Promise<DesktopSyncResult> {
  return withOfflineData<DesktopSyncResult>((loaded) => loaded.syncDesktopIdentity(request), { ok: true });
}

export async function trySyncDesktopIdentity(request?: DesktopSyncRequest): Promise<boolean> {
  return (await syncDesktopIdentity(request)).ok;
}

export function updateDesktopWorkspaceClasses(workspaceId: string, classIds: readonly string[]): Promise<void> {
  return withOfflineData((loaded) => loaded.updateDesktopWorkspaceClasses(workspaceId, classIds), undefined);
}

/** Names stand beside the ids in what is kept offline. */
export function rememberDesktopNames(
  accountId: string,
  workspaces: readonly Named[],
  workspaceId: string,
  classes: readonly Named[],
): void {
  const remember = async (loaded: OfflineData) =>
    loaded.rememberDesktopNames(accountId, workspaces, workspaceId, classes);
  void withOfflineData(remember, undefined);
}

/** Removes the user's offline data; false when some of it may remain. */
export function signOutDesktop(): Promise<boolean> {
  return withOfflineData((loaded) => loaded.signOutDesktop(), true);
}

/** Take it before a read whose answer is to be kept offline. */
export function desktopScopeToken(classId: string | null = null): DesktopScopeToken | null {
  return offlineData?.desktopScopeToken(classId) ?? null;
}

/** Keeps what was read; not awaited. */
export function writeDesktopCache(kind: OfflineCacheKind, payload: unknown, token: DesktopScopeToken | null): void {
  if (token) offlineData?.writeDesktopCache(kind, payload, token);
}

/** After a 401 or 403 on a read; not awaited. */
export function lockDesktopScope(token: DesktopScopeToken | null): void {
  if (token) offlineData?.lockDesktopScope(token);
}
