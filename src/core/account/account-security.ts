import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/request/text-of.ts';
import { accountRequest } from './account-request.ts';

export interface AccountSecurityStatus {
  email: string;
  emailVerified: boolean;
  emailIsInternal: boolean;
  phone: string | null;
  phoneBound: boolean;
  passwordConfigured: boolean;
  localEmailVerified: boolean;
  mustChangePassword: boolean;
  wechatLinked: boolean;
  wechatMiniLinked: boolean;
}

export interface LoginSession {
  id: string;
  deviceName: string;
  createdAt: string;
  expiresAt: string;
  /** The session of this browser. */
  current: boolean;
}

interface LoginPreferences {
  rememberSession: boolean;
  autoLogoutMinutes: 30 | 40 | 50 | 60 | null;
}

const BASE = '/api/kelvo/v1/auth';

export async function getAccountSecurity(signal?: AbortSignal): Promise<AccountSecurityStatus> {
  const fallbackMessage = '账户安全服务暂时不可用';
  const { data } = await accountRequest(`${BASE}/account-security`, fallbackMessage, { signal });
  if (!isRecord(data)) throw new Error(fallbackMessage);
  return {
    email: textOf(data.email),
    emailVerified: data.emailVerified === true,
    emailIsInternal: data.emailIsInternal === true,
    phone: typeof data.phone === 'string' ? data.phone : null,
    phoneBound: data.phoneBound === true,
    passwordConfigured: data.passwordConfigured === true,
    localEmailVerified: data.localEmailVerified === true,
    mustChangePassword: data.mustChangePassword === true,
    wechatLinked: data.wechatLinked === true,
    wechatMiniLinked: data.wechatMiniLinked === true,
  };
}

/** Mails a link; gives what to tell the user. */
export async function startEmailBinding(email: string): Promise<string> {
  const answer = await accountRequest(`${BASE}/email/bind-start`, '验证邮件暂时无法发送', {
    method: 'POST',
    body: { email },
  });
  return textOf(answer.message) || '验证邮件已发送';
}

export async function sendPhoneBindCode(phone: string): Promise<void> {
  await accountRequest(`${BASE}/phone/bind-send-code`, '验证码发送失败', { method: 'POST', body: { phone } });
}

export async function verifyPhoneBinding(phone: string, code: string): Promise<void> {
  await accountRequest(`${BASE}/phone/bind-verify`, '手机号绑定失败', { method: 'POST', body: { phone, code } });
}

export async function unbindPhone(): Promise<void> {
  await accountRequest(`${BASE}/phone/unbind`, '手机号解除绑定失败', { method: 'POST' });
}

/** An account without a password has no current one: null. */
export async function changePassword(currentPassword: string | null, newPassword: string): Promise<void> {
  const body = currentPassword === null ? { newPassword } : { currentPassword, newPassword };
  await accountRequest(`${BASE}/change-password`, '密码修改失败', { method: 'POST', body });
}

export async function listLoginSessions(): Promise<LoginSession[]> {
  const { data } = await accountRequest(`${BASE}/account-security/sessions`, '登录设备暂时无法读取');
  if (!Array.isArray(data)) return [];
  return data.filter(isRecord).map((session) => ({
    id: textOf(session.id),
    deviceName: textOf(session.deviceName).trim() ? textOf(session.deviceName) : '未知设备',
    createdAt: textOf(session.createdAt),
    expiresAt: textOf(session.expiresAt),
    current: session.current === true,
  }));
}

export async function revokeLoginSession(sessionId: string): Promise<unknown> {
  const path = `${BASE}/account-security/sessions/revoke`;
  return (await accountRequest(path, '登录设备暂时无法操作', { method: 'POST', body: { sessionId } })).data;
}

export async function saveLoginPreferences(preferences: LoginPreferences): Promise<unknown> {
  const path = `${BASE}/account-security/login-preferences`;
  return (await accountRequest(path, '临时登录偏好暂时无法保存', { method: 'PUT', body: preferences })).data;
}
