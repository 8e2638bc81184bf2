import { useState } from 'react';
import { messageOf } from '#core/request/errors.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';

interface Texts {
  done?: string;
  failed: string;
}

/** What the library changes: it says what came of it and reads everything again. */
export function useWrites(reload: () => Promise<void>) {
  const [isBusy, setBusy] = useState(false);

  async function attempt(steps: () => Promise<unknown>, { done, failed }: Texts): Promise<boolean> {
    try {
      await steps();
    } catch (error) {
      toastError(messageOf(error, failed));
      return false;
    }
    if (done) toastSuccess(done);
    return true;
  }

  /** Goes on beside others. */
  async function change(steps: () => Promise<unknown>, texts: Texts) {
    if (await attempt(steps, texts)) void reload();
  }

  /** One at a time: what could get in its way is off meanwhile. */
  async function work(steps: () => Promise<unknown>, texts: Texts): Promise<boolean> {
    setBusy(true);
    const isDone = await attempt(steps, texts);
    setBusy(false);
    return isDone;
  }

  return { isBusy, change, work, reload };
}

export type Writes = ReturnType<typeof useWrites>;
