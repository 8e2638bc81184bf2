import { useState } from 'react';
import { isVersionConflictError, messageOf, STALE } from './errors.ts';
import { onceSignedIn } from './once-signed-in.ts';

/**
 * For a dialog or card that saves something: whether it is at it, and what it has to say. `readAgain` is called when
 * somebody else was quicker: what that one has saved can be shown before the next press replaces it.
 */
export function useSaving(readAgain?: () => unknown) {
  const [isSaving, setSaving] = useState(false);
  const [message, setMessage] = useState('');

  async function save(steps: () => Promise<unknown>, fallbackMessage: string): Promise<void> {
    setSaving(true);
    setMessage('');
    try {
      await steps();
    } catch (error) {
      const isRead = readAgain && isVersionConflictError(error);
      if (isRead) await readAgain();
      const said = isRead ? STALE : messageOf(error, fallbackMessage);
      setMessage(said);
      onceSignedIn(error, () => setMessage((shown) => (shown === said ? '' : shown)));
    } finally {
      setSaving(false);
    }
  }

  return { isSaving, message, setMessage, save };
}
