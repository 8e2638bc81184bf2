import { useRef, useState } from 'react';
import { describeServiceError } from '#core/request/describe-service-error.ts';

export interface Notice {
  isError: boolean;
  text: string;
}

/** One write at a time; what came of the last one is said above the view, but not while the next one runs. */
export function useNoticedWrites(fallback: string, onConflict: () => void) {
  const isRunning = useRef(false);
  const [isBusy, setBusy] = useState(false);
  const [notice, setNotice] = useState<Notice>();

  /** Whether it has worked. A press during another write does nothing. */
  async function write(steps: () => Promise<unknown>, done: string): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    try {
      await steps();
      setNotice({ isError: false, text: done });
      return true;
    } catch (error) {
      const { tone, description } = describeServiceError(error, fallback);
      setNotice({ isError: true, text: description });
      if (tone === 'conflict') onConflict();
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }
  return {
    isBusy,
    notice,
    refuse: (text: string) => setNotice({ isError: true, text }),
    clearNotice: () => setNotice(undefined),
    write,
  };
}
