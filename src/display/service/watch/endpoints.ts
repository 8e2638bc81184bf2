import { eq } from 'drizzle-orm';
import * as z from 'zod/mini';
import { audit } from '#service/audit.ts';
import type { Api } from '#service/endpoint.ts';
import { limitAndOffset } from '#service/paging.ts';
import { DEFAULT_POWER_POLICY, powerPolicy } from '../../contract/power-policy.ts';
import type { LiveSessionGrant, WatchQuota } from '../../contract/watch.ts';
import { demandPictures, findDisplay, findDisplayInForce } from '../displays/displays.ts';
import { displays } from '../tables.ts';
import { giveCommand, shoutQuota, watchCommand } from './commands.ts';
import { listFrames, readFrame } from './frames.ts';
import { exchange, startSession, stopSession } from './live-exchange.ts';

const DAILY_WORK = '/api/kelvo/v1/daily-work';
const ONE = `${DAILY_WORK}/display-devices/:deviceId`;
const MOST_MEDIA = 20;
export const SDP_MAX_LENGTH = 60_000;

const ofDisplay = { access: 'account', params: z.object({ deviceId: z.uuid() }) } as const;

export function watchEndpoints(api: Api) {
  api.get(`${ONE}/watch-snapshot`, ofDisplay, async ({ db, ctx, params }) => {
    const { id, classId } = await findDisplay(db, ctx, params.deviceId);
    return {
      deviceId: id,
      classGroupId: classId,
      shout: await shoutQuota(db, id),
      // Photos never leave the display.
      photo: { used: 0, limit: 0, unlimited: false, available: false },
      video: { enabled: true, usedSeconds: 0, reservedSeconds: 0, limitSeconds: null, remainingSeconds: null },
    } satisfies WatchQuota;
  });
  api.post(`${ONE}/watch-actions`, { ...ofDisplay, body: watchCommand }, ({ db, ctx, params, body }) =>
    giveCommand(db, ctx, params.deviceId, body),
  );

  api.get(`${ONE}/power-policy`, ofDisplay, async ({ db, ctx, params }) => {
    return (await findDisplay(db, ctx, params.deviceId)).powerPolicy ?? DEFAULT_POWER_POLICY;
  });
  api.put(`${ONE}/power-policy`, { ...ofDisplay, body: powerPolicy }, async ({ db, ctx, params, body }) => {
    const { id } = await findDisplayInForce(db, ctx, params.deviceId);
    await db.update(displays).set({ powerPolicy: body }).where(eq(displays.id, id));
    await audit(db, ctx, { action: 'DISPLAY_POLICY_CHANGED', target: id });
    return body;
  });

  const media = { ...ofDisplay, query: limitAndOffset(MOST_MEDIA) };
  api.get(`${ONE}/watch-media`, media, async ({ db, ctx, params: { deviceId } }) => {
    await findDisplay(db, ctx, deviceId);
    return listFrames(db, deviceId, `${DAILY_WORK}/display-devices/${deviceId}/watch-media`);
  });
  const ofMedia = {
    access: 'session', // an `<img>` names no account, and a teacher may have none of her own
    params: z.object({ deviceId: z.uuid(), mediaId: z.uuid() }),
    raw: true,
  } as const;
  api.get(`${ONE}/watch-media/:mediaId/content`, ofMedia, async ({ db, ctx, params, reply }) => {
    await demandPictures(db, ctx, params.deviceId);
    const { type, bytes } = await readFrame(db, params.deviceId, params.mediaId);
    return reply.type(type).send(bytes);
  });

  api.post(`${ONE}/live-sessions`, ofDisplay, async ({ db, ctx, params }) => {
    const { id } = await findDisplayInForce(db, ctx, params.deviceId);
    await audit(db, ctx, { action: 'DISPLAY_LIVE_VIDEO', target: id });
    const { sessionId, token } = startSession(id, ctx.user.id);
    return { sessionId, token, url: `${DAILY_WORK}/live-sessions/${sessionId}` } satisfies LiveSessionGrant;
  });
  const ofSession = { access: 'account', params: z.object({ deviceId: z.uuid(), sessionId: z.string() }) } as const;
  api.post(`${ONE}/live-sessions/:sessionId/stop`, ofSession, async ({ db, ctx, params }) => {
    await findDisplay(db, ctx, params.deviceId);
    stopSession(params.deviceId, params.sessionId);
  });
  const offer = z.object({ token: z.string(), offer: z.string().check(z.maxLength(SDP_MAX_LENGTH)) });
  const joining = {
    access: 'session',
    params: z.object({ sessionId: z.string() }),
    body: offer,
    transaction: false,
  } as const;
  api.post(`${DAILY_WORK}/live-sessions/:sessionId`, joining, async ({ ctx, params, body, request }) => ({
    answer: await exchange(request, ctx.user.id, { ...params, ...body }),
  }));
}
