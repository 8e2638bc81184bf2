export const DEVICE_ONLINE_WINDOW_MS = 45_000;
export const REMARK_MAX_LENGTH = 100;

/** Paired by its code, or opened by a link that carries its token. */
export type DisplaySessionKind = 'DISPLAY_DEVICE' | 'COMPATIBILITY_LINK';

/** The credential through which one display reads one class. */
export interface ViewerToken {
  id: string;
  classGroupId: string;
  label: string;
  /** ACTIVE while it can be used. */
  status: string;
  sessionKind: string;
  expiresAt: string;
  createdAt: string;
  /** Null before the display has read anything. */
  lastSeenAt: string | null;
  version: number;
}

/** Only the answer that makes a link holds its secret. */
export interface NewViewerToken extends ViewerToken {
  viewerToken: string;
}

/** A display paired by its code. It has the id of its credential: revoking that one unpairs it. */
export interface DisplayDevice extends ViewerToken {
  /** For teachers only. */
  remark: string | null;
}

/** What remote watch opens: a paired display, or a link without a remark. */
export type WatchedDisplay = ViewerToken & { remark?: string | null };

export interface DisplayAuthorizationRequest {
  /** PENDING, APPROVED; with any other it can't be used any more. */
  status: string;
  deviceName: string;
  expiresAt: string;
  version: number;
}

export type DisplayAuthorizationApproval = Pick<DisplayAuthorizationRequest, 'version' | 'expiresAt'>;

export interface DeviceRemark {
  id: string;
  remark: string | null;
  version: number;
}
