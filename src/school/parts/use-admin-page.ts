import { useState } from 'react';
import { hasStatus, messageOf } from '#core/request/errors.ts';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';

/**
 * What a page of the school's console reads, and the writes it offers: one at a time, with one line for what came of it.
 * `busy` names the write that runs.
 */
export function useAdminPage<Data>(name: string, read: (signal: AbortSignal) => Promise<Data>, fallback: string) {
  const load = useLoad([name], read);
  const [running, setRunning] = useState('');
  const { isSaving, message, setMessage, save } = useSaving();

  /** `steps` resolve to what the page then says. */
  const write = (which: string, steps: () => Promise<string>, failed: string) =>
    save(async () => {
      setRunning(which);
      setMessage(await steps());
    }, failed);

  const isForbidden = hasStatus(load.error, 401, 403);
  return {
    data: load.data,
    isLoading: load.isFetching,
    failure: load.isError && !load.isFetching ? { isForbidden, text: messageOf(load.error, fallback) } : null,
    readAgain: load.refetch,
    busy: isSaving ? running : '',
    message,
    say: setMessage,
    write,
  };
}
