/*
 * Settles the winner first, then lets a chain of timeouts show random names from the pool, each
 * standing longer, until the winner stays. The winner joins `drawnIds` only at the end, so the
 * count doesn't give the draw away.
 */
import { useEffect, useRef, useState } from 'react';
import { toastInfo } from '#core/toasts.tsx';
import { drawStudent, oneOf, pauseAfter } from '../../model/random-draw.ts';

/** Names roll by and one stays. Whoever was drawn has to wait for the others, unless `isRepeating`. */
export function useDraw<Student extends { id: string }>(students: readonly Student[], isRepeating: boolean) {
  const [shown, setShown] = useState<Student | null>(null);
  const [isRolling, setRolling] = useState(false);
  const [drawnIds, setDrawnIds] = useState<readonly string[]>([]);
  const timer = useRef(0);
  useEffect(() => () => clearTimeout(timer.current), []);

  function draw() {
    // With repeats allowed nobody counts as drawn, so the pool is the whole class and no new round
    // is announced.
    const drawn = isRolling ? null : drawStudent(students, isRepeating ? [] : drawnIds);
    if (!drawn) return;
    const { pool, winner, names, isNewRound } = drawn;
    if (isNewRound) {
      setDrawnIds([]);
      toastInfo('全班都已点过一轮，点名池已自动重置');
    }
    setRolling(true);
    const showNext = (count: number) => {
      if (count < names) {
        setShown(oneOf(pool));
        timer.current = window.setTimeout(showNext, pauseAfter(count, names), count + 1);
        return;
      }
      setShown(winner);
      setRolling(false);
      // The record may have been cleared during the roll, so the ids are read afresh here. A
      // repeated winner is kept once.
      setDrawnIds((ids) => (ids.includes(winner.id) ? ids : [...ids, winner.id]));
    };
    showNext(1);
  }

  return { shown, isRolling, drawnCount: drawnIds.length, draw, forget: () => setDrawnIds([]) };
}
