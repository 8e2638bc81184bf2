import { useState } from 'react';
import { messageOf } from './errors.ts';

/** For a dialog or card that saves something: whether it is at it, and what it has to say. */
export function useSaving() {
  const [isSaving, setSaving] = useState(false);
  const [message, setMessage] = useState('');

  async function save(steps: () => Promise<unknown>, fallbackMessage: string): Promise<void> {
    setSaving(true);
    setMessage('');
    try {
      await steps();
    } catch (error) {
      setMessage(messageOf(error, fallbackMessage));
    } finally {
      setSaving(false);
    }
  }

  return { isSaving, message, setMessage, save };
}
