/**
 * A visitor without a session sees the workbench around one demo class: reads are answered locally,
 * a write asks for the login dialog instead.
 */
type GuestAnswerer = (path: string) => Response | null | undefined;

const guestGlobal = globalThis as typeof globalThis & {
  __KELVO_GUEST_PREVIEW__?: unknown;
  /** A page that hosts the workbench may install its own login prompt here. */
  __KELVO_OPEN_GUEST_LOGIN__?: unknown;
};

const LOGIN_REQUIRED_EVENT = 'kelvo:guest-login-required';

let guestAnswerer: GuestAnswerer | null = null;

export const DEMO_READ_ONLY_MESSAGE = '本地演示数据为只读，未提交任何服务端变更。';

export function isGuestPreview(): boolean {
  return guestGlobal.__KELVO_GUEST_PREVIEW__ === true;
}

/** The same, by the name under which hosts of the workbench know it. */
export const isDemoData = isGuestPreview;

export function demoQuerySuffix(prefix = '?'): string {
  return isGuestPreview() ? `${prefix}demo=1` : '';
}

/** Only the session gate decides this. */
export function setGuestPreview(on: boolean): void {
  guestGlobal.__KELVO_GUEST_PREVIEW__ = on;
}

export function registerGuestAnswerer(answerer: GuestAnswerer): void {
  guestAnswerer = answerer;
}

export function answerGuestRead(path: string): Response {
  return guestAnswerer?.(path) ?? guestRefusal();
}

export function guestRefusal(): Response {
  const error = { code: 'GUEST_READ_UNAVAILABLE', message: '此内容登录后可查看' };
  return new Response(JSON.stringify({ ok: false, error }), { status: 403 });
}

/** Asks whoever shows the login dialog to show it. */
export function requestGuestLogin(): void {
  const openLogin = guestGlobal.__KELVO_OPEN_GUEST_LOGIN__;
  if (typeof openLogin === 'function') openLogin();
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(LOGIN_REQUIRED_EVENT));
}

export function onGuestLoginRequired(handler: () => void): () => void {
  if (typeof window === 'undefined') return () => {};
  const listener = () => handler();
  window.addEventListener(LOGIN_REQUIRED_EVENT, listener);
  return () => window.removeEventListener(LOGIN_REQUIRED_EVENT, listener);
}
