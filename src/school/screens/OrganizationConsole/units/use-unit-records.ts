import { isAbortError, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import type { Console } from '../use-console.ts';

interface Write {
  /** Why nothing is sent, or false. */
  refusal: string | false;
  send: () => Promise<void>;
  done: string;
  failed: string;
}

/**
 * Grants or classes of one unit, which are there only while that unit is: what another unit's list holds never meets
 * this one's buttons. Writes come one at a time, and the list is read again after each.
 */
export function useUnitRecords<Row>(
  { say }: Pick<Console, 'say'>,
  key: [name: string, unitId: string],
  read: (unitId: string, signal: AbortSignal) => Promise<Row[]>,
  unreadable: string,
) {
  const load = useLoad(key, async (signal) => {
    try {
      return await read(key[1], signal);
    } catch (error) {
      // Said here, so that what was done before the list was read again is said after it.
      if (!isAbortError(error)) say(messageOf(error, unreadable));
      throw error;
    }
  });
  const { isSaving, save } = useSaving({ say });

  /** Whether it was done. */
  async function write({ refusal, send, done, failed }: Write): Promise<boolean> {
    if (refusal) {
      say(refusal);
      return false;
    }
    return save(async () => {
      await send();
      await load.refetch();
      say(done);
    }, failed);
  }

  return { rows: load.isError ? [] : (load.data ?? []), isLoading: load.isFetching, isSaving, write };
}
