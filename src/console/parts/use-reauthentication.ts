/*
 * Takes an operator from choosing a method to a proof token for one action. On mounting it reads
 * which methods are bound. The first `submit` then fetches a challenge; the next checks the SMS
 * code or asks whether the scan is done, and `confirm` trades the verified challenge for a token
 * bound to `action` and `target`, which goes to `onVerified`. All steps run inside `save`, so what
 * they throw ends up as `error`.
 */
import { useEffect, useRef, useState } from 'react';
import { type AccountSecurityStatus, getAccountSecurity } from '#core/account/account-security.ts';
import {
  getReauthStatus,
  type ReauthChallenge,
  startPlatformSmsReauth,
  startWechatReauth,
  verifyPlatformSmsReauth,
} from '#core/account/reauthentication.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { bindActionProof } from '../client/console-management.ts';
import type { PlatformActionId } from '../contract/access.ts';

export type ReauthMethod = 'wechat' | 'sms';
type Methods = Pick<AccountSecurityStatus, 'wechatLinked' | 'phoneBound'>;

export interface ConfirmedAction {
  action: PlatformActionId;
  /** What the action is done to. */
  target: string;
  /** Does what was confirmed. When it rejects, the reason is shown and a new verification asked for. */
  onVerified: (proofToken: string) => unknown;
}

/** The steps by which an operator proves that she herself confirms one action. Each press takes one. */
export function useReauthentication({ action, target, onVerified }: ConfirmedAction) {
  const [methods, setMethods] = useState<Methods | null>(null);
  const [unreadable, setUnreadable] = useState('');
  const [method, setMethod] = useState<ReauthMethod>('sms');
  const [challenge, setChallenge] = useState<ReauthChallenge | null>(null);
  const [code, setCode] = useState('');
  const { isSaving: isBusy, message: error, setMessage: setError, save } = useSaving();
  // A ref, since `confirm` must see the present value after its await, not that of its render. The
  // effect sets it to true again because Strict Mode runs cleanup and effect once more.
  const isOpen = useRef(false);

  useEffect(() => {
    isOpen.current = true;
    const run = new AbortController();
    // WeChat comes first when linked. With neither bound the method stays 'sms', and `isAvailable`
    // is false.
    const keep = (known: Methods) => {
      setMethods(known);
      setMethod(known.wechatLinked ? 'wechat' : 'sms');
    };
    getAccountSecurity(run.signal).then(keep, (failure) => {
      if (!isAbortError(failure)) setUnreadable(messageOf(failure, '无法读取验证方式'));
    });
    return () => {
      isOpen.current = false;
      run.abort();
    };
  }, []);

  // Undefined until the methods are read, so `submit` does nothing before that.
  const isAvailable = method === 'wechat' ? methods?.wechatLinked : methods?.phoneBound;

  // A challenge belongs to one method, so it goes with the code and the old error when another is
  // chosen.
  function startAnew(next = method) {
    setMethod(next);
    setChallenge(null);
    setCode('');
    setError('');
  }

  async function confirm({ challengeId, verificationToken }: ReauthChallenge) {
    setCode('');
    try {
      const proofToken = await bindActionProof({ challengeId, verificationToken, action, target });
      // If the dialog was closed while the token was fetched, the action isn't done.
      if (isOpen.current) await onVerified(proofToken);
    } catch (failure) {
      setChallenge(null); // it has been used up
      throw failure;
    }
  }

  async function takeStep() {
    if (method === 'sms') {
      if (!challenge) return setChallenge(await startPlatformSmsReauth());
      // An empty or refused code throws before `confirm`, so the challenge stays and the code can
      // be corrected.
      if (!code.trim()) throw new Error('请输入短信验证码');
      return confirm(await verifyPlatformSmsReauth(challenge, code));
    }
    if (!challenge) {
      const started = await startWechatReauth();
      if (!started.authorizeUrl) throw new Error('微信验证地址不可用');
      return setChallenge(started);
    }
    // The scan isn't polled: its status is asked once for each press.
    if (!(await getReauthStatus(challenge))) throw new Error('尚未完成微信验证，请扫码后再确认');
    return confirm(challenge);
  }

  const submit = () => isAvailable && save(takeStep, '验证失败，请重试');

  return { methods, unreadable, method, isAvailable, challenge, code, setCode, isBusy, error, startAnew, submit };
}
