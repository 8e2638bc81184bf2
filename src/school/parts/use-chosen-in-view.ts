import { useEffect, useRef } from 'react';

/** For a part that shows what was chosen in a list: it comes into view, however far down one chose. */
export function useChosenInView<Part extends HTMLElement>(chosenId: string) {
  const part = useRef<Part>(null);
  useEffect(() => {
    const { top = 0 } = part.current?.getBoundingClientRect() ?? {};
    const isOutOfSight = top < 0 || top > window.innerHeight / 2;
    if (chosenId && isOutOfSight) part.current?.scrollIntoView({ block: 'start' });
  }, [chosenId]);
  return part;
}
