/*
 * Signs people in by password or by SMS code, and lets a forgotten password be set anew. A code
 * takes two calls: a send-code route issues it for a purpose, a recipient and an asker, and the
 * matching login or reset route has to build the same target to use it up. Both ways of signing in
 * end in `openSession`, which revokes the session the browser had and sets the new cookie.
 * Refusals leave through `fail`, so a step is reached only when the checks before it have passed.
 */
import type { FastifyReply, FastifyRequest } from 'fastify';
import { z } from 'zod';
import type { Db } from '#service/database/db.ts';
import { transaction } from '#service/database/transaction.ts';
import type { Api } from '#service/endpoint.ts';
import { signInRate } from '#service/endpoint-options.ts';
import { fail } from '#service/fail.ts';
import { readSettings } from '#service/settings.ts';
import { seemsOnThisMachine } from '#service/this-machine.ts';
import { type Asker, askerOf, nameBrowser } from './asker.ts';
import { type CodeTarget, checkCode, sendSmsCode, sendSmsCodeIf, useCode } from './codes.ts';
import { emailAddress, phoneNumber, readPhone } from './identifiers.ts';
import { demandOperator, mayEnterConsole } from './operators.ts';
import { NewPassword, passwordMatches, passwordOf, setPassword } from './password.ts';
import { teacherOfPhone, userOfIdentity } from './registration.ts';
import { openSession } from './sessions.ts';
import { wechatFor } from './wechat.ts';
import { countSignIn, forgetGuesses } from './wrong-passwords.ts';

const AUTH = '/api/kelvo/v1/auth';

/**
 * The three routes of an ordinary sign-in spread this; the routes for the console and for a
 * forgotten password set `access` alone.
 */
const signingIn = { access: 'public', evenIfDiskIsFull: true } as const;
const Credentials = z.object({ identifier: z.string().max(254), password: z.string().max(128) });
const Phone = z.object({ phone: z.string().max(40) });
export const PhoneAndCode = Phone.extend({ code: z.string().max(20) });
const Reset = PhoneAndCode.extend({ newPassword: NewPassword });

export function signInEndpoints(api: Api) {
  // Asked before anybody can sign in: from here on the browser has a name.
  api.get('/api/auth/config', { access: 'public', raw: true }, ({ request, reply }) => {
    nameBrowser(request, reply);
    const { sms, wechatApp } = readSettings();
    const wechat = wechatFor(request);
    return {
      localAuthEnabled: true,
      // Without a provider of text messages codes lie on this machine: elsewhere people would wait for one in vain.
      phoneLoginConfigured: sms !== undefined || wechatApp === undefined || seemsOnThisMachine(request),
      wechatLoginConfigured: wechat !== null,
      wechatOrigin: wechat?.origin,
    };
  });

  api.post('/api/login', { ...signingIn, body: Credentials, transaction: false }, async (call) => {
    // Runs on `call.db`, outside the transaction below: the guess that it counts must outlast the
    // 401 that a wrong password throws.
    const userId = await userOfPassword(call.db, call.body, askerOf(call.request));
    // Ending the old session and inserting the new one succeed or fail together.
    await transaction(call.db, (db) => openSession(db, { ...call, userId }));
  });

  api.post(`${AUTH}/phone/send-code`, { ...signingIn, body: Phone, rateLimit: signInRate }, ({ db, body, request }) =>
    sendSmsCode(db, { purpose: 'SIGN_IN', recipient: readPhone(body.phone), asker: askerOf(request) }),
  );

  api.post(`${AUTH}/phone/login`, { ...signingIn, body: PhoneAndCode, transaction: false }, (call) =>
    signInWithCode(call, 'SIGN_IN', teacherOfPhone),
  );

  // Answers alike for every phone, so that nobody learns who the operators are.
  api.post(`${AUTH}/platform/phone/send-code`, { access: 'public', body: Phone }, (call) =>
    sendSmsCodeIf(mayEnterConsole, call, {
      purpose: 'CONSOLE_SIGN_IN',
      recipient: readPhone(call.body.phone),
      asker: askerOf(call.request),
    }),
  );

  // `demandOperator` runs inside the transaction, after the code is used; if it throws, no session
  // is opened and the use of the code is rolled back.
  api.post(`${AUTH}/platform/phone/login`, { access: 'public', body: PhoneAndCode, transaction: false }, (call) =>
    signInWithCode(call, 'CONSOLE_SIGN_IN', demandOperator),
  );

  // Only a phone that belongs to a user is sent a code.
  api.post(`${AUTH}/password/send-code`, { access: 'public', body: Phone }, (call) =>
    sendSmsCodeIf(hasUser, call, {
      purpose: 'RESET_PASSWORD',
      recipient: readPhone(call.body.phone),
      asker: askerOf(call.request),
    }),
  );

  api.post(`${AUTH}/password/reset`, { access: 'public', body: Reset, transaction: false }, async (call) => {
    const { db, body, request } = call;
    const phone = readPhone(body.phone);
    const target: CodeTarget = { purpose: 'RESET_PASSWORD', recipient: phone, asker: askerOf(request) };
    await checkCode(db, target, body.code);
    await useCode(db, target, body.code);
    const userId = await userOfIdentity(db, { kind: 'PHONE', subject: phone });
    // A phone without a user gets the same answer as a code that has lapsed. `fail` never returns,
    // so `setPassword` is not called then.
    await setPassword(db, userId ?? fail(400, 'CODE_EXPIRED', '验证码已失效，请重新获取'), body.newPassword);
    // Comes last, so that wrong guesses are forgotten only once the new password is in place.
    await forgetGuesses(db, phone, target.asker);
  });
}

