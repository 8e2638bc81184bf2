import { useEffect, useRef } from 'react';

/**
 * For a part that shows what was chosen in a list: it comes into view, however far down one chose. `seenId` is what it
 * begins with, unless that was chosen just now.
 */
export function useChosenInView<Part extends HTMLElement>(chosenId: string, seenId = '') {
  const part = useRef<Part>(null);
  const seen = useRef(seenId);
  useEffect(() => {
    if (chosenId === seen.current) return;
    seen.current = chosenId;
    const { top = 0 } = part.current?.getBoundingClientRect() ?? {};
    if (top < 0 || top > window.innerHeight / 2) part.current?.scrollIntoView({ block: 'start' });
  }, [chosenId]);
  return part;
}
