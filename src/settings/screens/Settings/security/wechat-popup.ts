import { loadAuthConfig } from '#core/login/login-requests.ts';
import { wechatOriginOf } from '#core/login/wechat-origin.ts';
import { parseUrl } from '#core/parse-url.ts';

/**
 * A blank window for WeChat's page. It has to be opened in the press itself, before anything is awaited: later the
 * browser blocks it.
 */
export const openWechatWindow = (name: string): Window | null => window.open('', name, 'popup,width=460,height=720');

export const BLOCKED = '扫码窗口被浏览器拦截，请允许弹出窗口后重试';

/** The address of a page that lies where WeChat has its own. */
export function wechatAddress(address: unknown, wechatOrigin: string): string {
  const url = typeof address === 'string' ? parseUrl(address) : null;
  if (url?.origin !== wechatOrigin) throw new Error('微信扫码地址无效，请稍后重试');
  return url.href;
}

/** Leads the window to WeChat's page, without leaving its blank one in its history. */
export async function showWechat(popup: Window, address: unknown, signal: AbortSignal): Promise<void> {
  const wechatOrigin = wechatOriginOf(await loadAuthConfig(signal));
  signal.throwIfAborted();
  if (popup.closed) throw new Error('扫码窗口已关闭，请重试');
  popup.location.replace(wechatAddress(address, wechatOrigin));
}

/** Ends at once, and with its reason, when the signal does. */
export function pause(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      reject(signal.reason);
    };
    const timer = setTimeout(() => {
      signal.removeEventListener('abort', stop);
      resolve();
    }, ms);
    if (signal.aborted) stop();
    else signal.addEventListener('abort', stop, { once: true });
  });
}
