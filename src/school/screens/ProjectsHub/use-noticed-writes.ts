import { useState } from 'react';
import { describeServiceError } from '#core/request/describe-service-error.ts';
import { hasStatus } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';

export interface Notice {
  isError: boolean;
  text: string;
}

/** One write at a time; what came of the last one is said above the view, but not while the next one runs. */
export function useNoticedWrites(fallback: string, onConflict: () => void) {
  const [notice, setNotice] = useState<Notice>();
  const refuse = (text: string) => setNotice({ isError: true, text });
  const { isSaving, save } = useSaving({
    wordsFor: (error) => describeServiceError(error, fallback).description,
    say: refuse,
  });

  /** Whether it has worked. A press during another write does nothing. */
  const write = (steps: () => Promise<unknown>, done: string) =>
    save(async () => {
      try {
        await steps();
      } catch (error) {
        if (hasStatus(error, 409)) onConflict();
        throw error;
      }
      setNotice({ isError: false, text: done });
    }, fallback);

  return { isBusy: isSaving, notice, refuse, clearNotice: () => setNotice(undefined), write };
}
