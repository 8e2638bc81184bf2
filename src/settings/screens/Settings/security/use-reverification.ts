/*
 * Runs the steps of proving identity again and holds their progress for the form.
 * runReverificationStep looks at the chosen method and at whether a challenge exists: a password
 * is done in one step, SMS takes two, and WeChat opens a window and asks for the result until it
 * arrives. Once isVerified is set, challenge is what a caller can pass on as proof.
 */
import { useEffect, useRef, useState } from 'react';
import {
  getReauthStatus,
  type ReauthChallenge,
  reauthWithPassword,
  startSmsReauth,
  startWechatReauth,
  verifySmsReauth,
} from '#core/account/reauthentication.ts';
import { messageOf } from '#core/request/errors.ts';
import { isDemoBuild } from '#core/request/transport.ts';
import { BLOCKED, openWechatWindow, pause, showWechat } from './wechat-popup.ts';

/**
 * With a pause of 1.2 seconds between questions, five minutes allow at most 250 of them.
 */
const LONGEST_WAIT_MS = 300_000;
const INTERVAL_MS = 1_200;

export type ReverificationMethod = 'password' | 'wechat' | 'sms';

const fresh = { challenge: null as ReauthChallenge | null, isVerified: false, password: '', code: '', message: '' };
type Progress = typeof fresh;

/** The teacher proves once more who she is. An answer counts only for the method and the challenge of the moment. */
export function useReverification() {
  const [method, setMethod] = useState<ReverificationMethod>('password');
  const [progress, setProgress] = useState(fresh);
  const [isBusy, setBusy] = useState(false);
  // Raised by choose and reset. A step remembers the number it began with, and tell drops its
  // answer if the number has changed since.
  const attempt = useRef(0);
  const leaving = useRef(new AbortController());
  useEffect(() => {
    // An aborted controller can't be used again, so each run of the effect makes its own;
    // otherwise a second mount, as in React's strict mode, would start out aborted.
    leaving.current = new AbortController();
    return () => leaving.current.abort();
  }, []);

  const change = (part: Partial<Progress>) => setProgress((before) => ({ ...before, ...part }));

  /** Choosing a method begins anew, but what was typed as password stays. */
  function choose(next: ReverificationMethod) {
    // Makes answers still on their way stale. With SMS chosen while a password check runs, that
    // check's result no longer marks the new method as verified.
    attempt.current += 1;
    setMethod(next);
    change({ ...fresh, password: progress.password });
  }

  function reset() {
    attempt.current += 1;
    setProgress(fresh);
  }

  async function runReverificationStep() {
    if (isDemoBuild || isBusy) return;
    const mine = attempt.current;
    const tell = (part: Partial<Progress>) => mine === attempt.current && change(part);
    // Opened before the first await, while the browser still counts it as part of the press.
    const popup = method === 'wechat' ? openWechatWindow('kelvo-wechat-reauth') : null;
    if (method === 'wechat' && !popup) return change({ message: BLOCKED });
    setBusy(true);
    change({ message: '' });
    try {
      if (popup) await scan(popup, tell);
      else if (method === 'password') {
        const challenge = await reauthWithPassword(progress.password);
        tell({ challenge, isVerified: true, message: '密码验证通过' });
      } else if (progress.challenge) {
        // A challenge from the earlier SMS step means the code was sent, so this press confirms
        // it.
        await verifySmsReauth(progress.challenge, progress.code);
        tell({ isVerified: true, message: '短信验证通过' });
      } else {
        const challenge = await startSmsReauth();
        tell({ challenge, message: `验证码已发送至 ${challenge.phone ?? '绑定手机号'}` });
      }
    } catch (error) {
      // A scan that has ended can only begin anew.
      tell({ message: messageOf(error, '验证失败，请重试'), ...(popup && { challenge: null }) });
    } finally {
      // Runs on success, failure and timeout alike, and also for a stale attempt, so no window
      // stays open and the form can be sent again.
      popup?.close();
      setBusy(false);
    }
  }

  async function scan(popup: Window, tell: (part: Partial<Progress>) => void) {
    const { signal } = leaving.current;
    const challenge = await startWechatReauth();
    tell({ challenge });
    if (!challenge.authorizeUrl) return;
    await showWechat(popup, challenge.authorizeUrl, signal);
    tell({ message: '请在新窗口完成微信扫码，完成后返回此卡片' });
    const endsAt = Date.now() + LONGEST_WAIT_MS;
    while (Date.now() < endsAt) {
      await pause(INTERVAL_MS, signal);
      // The status is asked before the window is looked at, so a scan confirmed just before the
      // window was closed still counts.
      if (!(await getReauthStatus(challenge, signal))) {
        if (popup.closed) throw new Error('扫码窗口已关闭，请重试');
        continue;
      }
      tell({ isVerified: true, message: '微信扫码验证通过' });
      return;
    }
    tell({ challenge: null });
  }

  return { method, choose, ...progress, change, isBusy, reset, runReverificationStep };
}

export type Reverification = ReturnType<typeof useReverification>;