const hasUser = async (db: Db, phone: string) => (await userOfIdentity(db, { kind: 'PHONE', subject: phone })) !== null;

interface SignInCall {
  db: Db;
  body: z.output<typeof PhoneAndCode>;
  request: FastifyRequest;
  reply: FastifyReply;
}

/** Opens a session for whom `findUser` finds or makes for the phone. */
export async function signInWithCode(
  { db, body, request, reply }: SignInCall,
  purpose: CodeTarget['purpose'],
  findUser: (db: Db, phone: string) => Promise<number>,
) {
  const phone = readPhone(body.phone);
  const target = { purpose, recipient: phone, asker: askerOf(request) };
  // Stays outside the transaction: whatever it records about a wrong try would be undone there by
  // the refusal itself.
  await checkCode(db, target, body.code);
  await transaction(db, async (tx) => {
    // Shares a transaction with the new session, so a failure in `findUser` or `openSession` does
    // not cost the user her code.
    await useCode(tx, target, body.code);
    await openSession(tx, { userId: await findUser(tx, phone), request, reply });
  });
}

async function userOfPassword(db: Db, { identifier, password }: z.output<typeof Credentials>, asker: Asker) {
  const phone = phoneNumber(identifier);
  // The phone is tried first, then the address; text that is neither ends here with a 400, before
  // any guess is counted.
  const subject = phone ?? emailAddress(identifier) ?? fail(400, 'IDENTIFIER_INVALID', '请输入正确的手机号或邮箱');
  const identity = { kind: phone ? 'PHONE' : 'EMAIL', subject };
  // Counts the attempt before the password is compared, so that guesses sent at the same moment
  // can't all slip under the limit. The function it returns is called once the password has proved
  // right.
  const wasRight = await countSignIn(db, identity, asker);
  const userId = await userOfIdentity(db, identity);
  const { passwordHash } = userId ? await passwordOf(db, userId) : {};
  // Also called when there is no user, with an undefined hash, so an unknown account takes the
  // same path to the same 401 as a wrong password.
  const right = await passwordMatches(passwordHash, password);
  if (!right || !userId) return fail(401, 'CREDENTIALS_WRONG', '账号或密码不正确');
  await wasRight();
  return userId;
}
