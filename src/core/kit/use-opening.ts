import { useState } from 'react';

/**
 * What a dialog is about. It stays while the dialog closes softly. Each opening has a number: as its `key` it makes the
 * dialog begin afresh. For a page with several dialogs there is `useDialogs`.
 */
export function useOpening<Subject>() {
  const [opened, setOpened] = useState<{ subject: Subject; number: number; isOpen: boolean }>();
  return {
    subject: opened?.subject,
    number: opened?.number ?? 0,
    isOpen: opened?.isOpen ?? false,
    open: (subject: Subject) => setOpened((former) => ({ subject, number: (former?.number ?? 0) + 1, isOpen: true })),
    close: () => setOpened((former) => former && { ...former, isOpen: false }),
  };
}
