/*
 * Lets a signed-in user see and change how she signs in: e-mail, phone, password, devices and
 * login preferences. The handlers hold little logic of their own; they fix the order of the checks
 * and hand the work to the neighbouring modules. Binding and unbinding first demand a fresh
 * session, and setting a password demands either the current one or a fresh session. Messages to a
 * former phone wait until the change is committed.
 */
import { z } from 'zod';
import { loginSecurity } from '#core/account/login-security.ts';
import { transaction } from '#service/database/transaction.ts';
import type { Api } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { askerOf } from './asker.ts';
import { type CodeTarget, checkCode, sendSmsCode, useCode } from './codes.ts';
import { confirmEmailBinding, startEmailBinding } from './email-binding.ts';
import { emailAddress, emailShownIn, maskedPhone, readPhone } from './identifiers.ts';
import { bindPhone, demandOwnOrFirstSignIn, identitiesOf, tellFormerPhone, unbindPhone } from './identities.ts';
import { loginDevices, signOutDevice } from './login-devices.ts';
import { demandPassword, NewPassword, passwordOf, setPassword } from './password.ts';
import { applyLoginSecurity, demandFreshSession } from './sessions.ts';

const AUTH = '/api/kelvo/v1/auth';
const SECURITY = `${AUTH}/account-security`;

const Phone = z.object({ phone: z.string().max(40) });
const PhoneAndCode = Phone.extend({ code: z.string().max(20) });
/**
 * `currentPassword` may be missing because a user who signs in by phone or WeChat may have none
 * yet.
 */
const PasswordChange = z.object({ currentPassword: z.string().max(128).optional(), newPassword: NewPassword });

export function accountSecurityEndpoints(api: Api) {
  api.get(SECURITY, { access: 'session' }, async ({ db, ctx }) => {
    // A map from the kind of identity to its value. A missing key means that nothing of that kind
    // is bound, and the answer below tells bound from unbound by that alone.
    const identities = await identitiesOf(db, ctx.user.id);
    const { passwordHash, mustChangePassword } = await passwordOf(db, ctx.user.id);
    const phone = identities.get('PHONE');
    const hasEmail = identities.has('EMAIL');
    return {
      email: emailShownIn(ctx, identities.get('EMAIL') ?? ''),
      emailVerified: hasEmail,
      localEmailVerified: hasEmail,
      emailIsInternal: false,
      phone: phone ? maskedPhone(phone) : null,
      phoneBound: phone !== undefined,
      passwordConfigured: passwordHash !== null,
      mustChangePassword,
      wechatLinked: identities.has('WECHAT_WEB'),
      wechatMiniLinked: identities.has('WECHAT_MINI'),
    };
  });

  api.post(
    `${AUTH}/email/bind-start`,
    { access: 'session', body: z.object({ email: z.string().max(300) }), raw: true },
    async ({ db, ctx, body }) => {
      await demandOwnOrFirstSignIn(db, ctx);
      await demandFreshSession(db, ctx);
      const email = emailAddress(body.email) ?? fail(400, 'EMAIL_INVALID', '请输入正确的邮箱');
      return startEmailBinding(db, ctx, email);
    },
  );

  // Needs no session: the token alone has to show which binding is meant, so the link also works
  // in another browser.
  api.post(`${AUTH}/email/bind-verify`, { access: 'public', body: z.object({ token: z.string().max(100) }) }, (call) =>
    confirmEmailBinding(call, call.body.token),
  );

  // That the phone belongs to another user is only said after the code: only who holds the phone may learn it.
  api.post(`${AUTH}/phone/bind-send-code`, { access: 'session', body: Phone }, async ({ db, ctx, body, request }) => {
    await demandOwnOrFirstSignIn(db, ctx);
    await demandFreshSession(db, ctx);
    return sendSmsCode(db, { purpose: 'BIND_PHONE', recipient: readPhone(body.phone), asker: askerOf(request) });
  });

  api.post(
    `${AUTH}/phone/bind-verify`,
    { access: 'session', body: PhoneAndCode, transaction: false },
    async ({ db, ctx, body, request, afterCommit }) => {
      await demandOwnOrFirstSignIn(db, ctx);
      await demandFreshSession(db, ctx);
      const phone = readPhone(body.phone);
      // Must name the same purpose and recipient as `bind-send-code` did, since the code is looked
      // up by them.
      const target: CodeTarget = { purpose: 'BIND_PHONE', recipient: phone, asker: askerOf(request) };
      await checkCode(db, target, body.code);
      // Using up the code and binding the phone share one transaction: if the binding fails, the
      // code is not spent either. `checkCode` has run before it, outside, which is why the
      // endpoint turns off its own transaction.
      const before = await transaction(db, async (tx) => {
        await useCode(tx, target, body.code);
        return bindPhone(tx, ctx.user.id, phone);
      });
      afterCommit((database) => tellFormerPhone(database, before));
    },
  );

  api.post(`${AUTH}/phone/unbind`, { access: 'person' }, async ({ db, ctx, afterCommit }) => {
    await demandFreshSession(db, ctx);
    const { passwordHash } = await passwordOf(db, ctx.user.id);
    // `unbindPhone` is told whether there is a password, and returns what `tellFormerPhone` needs,
    // since the old number can't be read from the identities afterwards.
    const before = await unbindPhone(db, ctx.user.id, passwordHash !== null);
    afterCommit((database) => tellFormerPhone(database, before));
  });

  // Hashing a password takes longer than any transaction should.
  api.post(
    `${AUTH}/change-password`,
    { access: 'session', body: PasswordChange, transaction: false },
    async ({ db, ctx, body }) => {
      const userId = ctx.user.id;
      await demandOwnOrFirstSignIn(db, ctx);
      // Two ways to prove who is asking. With a password, the current one is demanded, and a
      // missing one counts as empty text. Without one, the session must be fresh.
      if ((await passwordOf(db, userId)).passwordHash) {
        await demandPassword(db, userId, body.currentPassword ?? '');
      } else {
        await demandFreshSession(db, ctx);
        const identities = await identitiesOf(db, userId);
        // A password is of use only together with something to type beside it. Somebody who has
        // just WeChat linked gets 409 here and has to bind a phone or an e-mail first.
        const named = identities.has('PHONE') || identities.has('EMAIL');
        if (!named) fail(409, 'IDENTIFIER_MISSING', '请先绑定手机号或邮箱，再设置密码');
      }
      await setPassword(db, userId, body.newPassword, ctx.sessionId);
    },
  );

  api.get(`${SECURITY}/sessions`, { access: 'session' }, ({ db, ctx }) => loginDevices(db, ctx));

  api.post(
    `${SECURITY}/sessions/revoke`,
    { access: 'session', body: z.object({ sessionId: z.uuid() }) },
    ({ db, ctx, body }) => signOutDevice(db, ctx, body.sessionId),
  );

  // Answers with the preferences as the schema has read them, so the page can show them without
  // asking again.
  api.put(`${SECURITY}/login-preferences`, { access: 'session', body: loginSecurity }, async (call) => {
    await applyLoginSecurity(call.db, { ...call, security: call.body });
    return call.body;
  });
}
