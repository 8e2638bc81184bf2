import { useCallback, useRef } from 'react';

/**
 * For questions that may be asked again before they are answered: call it with each, and what it returns when the answer
 * comes. False means that a newer one has been answered already.
 */
export function useNewestAnswer(): () => () => boolean {
  const count = useRef({ asked: 0, answered: 0 });
  return useCallback(() => {
    count.current.asked += 1;
    const { asked } = count.current;
    return () => {
      if (asked < count.current.answered) return false;
      count.current.answered = asked;
      return true;
    };
  }, []);
}
