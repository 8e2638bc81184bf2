/*
 * Talks to the login endpoints: reads the configuration and posts passwords, code requests and SMS
 * codes. The three posting functions differ in path, body and messages and share `post`, which
 * resolves on success and otherwise throws, as a rule with a message meant for the user. For SMS,
 * `mode` selects the path and the text for a 429 answer.
 */
import { isRecord } from '#core/is-record.ts';
import { rawFetch } from '#core/request/transport.ts';
import type { LoginMode } from './login-mode.ts';

/** Which ways to sign in the service offers. */
export interface AuthConfig {
  /**
   * Unchecked data, hence `unknown`: readers compare with exactly true or false.
   */
  localAuthEnabled?: unknown;
  phoneLoginConfigured?: unknown;
  wechatLoginConfigured?: unknown;
  /** Of the page that people scan, unless the service itself has it. */
  wechatOrigin?: unknown;
}

/** A service that answers without a configuration still lets people in by password. */
export async function loadAuthConfig(signal: AbortSignal): Promise<AuthConfig> {
  const response = await rawFetch('/api/auth/config', { credentials: 'include', cache: 'no-store', signal });
  if (!response.ok) return {};
  const config: unknown = await response.json();
  return isRecord(config) ? config : {};
}

async function post(path: string, body: object, fallbackMessage: string, refusalOf429?: string): Promise<void> {
  const response = await rawFetch(path, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  }).catch((error: unknown) => {
    // The browser's own words for a lost connection are English.
    throw error instanceof TypeError ? new Error('网络异常，请检查连接') : error;
  });
  // A body that is not JSON counts as an empty object, so the fallback message can still be used.
  const answer: unknown = await response.json().catch(() => ({}));
  const { ok, error } = isRecord(answer) ? answer : {};
  // A successful status is not enough; the body must say `ok: true` too.
  if (response.ok && ok === true) return;
  if (response.status === 429 && refusalOf429) throw new Error(refusalOf429);
  // `error` may be a text or an object with a `message`; anything else, or an empty text, gives
  // the fallback.
  const message = isRecord(error) ? error.message : error;
  throw new Error(typeof message === 'string' && message ? message : fallbackMessage);
}

const LOGIN_FAILED = '登录失败，请重试';
const PLATFORM_SMS_REFUSED = '后台短信登录暂不可用，请稍后重试或使用微信';

function smsPath(mode: LoginMode, action: 'send-code' | 'login'): string {
  return `/api/kelvo/v1/auth/${mode === 'platform' ? 'platform/' : ''}phone/${action}`;
}

const smsRefusal = (mode: LoginMode) => (mode === 'platform' ? PLATFORM_SMS_REFUSED : undefined);

export function loginWithPassword(identifier: string, password: string): Promise<void> {
  return post('/api/login', { identifier: identifier.trim(), password }, LOGIN_FAILED);
}

export function sendSmsCode(mode: LoginMode, phone: string): Promise<void> {
  return post(smsPath(mode, 'send-code'), { phone }, '验证码发送失败，请稍后重试', smsRefusal(mode));
}

export function loginWithSmsCode(mode: LoginMode, phone: string, code: string): Promise<void> {
  return post(smsPath(mode, 'login'), { phone, code: code.trim() }, LOGIN_FAILED, smsRefusal(mode));
}
