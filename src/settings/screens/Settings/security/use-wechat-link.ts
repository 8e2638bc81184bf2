/*
 * Runs the binding of a WeChat account from the press to the confirmed status. link opens the
 * window, leads it to the scan page and waits until the account reports the binding. The ref holds
 * the attempt under way, so that cancel and unmounting can abort its requests and close its
 * window.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { type AccountSecurityStatus, getAccountSecurity } from '#core/account/account-security.ts';
import { messageOf } from '#core/request/errors.ts';
import { startWechatLink, waitForWechatLink } from './wechat-link.ts';
import { BLOCKED, openWechatWindow, showWechat } from './wechat-popup.ts';

interface Attempt {
  popup: Window;
  handle: AbortController;
}

/** Binds a WeChat in a window of its own, one attempt at a time. */
export function useWechatLink(onLinked: (status: AccountSecurityStatus) => void) {
  const attempt = useRef<Attempt | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [message, setMessage] = useState('');

  // Emptying the ref also tells the attempt's own finally block that it is no longer the current
  // one.
  const stop = useCallback(() => {
    attempt.current?.handle.abort();
    attempt.current?.popup.close();
    attempt.current = null;
  }, []);
  useEffect(() => stop, [stop]);

  async function link() {
    // The ref changes at once, while isBusy waits for a render, so a quick second press is caught
    // here.
    if (attempt.current) return;
    const popup = openWechatWindow('kelvo-wechat-bind');
    if (!popup) return setMessage(BLOCKED);
    const mine = { popup, handle: new AbortController() };
    const { signal } = mine.handle;
    attempt.current = mine;
    setBusy(true);
    setMessage('正在打开微信扫码，请扫码并确认绑定当前账号');
    try {
      await showWechat(popup, await startWechatLink(signal), signal);
      const waiting = { popup, signal, workbenchOrigin: location.origin, loadStatus: getAccountSecurity };
      const status = await waitForWechatLink(waiting);
      // After a cancel or unmount a late success must not reach the parent or overwrite the
      // message.
      if (signal.aborted) return;
      onLinked(status);
      setMessage('微信绑定成功');
    } catch (error) {
      if (!signal.aborted) setMessage(messageOf(error, '绑定状态暂时无法确认，请重试'));
    } finally {
      popup.close();
      // After a cancel a new attempt may already be running; the old one must not clear its ref or
      // its busy state.
      if (attempt.current === mine) {
        attempt.current = null;
        setBusy(false);
      }
    }
  }

  function cancel() {
    stop();
    setBusy(false);
    setMessage('已停止等待；若已在微信确认，可刷新页面查看绑定状态');
  }

  return { isBusy, message, link, cancel };
}
