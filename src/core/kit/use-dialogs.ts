import { useCallback, useState } from 'react';

/**
 * Which of a page's dialogs is open, and how often each was opened. With that number as its `key` a dialog starts
 * afresh each time and still fades out; one that was never opened needs not be rendered.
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
