import { useRef, useState } from 'react';
import { TableRefusal } from '../../model/import/tabular-sheet.ts';

const OF_SERVICE = ['StudentImportRequestError', 'RosterRequestError'];

/** Messages of programs are no use to a teacher. */
function textOf(error: unknown, fallback: string): string {
  const isForPeople = error instanceof TableRefusal || (error instanceof Error && OF_SERVICE.includes(error.name));
  return (isForPeople && (error as Error).message) || fallback;
}

/** One thing at a time: `work` does nothing while something else runs, and keeps the message of a failure. */
export function useWork() {
  const [isBusy, setBusy] = useState(false);
  const [errorText, setErrorText] = useState('');
  const isWorking = useRef(false);

  async function work(
    steps: () => Promise<unknown>,
    { fallback, onFailure }: { fallback: string; onFailure?: () => void },
  ): Promise<void> {
    if (isWorking.current) return;
    isWorking.current = true;
    setBusy(true);
    setErrorText('');
    try {
      await steps();
    } catch (error) {
      setErrorText(textOf(error, fallback));
      onFailure?.();
    } finally {
      isWorking.current = false;
      setBusy(false);
    }
  }

  return { isBusy, errorText, setErrorText, work };
}
