import { isRecord } from '#core/is-record.ts';

/** What the desktop wrapper puts into the page as `kelvoDesktop`, and what passes through it. */
export type DesktopResult<Value = unknown> =
  { ok: true; value?: Value } | { ok: false; error: { code: string; message: string } };

export interface DesktopScope {
  /** The signed-in user's `publicId`, else the numeric `id` as text. */
  accountId: string;
  /** A business account. */
  workspaceId: string;
  /** Null: the workspace as a whole. */
  classId: string | null;
}

export interface DesktopIdentity {
  accountId: string;
  workspaceIds: readonly string[];
  classIdsByWorkspace: Readonly<Record<string, readonly string[]>>;
}

/** The personal timetable belongs to a workspace, the others to a class. */
export type OfflineCacheKind = 'personal-timetable' | 'class-timetable' | 'roster' | 'seating';

export type DesktopUpdateStatus = { currentVersion?: string } & (
  | { status: 'up-to-date' }
  | { status: 'unavailable'; message: string }
  | { status: 'available'; update: { version: string; signatureStatus: string; releaseNotesUrl: string } }
);

type Call<Argument = void, Value = unknown> = (argument: Argument) => Promise<DesktopResult<Value>>;

export interface DesktopBridge {
  version: 1;
  cache: {
    write: Call<{ scope: DesktopScope; kind: OfflineCacheKind; payload: unknown }>;
    lock?: Call<DesktopScope>;
    list?: Call<DesktopScope>;
  };
  network: {
    getState: Call<void, { online: boolean }>;
    onChange: (listener: (state: { online: boolean }) => void) => () => void;
  };
  window: { reconnect: Call; showOffline: Call };
  session: { setIdentity: Call<DesktopIdentity>; getIdentity: Call<void, DesktopIdentity | null>; logout: Call };
  updates?: {
    onAvailable: (listener: (status: DesktopUpdateStatus) => void) => () => void;
    check: Call<void, DesktopUpdateStatus>;
    openDownload: Call;
  };
}

const requiredOperations = {
  cache: ['write'],
  network: ['getState', 'onChange'],
  window: ['reconnect', 'showOffline'],
  session: ['setIdentity', 'getIdentity', 'logout'],
};

/** Looked up at each use: the wrapper may come late. Whatever has another shape is no bridge. */
export function getDesktopBridge(): DesktopBridge | null {
  const bridge = (globalThis as { kelvoDesktop?: unknown }).kelvoDesktop;
  if (!isRecord(bridge) || bridge.version !== 1) return null;
  const isComplete = Object.entries(requiredOperations).every(([group, operations]) => {
    const members = bridge[group];
    return isRecord(members) && operations.every((operation) => typeof members[operation] === 'function');
  });
  return isComplete ? (bridge as unknown as DesktopBridge) : null;
}
