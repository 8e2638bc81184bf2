import { useState } from 'react';

/** Which dialog is open, with what it is about. Its number as `key` makes each opening begin afresh and yet close softly. */
export function useOpening<Content>() {
  const [opening, setOpening] = useState<{ content: Content; number: number; isOpen: boolean } | null>(null);
  return {
    opening,
    open: (content: Content) => setOpening((former) => ({ content, number: (former?.number ?? 0) + 1, isOpen: true })),
    close: () => setOpening((former) => former && { ...former, isOpen: false }),
  };
}
