import { renderSVG } from 'uqr';
import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';
import { take } from '#service/allowances.ts';
import type { Db } from '#service/database/db.ts';
import type { Api, Asked } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { FileBody, keepFile } from '#service/receive-file.ts';
import { sendFile } from '#service/send-file.ts';
import { answerReminder } from '#shell/service/reminders.ts';
import { requestPairing } from '../displays/pairings.ts';
import { SDP_MAX_LENGTH } from '../watch/endpoints.ts';
import { FRAME_MAX_BYTES, keepFrame } from '../watch/frames.ts';
import { answerOffer, nextOffer } from '../watch/live-exchange.ts';
import { pageVersion } from './page-version.ts';
import { demandOwnReminder, demandScreen, demandShownPicture, readState } from './screen.ts';

const SCREEN = '/api/kelvo/v1/screen';

const VOICE_MAX_BYTES = 5 * 1024 * 1024;
const VOICE_TYPES = ['audio/webm', 'audio/ogg', 'audio/mpeg', 'audio/mp4', 'audio/wav'];
/** A child's voice is not kept for good, also when nobody deletes the reminder. */
const VOICE_LIFE_MS = 90 * 86_400_000;

/** Every student of a large class, several times. The screen stands where anybody can press, and each reply is told. */
const REPLIES_A_DAY = 300;

async function countReply(db: Db, displayId: string) {
  const ofDisplay = { name: `replies at display ${displayId}`, most: REPLIES_A_DAY, minutes: 24 * 60 };
  if (await take(db, ofDisplay)) fail(429, 'TOO_MANY_REPLIES', '今天在这里回复得太多了，请直接告诉老师');
}

/** A teacher who is signed in in the same browser has nothing to do with what students say. */
const NOBODY = { user: null, sessionId: null };

const open = { access: 'public' } as const;
/** Asked before a body is read. */
const right = ({ db, request }: Pick<Asked<'public'>, 'db' | 'request'>) => demandScreen(db, request);

/** What the displays themselves ask, each by its credential. */
export function screenEndpoints(api: Api) {
  const pairing = {
    ...open,
    body: z.object({ deviceName: trimmedText(40, 0) }),
    // All classrooms of a school may share one address.
    rateLimit: { max: 300, timeWindow: '10 minutes' },
  };
  api.post(`${SCREEN}/pairings`, pairing, async ({ db, body, request }) => {
    const { requestToken, ...made } = await requestPairing(db, body.deviceName);
    const address = `${request.protocol}://${request.host}/workbench/tools/display/authorize?requestToken=${requestToken}`;
    return { qrCode: renderSVG(address, { border: 4 }), address, ...made };
  });
  api.get(`${SCREEN}/state`, open, async ({ db, request }) => ({
    ...(await readState(db, request)),
    pageVersion: await pageVersion(),
  }));

  const image = { ...open, params: z.object({ fileId: z.uuid() }), raw: true } as const;
  api.get(`${SCREEN}/images/:fileId`, image, async ({ db, request, params, reply }) => {
    await demandShownPicture(db, await demandScreen(db, request), params.fileId);
    return sendFile(db, reply, params.fileId);
  });

  const answer = `${SCREEN}/reminders/:reminderId/students/:studentId`;
  const ofStudent = { ...open, right, params: z.object({ reminderId: z.uuid(), studentId: z.uuid() }) };
  const text = z.object({ text: trimmedText(500, 0) });
  api.post(answer, { ...ofStudent, body: text }, async ({ db, request, params, body }) => {
    const screen = await demandScreen(db, request);
    await demandOwnReminder(db, screen, params.reminderId);
    if (body.text) await countReply(db, screen.id);
    await answerReminder(db, params.reminderId, params.studentId, body.text ? body : { received: true });
  });
  const voice = { ...ofStudent, body: new FileBody(VOICE_MAX_BYTES, VOICE_TYPES) };
  api.post(`${answer}/voice`, voice, async ({ db, request, params, body }) => {
    const screen = await demandScreen(db, request);
    await demandOwnReminder(db, screen, params.reminderId);
    await countReply(db, screen.id);
    const expiresAt = new Date(Date.now() + VOICE_LIFE_MS);
    const voiceId = await keepFile(db, NOBODY, body, { kind: 'REMINDER_VOICE', expiresAt });
    await answerReminder(db, params.reminderId, params.studentId, { voiceId });
  });

  const frame = {
    ...open,
    right,
    params: z.object({ commandId: z.uuid() }),
    // A form stays in memory, where a file would lie on the disk for a while.
    body: z.instanceof(FormData),
    bodyLimit: FRAME_MAX_BYTES + 10_000,
  };
  api.put(`${SCREEN}/frames/:commandId`, frame, async ({ db, request, params, body }) => {
    const { id } = await demandScreen(db, request);
    const picture = body.get('frame');
    if (!(picture instanceof File)) return fail(400, 'INVALID_INPUT', '没有收到画面');
    return keepFrame(db, id, params.commandId, Buffer.from(await picture.arrayBuffer()));
  });

  api.get(`${SCREEN}/live`, open, async ({ db, request }) => nextOffer(request, (await demandScreen(db, request)).id));
  const live = {
    ...open,
    right,
    params: z.object({ sessionId: z.string() }),
    body: z.object({ answer: z.string().check(z.maxLength(SDP_MAX_LENGTH)) }),
  };
  api.put(`${SCREEN}/live/:sessionId`, live, async ({ db, request, params, body }) => {
    answerOffer((await demandScreen(db, request)).id, params.sessionId, body.answer);
  });
}
