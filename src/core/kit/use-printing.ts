import { useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';

let isPrinting = false;

function subscribe(listener: () => void) {
  // The browser takes the page as it stands once its listeners are through.
  const start = () => {
    isPrinting = true;
    flushSync(listener);
  };
  const end = () => {
    isPrinting = false;
    listener();
  };
  window.addEventListener('beforeprint', start);
  window.addEventListener('afterprint', end);
  return () => {
    window.removeEventListener('beforeprint', start);
    window.removeEventListener('afterprint', end);
  };
}

/** For what shows only a part on the screen, as the rows in view, and everything on paper. */
export const usePrinting = (): boolean => useSyncExternalStore(subscribe, () => isPrinting);
