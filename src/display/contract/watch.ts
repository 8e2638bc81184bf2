import * as z from 'zod/mini';
import { countOr0, fieldBy, filledText, textOrEmpty, wordOf } from '#core/request/answer-fields.ts';
import { textOf } from '#core/request/text-of.ts';
import { count, optionalCount, wholeOrNull } from './read.ts';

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

const quotaItem = z.object({
  used: count,
  limit: z.nullable(count),
  unlimited: z.boolean(),
  /** One more may be used now. */
  available: z.boolean(),
});

const seconds = z.pipe(fieldBy(optionalCount), z.number());
/** May be null, but must be there. */
const secondsOrNull = z.pipe(z.unknown().check(z.refine((value) => value !== undefined)), z.transform(optionalCount));

const quota = z.object({
  deviceId: filledText,
  classGroupId: filledText,
  shout: quotaItem,
  photo: quotaItem,
  video: z.object({
    enabled: z.boolean(),
    usedSeconds: seconds,
    reservedSeconds: seconds,
    limitSeconds: secondsOrNull,
    remainingSeconds: secondsOrNull,
  }),
});

export type WatchQuotaItem = z.output<typeof quotaItem>;
export type WatchQuota = z.output<typeof quota>;
export const normalizeWatchQuota = wholeOrNull(quota);

/** A picture that a display sent back when it was asked for one. */
const media = z.object({
  id: filledText,
  commandId: textOrEmpty,
  deviceId: textOrEmpty,
  kind: wordOf(['LIVE_FRAME']),
  name: fieldBy((value) => textOf(value) || '大屏临时实时画面'),
  mimeType: fieldBy((value) => textOf(value) || 'image/jpeg'),
  byteCount: countOr0,
  durationSeconds: fieldBy(optionalCount),
  createdAt: textOrEmpty,
  expiresAt: textOrEmpty,
  /** On the workbench's own origin. */
  contentPath: z.string().check(z.regex(/^\/(?!\/)/)),
});

export type WatchMedia = z.output<typeof media>;
export const normalizeWatchMedia = wholeOrNull(media);

/** Leave to watch a display's live video: `token` counts at `url` alone. */
export interface LiveSessionGrant {
  sessionId: string;
  url: string;
  token: string;
}
