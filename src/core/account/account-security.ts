/*
 * Calls the service about how a user signs in: email, phone, password, login sessions and
 * preferences. Each function goes through `accountRequest` with a fallback message of its own.
 * Status and sessions are then read by schemas that replace a bad field with a default, so one odd
 * value doesn't lose the whole answer. Nothing is remembered between calls.
 */
import * as z from 'zod/mini';
import { textOrEmpty, textOrNull } from '#core/request/answer-fields.ts';
import { listOrEmpty } from '#core/request/answer-rows.ts';
import { readAnswer } from '#core/request/read-answer.ts';
import { textOf } from '#core/request/text-of.ts';
import { accountRequest } from './account-request.ts';

/** Anything but a clear yes is a no. */
const isSo = z.catch(z.boolean(), false);

/**
 * A missing flag and the text 'true' both read as false, so false may also mean that the service
 * didn't say.
 */
const securityStatus = z.object({
  email: textOrEmpty,
  emailVerified: isSo,
  emailIsInternal: isSo,
  phone: textOrNull,
  phoneBound: isSo,
  passwordConfigured: isSo,
  localEmailVerified: isSo,
  mustChangePassword: isSo,
  wechatLinked: isSo,
  wechatMiniLinked: isSo,
});
export type AccountSecurityStatus = z.output<typeof securityStatus>;

/**
 * The name needs one character that isn't a space: '  ' becomes 未知设备, while ' 教室电脑 ' passes with
 * its spaces, since nothing trims it.
 */
const loginSession = z.object({
  id: textOrEmpty,
  deviceName: z.catch(z.string().check(z.regex(/\S/)), '未知设备'),
  createdAt: textOrEmpty,
  expiresAt: textOrEmpty,
  /** The session of this browser. */
  current: isSo,
});
export type LoginSession = z.output<typeof loginSession>;
const loginSessions = listOrEmpty(loginSession);

/**
 * The minutes are limited by the type alone; nothing checks them at run time.
 */
interface LoginPreferences {
  rememberSession: boolean;
  autoLogoutMinutes: 30 | 40 | 50 | 60 | null;
}

const BASE = '/api/kelvo/v1/auth';

export async function getAccountSecurity(signal?: AbortSignal): Promise<AccountSecurityStatus> {
  const fallbackMessage = '账户安全服务暂时不可用';
  const { data } = await accountRequest(`${BASE}/account-security`, fallbackMessage, { signal });
  // An answer without `data` fails here with the same message, instead of passing for an account
  // with nothing bound.
  return readAnswer(securityStatus, data, fallbackMessage);
}

/** Mails a link; gives what to tell the user. */
export async function startEmailBinding(email: string): Promise<string> {
  const answer = await accountRequest(`${BASE}/email/bind-start`, '验证邮件暂时无法发送', {
    method: 'POST',
    body: { email },
  });
  // The service's own words come first; the fixed text stands in when they are missing or empty.
  return textOf(answer.message) || '验证邮件已发送';
}

export async function sendPhoneBindCode(phone: string): Promise<void> {
  await accountRequest(`${BASE}/phone/bind-send-code`, '验证码发送失败', { method: 'POST', body: { phone } });
}

/**
 * Takes the phone number again, because the earlier call that sent the code leaves nothing behind
 * here.
 */
export async function verifyPhoneBinding(phone: string, code: string): Promise<void> {
  await accountRequest(`${BASE}/phone/bind-verify`, '手机号绑定失败', { method: 'POST', body: { phone, code } });
}

export async function unbindPhone(): Promise<void> {
  await accountRequest(`${BASE}/phone/unbind`, '手机号解除绑定失败', { method: 'POST' });
}

/** An account without a password has no current one: null. */
export async function changePassword(currentPassword: string | null, newPassword: string): Promise<void> {
  // With null the key is left out altogether, not sent as null. An empty string isn't null and is
  // sent as it is.
  const body = currentPassword === null ? { newPassword } : { currentPassword, newPassword };
  await accountRequest(`${BASE}/change-password`, '密码修改失败', { method: 'POST', body });
}

export async function listLoginSessions(): Promise<LoginSession[]> {
  const { data } = await accountRequest(`${BASE}/account-security/sessions`, '登录设备暂时无法读取');
  return loginSessions.parse(data);
}

export async function revokeLoginSession(sessionId: string): Promise<unknown> {
  const path = `${BASE}/account-security/sessions/revoke`;
  // The data is passed on unread, so a caller has to check its form before using it.
  return (await accountRequest(path, '登录设备暂时无法操作', { method: 'POST', body: { sessionId } })).data;
}

export async function saveLoginPreferences(preferences: LoginPreferences): Promise<unknown> {
  const path = `${BASE}/account-security/login-preferences`;
  return (await accountRequest(path, '临时登录偏好暂时无法保存', { method: 'PUT', body: preferences })).data;
}
