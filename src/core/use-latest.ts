import { useCallback, useLayoutEffect, useRef } from 'react';

/**
 * A function that stays the same at every render but does what the latest one does, so that memoised components needn't
 * be drawn again.
 */
export function useLatest<Args extends unknown[], Result>(does: (...args: Args) => Result): (...args: Args) => Result {
  const latest = useRef(does);
  useLayoutEffect(() => {
    latest.current = does;
  });
  return useCallback((...args: Args) => latest.current(...args), []);
}
