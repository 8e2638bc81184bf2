const settings = import.meta.env ?? {};

/** Where the WeChat scan page lives: set at build time; without a setting the service shows its own. */
export const WECHAT_ORIGIN: string = settings.VITE_WECHAT_ORIGIN || globalThis.location?.origin || '';

/** Those who may reach into the local network from the scan frame, as the WeChat desktop program's quick login does. */
export const SCAN_FRAME_ORIGINS = [globalThis.location?.origin, settings.VITE_SECOND_WEB_ORIGIN, WECHAT_ORIGIN].filter(
  (origin, index, all): origin is string => Boolean(origin) && all.indexOf(origin) === index,
);
