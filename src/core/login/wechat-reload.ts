/**
 * A finished WeChat scan leaves the workbench inside the login dialog's frame; the whole page then reloads to find
 * the session. The mark stops a second reload when that page still finds none.
 */
const RELOADED_KEY = 'kelvo.wechat.autoReloaded';

export function reloadOnceAfterWechatLogin(): void {
  if (sessionStorage.getItem(RELOADED_KEY)) return;
  sessionStorage.setItem(RELOADED_KEY, '1');
  location.reload();
}

export function allowWechatReload(): void {
  try {
    sessionStorage.removeItem(RELOADED_KEY);
  } catch {
    // Without storage there was no mark either.
  }
}
