import type { AuthConfig } from './login-requests.ts';

/** Where the page lies that people scan: WeChat's own, or one of the service. */
export const wechatOriginOf = ({ wechatOrigin }: AuthConfig): string =>
  typeof wechatOrigin === 'string' ? wechatOrigin : location.origin;

/** Those who may reach into the local network from the scan frame, as the WeChat desktop program's quick login does. */
export function scanFrameOrigins(wechatOrigin: string): string[] {
  const second = import.meta.env?.VITE_SECOND_WEB_ORIGIN;
  return [...new Set([location.origin, second, wechatOrigin])].filter(Boolean);
}
