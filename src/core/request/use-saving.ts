import { useRef, useState } from 'react';
import { isVersionConflictError, messageOf, STALE } from './errors.ts';
import { onceSignedIn } from './once-signed-in.ts';

interface SavingOptions {
  /**
   * Called when somebody else was quicker: what that one has saved can be shown before the next press replaces it. False
   * when it could not be read.
   */
  readAgain?: () => unknown;
  /** The area's own way to say what went wrong. */
  wordsFor?: (error: unknown, fallbackMessage: string) => string;
  /** Says it, as `toastError` does, in place of `message` on the page. Most clients have said it in a toast already. */
  say?: (message: string) => void;
}

/**
 * For a dialog or card that saves something: whether it is at it, and what it has to say. `save` answers whether it
 * worked. A press while it is busy does nothing and answers false, so whatever comes before and after the saving belongs
 * into its steps. Without a fallback nobody is to read `message`: the failure has been told already.
 */
export function useSaving({ readAgain, wordsFor = messageOf, say }: SavingOptions = {}) {
  const isRunning = useRef(false); // two presses can come before the page is drawn again
  const [isSaving, setSaving] = useState(false);
  const [message, setMessage] = useState('');

  async function save(steps: () => Promise<unknown>, fallbackMessage = ''): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    setSaving(true);
    setMessage('');
    try {
      await steps();
      return true;
    } catch (error) {
      const isRead = readAgain && isVersionConflictError(error) && (await readAgain()) !== false;
      const said = isRead ? STALE : wordsFor(error, fallbackMessage);
      if (say) say(said);
      else setMessage(said);
      onceSignedIn(error, () => setMessage((shown) => (shown === said ? '' : shown)));
      return false;
    } finally {
      isRunning.current = false;
      setSaving(false);
    }
  }

  return { isSaving, message, setMessage, save };
}

export type Saving = ReturnType<typeof useSaving>;
