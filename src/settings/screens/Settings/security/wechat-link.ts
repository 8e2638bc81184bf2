import { accountRequest } from '#core/account/account-request.ts';
import type { AccountSecurityStatus } from '#core/account/account-security.ts';
import { parseUrl } from '#core/parse-url.ts';
import { pause } from './wechat-popup.ts';

const LONGEST_MS = 300_000;
const INTERVAL_MS = 1_200;

/** Where the teacher confirms that this WeChat is to be hers. */
export async function startWechatLink(signal: AbortSignal): Promise<unknown> {
  const path = '/api/kelvo/v1/auth/wechat/link/start';
  const answer = await accountRequest(path, '微信绑定暂不可用', { method: 'POST', body: {}, signal });
  return answer.authorizeUrl;
}

const FAILURES: Record<string, string> = {
  identity_conflict: '该微信已绑定其他账号，请使用其他微信，或先解除原账号绑定',
  reauth_required: '为保护账号安全，请重新登录后再绑定',
  provider_denied: '已取消微信授权，可以重新扫码',
};

/** Why WeChat sent the window back without a binding, or null when this address says no such thing. */
export function readWechatLinkFailure(address: string, workbenchOrigin: string): string | null {
  const url = parseUrl(address);
  if (url?.origin !== workbenchOrigin || url.searchParams.get('wechat_link') !== 'failed') return null;
  return new Map(Object.entries(FAILURES)).get(url.searchParams.get('reason') ?? '') ?? '微信绑定失败，请重新扫码';
}

/** Null while it shows a page of WeChat, whose address is nobody's business. */
function addressOf(popup: Window): string | null {
  try {
    return popup.location.href;
  } catch {
    return null;
  }
}

/** Asks until the account says that it is bound; gives that status, or fails with what to tell. */
export async function waitForWechatLink({
  popup,
  signal,
  workbenchOrigin,
  loadStatus,
  longestMs = LONGEST_MS,
  intervalMs = INTERVAL_MS,
}: {
  popup: Window;
  signal: AbortSignal;
  workbenchOrigin: string;
  loadStatus: (signal: AbortSignal) => Promise<AccountSecurityStatus>;
  longestMs?: number;
  intervalMs?: number;
}): Promise<AccountSecurityStatus> {
  const endsAt = Date.now() + longestMs;
  while (Date.now() < endsAt) {
    signal.throwIfAborted();
    const failure = readWechatLinkFailure(addressOf(popup) ?? '', workbenchOrigin);
    if (failure) throw new Error(failure);
    const status = await loadStatus(signal);
    signal.throwIfAborted();
    if (status.wechatLinked) return status;
    if (popup.closed) throw new Error('扫码窗口已关闭，尚未确认绑定成功，请重试');
    await pause(intervalMs, signal);
  }
  throw new Error('扫码等待已超时，请重新点击绑定微信');
}
