import { useCallback, useState } from 'react';

/**
 * Which of a page's dialogs is open. Each opening of one has a number: as its `key` it makes the dialog begin
 * afresh and yet close softly, and without one the dialog was never needed.
 */
export function useDialogs<Name extends string>() {
  const [open, setOpen] = useState<Name | null>(null);
  const [openings, setOpenings] = useState<Partial<Record<Name, number>>>({});
  const show = useCallback((name: Name) => {
    setOpen(name);
    setOpenings((former) => ({ ...former, [name]: (former[name] ?? 0) + 1 }));
  }, []);
  const close = useCallback(() => setOpen(null), []);
  return { open, openings, show, close };
}
