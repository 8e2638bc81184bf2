import { useLayoutEffect } from 'react';
import { useLocation, useNavigationType } from 'react-router';

/** How far the pages of this tab's history were scrolled when they were left, by the keys of their entries. */
export const places = new Map<string, number>();
export let shown = { key: '', place: 0 };
export const currentKey = (): string => window.history.state?.key ?? 'default';

// Noted here and not asked for amid a change of pages: the browser would lay out the new one an extra time.
let scrolledBy = 0;
const noteScroll = () => {
  scrolledBy = window.scrollY;
  // Between two pages the browser scrolls by itself.
  if (currentKey() === shown.key) shown.place = scrolledBy;
};
window.addEventListener('scroll', noteScroll, { passive: true });

/** A new page begins at its top; going back, it stands where it was left. */
export function usePlaceOnPage(): void {
  const { pathname, key } = useLocation();
  const isReturn = useNavigationType() === 'POP';

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another page moves the view
  useLayoutEffect(() => {
    const left = shown;
    places.set(left.key, left.place);
    shown = { key, place: 0 };
    const place = isReturn && places.get(key);
    if (place) return scrollWhenLongEnough(document.documentElement, document.body, place);
    if (!isReturn && scrolledBy > 0) window.scrollTo(0, 0);
  }, [pathname]);

  // Filters and the like change the address of the same page.
  useLayoutEffect(() => {
    shown.key = key;
  }, [key]);
}

/** It grows as its content comes. Whoever moves it meanwhile is left alone. */
export function scrollWhenLongEnough(box: Element, content: Element, place: number): () => void {
  const growth = new ResizeObserver(() => {
    box.scrollTop = place;
    if (box.scrollTop >= place - 1) stop();
  });
  const listening = new AbortController();
  const stop = () => {
    growth.disconnect();
    listening.abort();
  };
  for (const touch of ['wheel', 'pointerdown', 'keydown']) {
    window.addEventListener(touch, stop, { signal: listening.signal, passive: true });
  }
  growth.observe(content);
  return stop;
}
