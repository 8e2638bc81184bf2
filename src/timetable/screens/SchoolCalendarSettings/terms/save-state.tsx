import { useState } from 'react';
import { useSaving } from '#core/request/use-saving.ts';

/** Saving a section that stays open: it says, too, that it is at it, and that it worked. */
export function useSaveState() {
  const { isSaving, message, setMessage, save } = useSaving();
  const [isSaved, setSaved] = useState(false);
  function refuse(reason: string) {
    setMessage(reason);
    setSaved(false);
  }
  return {
    isSaving,
    badge: (
      <span role="status" className={message ? 'text-bad text-small' : 'text-ink-3 text-note'}>
        {message || (isSaving ? '保存中…' : isSaved && '已保存')}
      </span>
    ),
    forget: () => refuse(''),
    refuse,
    save: (steps: () => Promise<void>, fallback: string) =>
      save(async () => {
        setSaved(false);
        await steps();
        setSaved(true);
      }, fallback),
  };
}
