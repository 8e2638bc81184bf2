import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { getSeatingPlan, readCachedSeatingPlan } from '#roster/client/seating-plan.ts';
import { buildSeatGrid } from '../model/seated-room.ts';

/** The saved room of a class: at once as this browser knows it, then as the service does. Its grid is null without a plan. */
export function useSeatGrid(classId: string) {
  const copy = useMemo(() => readCachedSeatingPlan(classId), [classId]);
  const load = useQuery({
    queryKey: ['seating', 'saved-plan', classId],
    queryFn: ({ signal }) => getSeatingPlan(classId, signal),
    enabled: classId !== '',
  });
  const record = load.data ?? copy;
  const grid = useMemo(() => record && buildSeatGrid(record), [record]);
  return { grid, load, isKnown: record !== null };
}
