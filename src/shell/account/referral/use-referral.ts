/*
 * Loads the user's invitation profile and lets her enter a friend's code or claim rewards. Each
 * action passes through one runner, which sets the busy state and turns a failure into the error
 * text; after success the profile is read again.
 */
import { useEffect, useRef, useState } from 'react';
import {
  claimInviteCode,
  claimInviteRewards,
  getInviteProfile,
  type InviteProfile,
  markInviteBound,
} from '#core/referral/referrals.ts';
import { messageOf } from '#core/request/errors.ts';
import { useSession } from '#core/session/session.ts';
import { isInviteCode, refusalText } from './referral-texts.ts';

type Running = 'loading' | 'binding' | 'claiming';

/** The user's invitations and what she can do about them. Read anew at each opening. */
export function useReferral() {
  const { refreshSession } = useSession();
  const [profile, setProfile] = useState<InviteProfile>();
  // Busy from the first render, which also holds back `bind` and `claim` until the first read has
  // ended.
  const [running, setRunning] = useState<Running | undefined>('loading');
  const [error, setError] = useState('');
  const [bindResult, setBindResult] = useState('');
  const [claimResult, setClaimResult] = useState('');

  // Does not reject. Callers must check `running` first, as nothing here stops two from
  // overlapping.
  async function run(kind: Running, work: () => Promise<void>, failed: string): Promise<void> {
    setRunning(kind);
    setError('');
    try {
      await work();
    } catch (cause) {
      setError(messageOf(cause, failed));
    }
    setRunning(undefined);
  }

  async function readProfile(): Promise<void> {
    setProfile(await getInviteProfile());
    // Not awaited, so the profile shows without waiting for a binding left over from earlier.
    void settleBinding(refreshSession);
  }

  // The ref keeps the first render's function, so the effect runs without dependencies.
  const load = useRef(() => run('loading', readProfile, '邀请信息暂时无法加载'));
  useEffect(() => void load.current(), []);

  /** Returns whether the code was taken. */
  async function bind(code: string): Promise<boolean> {
    if (running || !profile?.claim?.eligible || !isInviteCode(code)) return false;
    let isBound = false;
    setBindResult('');
    await run(
      'binding',
      async () => {
        const answer = await claimInviteCode(code);
        if (!answer.claimed) throw new Error(refusalText(answer.status));
        // Set before the steps that can still fail: if reading the profile throws, the error
        // shows, yet the code counts as taken.
        isBound = true;
        // Awaited here, so that the profile read below comes after the attempt to complete the
        // binding.
        await settleBinding(refreshSession);
        setBindResult('邀请码已绑定，奖励将在绑定完成后发放。');
        await readProfile();
      },
      '邀请码暂时无法提交',
    );
    return isBound;
  }

  async function claim(): Promise<void> {
    if (running || !profile?.referrals.total) return;
    setClaimResult('');
    await run(
      'claiming',
      async () => {
        const { claimed, days, referrals } = await claimInviteRewards();
        // The claim has already gone through; a failed refresh must not hide its result.
        await refreshSession().catch(() => undefined);
        setClaimResult(
          claimed
            ? `已获得 ${days} 天奖励，来自 ${referrals} 位好友。`
            : '当前没有待获取的奖励，已发放奖励会自动到账。',
        );
        await readProfile();
      },
      '邀请奖励暂时无法获取',
    );
  }

  return { profile, running, error, bindResult, claimResult, bind, claim };
}

/** Completes what a bound code brings. Nobody waits for it, so nobody hears of its failure. */
async function settleBinding(refreshSession: () => Promise<void>): Promise<void> {
  try {
    await markInviteBound({ inBackground: true });
    await refreshSession();
  } catch {
    // The next opening tries again.
  }
}
