import { useState } from 'react';
import { useSaving } from '#core/request/use-saving.ts';
import type { OwnerId } from '#shell/preferences/browser-copies.ts';
import type { PreferenceKey, PreferenceValues } from '#shell/preferences/model/preference-keys.ts';
import { changePreference } from '#shell/preferences/store.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { usePassingText } from './use-passing-text.ts';

const SHOWN_MS = 2_000;

/** A preference that is saved with every change, one after the other, and what is said of the last one. */
export function useSavedChange<Key extends PreferenceKey>(
  ownerId: OwnerId,
  key: Key,
  texts: { saved: string; keptHere: string; failed: string },
) {
  type Value = PreferenceValues[Key];
  const { value, loading } = usePreference(ownerId, key);
  const [draft, setDraft] = useState<Value | null>(null);
  const [status, setStatus] = usePassingText(SHOWN_MS);
  const { isSaving, message: failure, save } = useSaving();
  const shown = draft ?? value;

  async function change(make: (stored: Value) => Value): Promise<void> {
    if (!ownerId) return;
    await save(async () => {
      setDraft(make(shown) as Value);
      setStatus('');
      try {
        const { source } = await changePreference(ownerId, key, make);
        setStatus(source === 'server' ? texts.saved : texts.keptHere);
      } finally {
        setDraft(null);
      }
    }, texts.failed);
  }

  return { value: shown, loading: Boolean(ownerId) && loading, isSaving, status, failure, change };
}
