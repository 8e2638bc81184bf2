import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/request/text-of.ts';
import { isCount, optionalCount, wordOf } from './read.ts';

export const SHOUT_MAX_LENGTH = 200;

export const shoutPresentations = ['POPUP', 'MARQUEE', 'FULLSCREEN'] as const;
export type ShoutPresentation = (typeof shoutPresentations)[number];

interface Confirmed {
  confirmed: true;
}
type Nothing = Record<string, never>;

/** What a display can be told, each with what goes with it. */
export interface WatchPayloads {
  LIVE_FRAME: Nothing;
  SHOUT: { content: string; presentation: ShoutPresentation };
  LOCK: Nothing;
  UNLOCK: Nothing;
  WINDOWS_LOCK: Confirmed;
  SHUTDOWN: Confirmed;
  RESTART: Confirmed;
  EXIT_APP: Confirmed;
}
export type WatchAction = keyof WatchPayloads;

export interface WatchActionReceipt {
  ok: true;
  commandId: string;
}

export interface WatchQuotaItem {
  used: number;
  limit: number | null;
  unlimited: boolean;
  /** One more may be used now. */
  available: boolean;
}

export interface WatchQuota {
  deviceId: string;
  classGroupId: string;
  shout: WatchQuotaItem;
  photo: WatchQuotaItem;
  video: {
    enabled: boolean;
    usedSeconds: number;
    reservedSeconds: number;
    limitSeconds: number | null;
    remainingSeconds: number | null;
  };
}

export function normalizeWatchQuotaItem(value: unknown): WatchQuotaItem | null {
  if (!isRecord(value)) return null;
  const { used, limit, unlimited, available } = value;
  if (!isCount(used) || !(limit === null || isCount(limit))) return null;
  if (typeof unlimited !== 'boolean' || typeof available !== 'boolean') return null;
  return { used, limit, unlimited, available };
}

const videoSeconds = ['usedSeconds', 'reservedSeconds', 'limitSeconds', 'remainingSeconds'];

function readVideo(value: unknown): WatchQuota['video'] | null {
  if (!isRecord(value) || typeof value.enabled !== 'boolean') return null;
  if (videoSeconds.some((name) => value[name] === undefined)) return null;
  const usedSeconds = optionalCount(value.usedSeconds);
  const reservedSeconds = optionalCount(value.reservedSeconds);
  if (usedSeconds === null || reservedSeconds === null) return null;
  return {
    enabled: value.enabled,
    usedSeconds,
    reservedSeconds,
    limitSeconds: optionalCount(value.limitSeconds),
    remainingSeconds: optionalCount(value.remainingSeconds),
  };
}

/** Whole or not at all. */
export function normalizeWatchQuota(value: unknown): WatchQuota | null {
  if (!isRecord(value)) return null;
  const deviceId = textOf(value.deviceId);
  const classGroupId = textOf(value.classGroupId);
  const shout = normalizeWatchQuotaItem(value.shout);
  const photo = normalizeWatchQuotaItem(value.photo);
  const video = readVideo(value.video);
  return deviceId && classGroupId && shout && photo && video ? { deviceId, classGroupId, shout, photo, video } : null;
}

/** A picture that a display sent back when it was asked for one. */
export interface WatchMedia {
  id: string;
  commandId: string;
  deviceId: string;
  kind: 'LIVE_FRAME';
  name: string;
  mimeType: string;
  byteCount: number;
  durationSeconds: number | null;
  createdAt: string;
  expiresAt: string;
  /** On the workbench's own origin. */
  contentPath: string;
}

export function normalizeWatchMedia(value: unknown): WatchMedia | null {
  if (!isRecord(value)) return null;
  const id = textOf(value.id);
  const kind = wordOf(['LIVE_FRAME'] as const, value.kind);
  const contentPath = textOf(value.contentPath);
  if (!id || !kind || !/^\/(?!\/)/.test(contentPath)) return null;
  return {
    id,
    commandId: textOf(value.commandId),
    deviceId: textOf(value.deviceId),
    kind,
    name: textOf(value.name) || '大屏临时实时画面',
    mimeType: textOf(value.mimeType) || 'image/jpeg',
    byteCount: optionalCount(value.byteCount) ?? 0,
    durationSeconds: optionalCount(value.durationSeconds),
    createdAt: textOf(value.createdAt),
    expiresAt: textOf(value.expiresAt),
    contentPath,
  };
}

/** Leave to watch a display's live video: `token` counts at `url` alone. */
export interface LiveSessionGrant {
  sessionId: string;
  url: string;
  token: string;
}
