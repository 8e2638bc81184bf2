/*
 * Turns `studentId` in the address into one opened evaluation, or a toast when the class has no
 * such student.
 */
import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import { toastError } from '#core/toasts.tsx';
import { useLatest } from '#core/use-latest.ts';
import type { Evaluation } from './use-evaluation.ts';
import type { GrowthPage } from './use-growth-page.ts';

/** A link from a student's file names whom to evaluate: it does so once. */
export function useAskedStudent({ balances, canWrite }: GrowthPage, { evaluateOne }: Evaluation) {
  const [query, setQuery] = useSearchParams();
  const studentId = query.get('studentId');
  // An empty `balances` may mean that the class is not read yet; going on then would report a
  // student as missing.
  const isReady = studentId !== null && canWrite && balances.length > 0;
  const begin = useLatest(() => {
    const rest = new URLSearchParams(query);
    rest.delete('studentId');
    setQuery(rest, { replace: true });
    // `?studentId=` counts as ready, but is only removed.
    if (!studentId) return;
    if (balances.some((balance) => balance.studentId === studentId)) evaluateOne(studentId);
    else toastError('这名学生不在本班在读名册');
  });
  useEffect(() => {
    if (isReady) begin();
  }, [isReady, begin]);
}
