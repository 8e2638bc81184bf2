import { isRecord } from '#core/is-record.ts';
import { accountRequest } from './account-request.ts';

/**
 * Proof, before a serious step, that the user still sits there. A challenge is started, verified, and then sent along
 * with the step that asked for it.
 */
export interface ReauthChallenge {
  challengeId: string;
  verificationToken: string;
  /** Where the SMS code went. */
  phone?: string;
  /** The page to open for a WeChat scan; then ask `getReauthStatus` until it says yes. */
  authorizeUrl?: string;
  [more: string]: unknown;
}

const BASE = '/api/kelvo/v1/auth/account-security/reauth';
const PLATFORM_BASE = '/api/kelvo/v1/auth/platform/reauth';

async function post<Answer = unknown>(path: string, fallbackMessage: string, body?: object): Promise<Answer> {
  return (await accountRequest(path, fallbackMessage, { method: 'POST', body })).data as Answer;
}

const proofOf = ({ challengeId, verificationToken }: ReauthChallenge) => ({ challengeId, verificationToken });

export function reauthWithPassword(password: string): Promise<ReauthChallenge> {
  return post(`${BASE}/password`, '密码验证暂时无法完成', { password });
}

export function startSmsReauth(): Promise<ReauthChallenge> {
  return post(`${BASE}/sms/start`, '短信验证暂时无法开始');
}

export function verifySmsReauth(challenge: ReauthChallenge, code: string): Promise<unknown> {
  return post(`${BASE}/sms/verify`, '短信验证码错误或已过期', { ...proofOf(challenge), code });
}

export function startWechatReauth(): Promise<ReauthChallenge> {
  return post(`${BASE}/wechat/start`, '微信扫码验证暂时无法开始');
}

export async function getReauthStatus(challenge: ReauthChallenge, signal?: AbortSignal): Promise<boolean> {
  const path = `${BASE}/status?${new URLSearchParams(proofOf(challenge))}`;
  const { data } = await accountRequest(path, '验证状态暂时无法读取', { signal });
  return isRecord(data) && data.verified === true;
}

export function startPlatformSmsReauth(): Promise<ReauthChallenge> {
  return post(`${PLATFORM_BASE}/sms/start`, '后台短信验证暂时无法开始', {});
}

/** The same challenge, once the service has confirmed exactly this one. */
export async function verifyPlatformSmsReauth(challenge: ReauthChallenge, code: string): Promise<ReauthChallenge> {
  const proof = proofOf(challenge);
  const data = await post(`${PLATFORM_BASE}/sms/verify`, '后台短信验证暂时无法完成', { ...proof, code });
  const isConfirmed =
    isRecord(data) &&
    data.verified === true &&
    data.challengeId === proof.challengeId &&
    data.verificationToken === proof.verificationToken;
  if (!isConfirmed) throw new Error('后台短信验证尚未完成');
  return challenge;
}
