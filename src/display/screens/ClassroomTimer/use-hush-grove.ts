/*
 * Starts and completes one class's session on the server and keeps the last session it answered
 * with, from which `isRunning` is read. Both actions pass through `ask`, which sends a guest to
 * the login and otherwise hands the work and its failure text to `useSaving`.
 */
import { useState } from 'react';
import { isGuestPreview, requestGuestLogin } from '#core/guest/guest-preview.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';
import { completeHushGroveSession, startHushGroveSession } from '#growth/client/hush-grove-sessions.ts';
import type { HushGroveSession } from '#growth/contract/class-pets.ts';

/** A countdown that pays wood to the class. `onStart` hears for how many minutes it was asked. */
export function useHushGrove(classId: string, onStart: (minutes: number) => void) {
  const [session, setSession] = useState<HushGroveSession | null>(null);
  const { isSaving: isBusy, save } = useSaving({ say: toastError });

  const ask = (failure: string, work: () => Promise<void>) =>
    isGuestPreview() ? requestGuestLogin() : save(work, failure);

  return {
    isRunning: session?.status === 'RUNNING',
    isBusy,
    start: (minutes: number) =>
      ask('无声树海启动失败，请稍后重试', async () => {
        const started = await startHushGroveSession(classId, minutes);
        setSession(started);
        // Comes after the awaited answer, so a start that fails never sets off the countdown.
        onStart(minutes);
        toastSuccess(`无声树海开始生长，完成后获得 ${started.woodReward} 份共享木材`);
      }),
    complete: () =>
      ask('木材结算失败，请稍后重试', async () => {
        // Without a session from `start` there is no id to settle: no request goes out and no
        // toast appears.
        if (!session) return;
        const completed = await completeHushGroveSession(session.id);
        // Replaces the running session, so `isRunning` follows the status the server gave last.
        setSession(completed);
        toastSuccess(`无声树海已完成，${completed.woodReward} 份木材已进入班级公共仓库`);
      }),
  };
}
