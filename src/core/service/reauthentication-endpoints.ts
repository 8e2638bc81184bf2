/*
 * Lets a signed-in person prove once more who they are, by password or by SMS code, and lets a
 * page ask whether the proof has gone through. Either way starts a challenge, checks the proof and
 * only then marks the challenge verified. A password does all this in one call; SMS needs a start
 * and a verify, with the page carrying the challenge between them.
 */
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { askerOf } from './asker.ts';
import { type CodeTarget, checkCode, sendSmsCode, useCode } from './codes.ts';
import { maskedPhone } from './identifiers.ts';
import { identitiesOf } from './identities.ts';
import { demandPassword } from './password.ts';
import { Challenge, demandChallenge, isVerified, startChallenge, verifyChallenge } from './reauthentication.ts';

const AUTH = '/api/kelvo/v1/auth';
const REAUTH = `${AUTH}/account-security/reauth`;

const Answer = Challenge.extend({ code: z.string().max(20) });

/** The wechat/start beside these is in wechat-endpoints.ts. */
export function reauthenticationEndpoints(api: Api) {
  // Looking at a password takes longer than any transaction should.
  api.post(
    `${REAUTH}/password`,
    { access: 'person', body: z.object({ password: z.string().max(128) }), transaction: false },
    async ({ db, ctx, body }) => {
      // Has to come first: the two steps after it start and verify a challenge without any check
      // of their own.
      await demandPassword(db, ctx.user.id, body.password);
      const challenge = await startChallenge(db, ctx.user.id, 'PASSWORD');
      await verifyChallenge(db, challenge.challengeId);
      return challenge;
    },
  );

  api.get(`${REAUTH}/status`, { access: 'person', query: Challenge }, async ({ db, ctx, query }) => ({
    verified: await isVerified(db, ctx.user.id, query),
  }));

  // Both addresses get the same two handlers, and a challenge does not record which of them
  // started it.
  for (const path of [`${REAUTH}/sms`, `${AUTH}/platform/reauth/sms`]) {
    api.post(`${path}/start`, { access: 'person' }, async ({ db, ctx, request }) => {
      // The number comes from the user's identities and not from the request, so the caller cannot
      // choose where the code goes.
      const phone = await boundPhone(db, ctx.user.id);
      const target: CodeTarget = { purpose: 'REAUTH', recipient: phone, asker: askerOf(request) };
      return sendSmsCode(db, target, async (database) => ({
        ...(await startChallenge(database, ctx.user.id, 'SMS')),
        phone: maskedPhone(phone),
      }));
    });

    api.post(`${path}/verify`, { access: 'person', body: Answer, transaction: false }, async (call) => {
      const { db, ctx, body, request } = call;
      const { code, ...challenge } = body;
      // Comes before the code is touched, so that an expired challenge, or one started for another
      // method, does not use up a good code.
      await demandChallenge(db, ctx.user.id, 'SMS', challenge);
      const recipient = await boundPhone(db, ctx.user.id);
      const target: CodeTarget = { purpose: 'REAUTH', recipient, asker: askerOf(request) };
      await checkCode(db, target, code);
      await useCode(db, target, code);
      // verifyChallenge goes by the id alone and does not look at the owner; demandChallenge above
      // has tied this id to the user.
      await verifyChallenge(db, challenge.challengeId);
      return { verified: true, ...challenge };
    });
  }
}

async function boundPhone(db: Db, userId: number) {
  return (await identitiesOf(db, userId)).get('PHONE') ?? fail(409, 'PHONE_MISSING', '当前账号没有绑定手机号');
}
