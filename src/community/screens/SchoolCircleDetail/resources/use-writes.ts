import { messageOf } from '#core/request/errors.ts';
import { useSaving } from '#core/request/use-saving.ts';
import { toastError, toastSuccess } from '#core/toasts.tsx';

interface Texts {
  done?: string;
  failed: string;
}

/** What the library changes: it says what came of it and reads everything again. */
export function useWrites(reload: () => Promise<void>) {
  const { isSaving, save } = useSaving({ say: toastError });

  /** Goes on beside others. */
  async function change(steps: () => Promise<unknown>, { done, failed }: Texts) {
    try {
      await steps();
      if (done) toastSuccess(done);
      void reload();
    } catch (error) {
      toastError(messageOf(error, failed));
    }
  }

  /** One at a time: what could get in its way is off meanwhile. */
  const work = (steps: () => Promise<unknown>, { done, failed }: Texts) =>
    save(async () => {
      await steps();
      if (done) toastSuccess(done);
    }, failed);

  return { isBusy: isSaving, change, work, reload };
}

export type Writes = ReturnType<typeof useWrites>;
