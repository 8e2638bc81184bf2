/** The wrapper that shows the workbench as a desktop program. Without it every operation succeeds and does nothing. */
export type OfflineCacheKind = 'personal-timetable' | 'class-timetable' | 'roster' | 'seating';

export interface DesktopScope {
  /** The signed-in user's `publicId`, else the numeric `id` as text. */
  accountId: string;
  /** A business account. */
  workspaceId: string;
  classId: string | null;
}

/** Says under which identity a read began; what it brings is kept only while that identity holds. */
export interface DesktopScopeToken {
  scope: DesktopScope;
  generation: number;
}

export interface DesktopSyncRequest {
  accountId: string;
  workspaceIds: readonly string[];
  workspaceId: string;
  classIds?: readonly string[];
  classIdsByWorkspace?: Readonly<Record<string, readonly string[]>>;
  force?: boolean;
}

export type DesktopSyncResult = { ok: true } | { ok: false; code: string; message: string };

interface Named {
  id: string;
  name: string;
}

export function installDesktopShellListeners(): () => void {
  return () => {};
}

export async function lockDesktopOfflineData(): Promise<boolean> {
  return true;
}

export async function syncDesktopIdentity(_request?: DesktopSyncRequest): Promise<DesktopSyncResult> {
  return { ok: true };
}

export async function trySyncDesktopIdentity(request?: DesktopSyncRequest): Promise<boolean> {
  return (await syncDesktopIdentity(request)).ok;
}

export async function updateDesktopWorkspaceClasses(
  _workspaceId: string,
  _classIds: readonly string[],
): Promise<void> {}

export function rememberDesktopNames(
  _accountId: string,
  _workspaces: readonly Named[],
  _workspaceId: string,
  _classes: readonly Named[],
): void {}

export async function signOutDesktop(): Promise<boolean> {
  return true;
}

export function desktopScopeToken(_classId: string | null = null): DesktopScopeToken | null {
  return null;
}

/** Keeps a record for reading without network; not awaited. */
export function writeDesktopCache(_kind: OfflineCacheKind, _payload: unknown, _token: DesktopScopeToken | null): void {}

/** After a 401 or 403 on a read; not awaited. */
export function lockDesktopScope(_token: DesktopScopeToken | null): void {}
