import { WECHAT_ORIGIN } from '#core/login/wechat-origin.ts';
import { parseUrl } from '#core/parse-url.ts';

/**
 * A blank window for WeChat's page. It has to be opened in the press itself, before anything is awaited: later the
 * browser blocks it.
 */
export const openWechatWindow = (name: string): Window | null => window.open('', name, 'popup,width=460,height=720');

export const BLOCKED = '扫码窗口被浏览器拦截，请允许弹出窗口后重试';

/** The address as WeChat's own page has it: on its host, over https unless it is this very site. */
export function wechatAddress(address: unknown, wechatOrigin = WECHAT_ORIGIN, ownOrigin = location.origin): string {
  const url = typeof address === 'string' ? parseUrl(address) : null;
  if (!url || url.origin !== wechatOrigin || (url.protocol !== 'https:' && url.origin !== ownOrigin)) {
    throw new Error('微信扫码地址无效，请稍后重试');
  }
  return url.href;
}

/** Leads the window on without leaving its blank page in its history. */
export const showInWindow = (popup: Window, address: string) => popup.location.replace(address);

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
