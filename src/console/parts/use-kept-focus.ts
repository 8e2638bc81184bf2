import { useCallback, useRef } from 'react';

const nameOf = (control: Element) => control.getAttribute('aria-label') ?? control.textContent;

/**
 * The ref of a part that goes while its next page is read: it comes back into view, and the focus to the control that had
 * it. Otherwise the keyboard would have to pass all that stands before it again.
 */
export function useKeptFocus() {
  const lost = useRef<string | null>(null);
  return useCallback((part: HTMLElement) => {
    const controls = [...part.querySelectorAll<HTMLElement>('button:enabled, select:enabled')];
    if (lost.current !== null && document.activeElement === document.body) {
      const control = controls.find((one) => nameOf(one) === lost.current) ?? controls.at(-1);
      control?.focus({ preventScroll: true });
      part.scrollIntoView({ block: 'nearest' });
    }
    return () => {
      const focused = document.activeElement?.closest('button, select'); // of a select that is open, it is an option
      lost.current = focused && part.contains(focused) ? nameOf(focused) : null;
    };
  }, []);
}
