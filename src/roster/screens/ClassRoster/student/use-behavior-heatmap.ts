import { useQuery } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { calendarDaysUpTo, todayIsoDate } from '#core/time/school-dates.ts';
import { readLateMarks } from '#growth/client/late-marks.ts';
import { readStoredBehaviors } from '#growth/client/stored-behaviors.ts';
import { countBehavior, LATENESS } from '#growth/model/behavior-counts.ts';
import { heatmapBehaviorList } from '../../../model/behavior-heatmap.ts';

const HEATMAP_DAYS = 56;

/**
 * How often the students of a class did what, day by day. It lives with the roster and not with one student: the roll
 * calls are read once, for the first student looked at, and the behavior chosen stays for the next one.
 */
export function useBehaviorHeatmap(classId: string, { isShown, mayReadRollCalls }: Record<string, boolean>) {
  const { session } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const [days] = useState(() => calendarDaysUpTo(todayIsoDate(), HEATMAP_DAYS));
  const [chosenId, choose] = useState(LATENESS.id);
  const { counts, own } = useMemo(() => readStoredBehaviors(classId, ownerId), [classId, ownerId]);
  const behaviors = useMemo(() => heatmapBehaviorList(counts, own), [counts, own]);
  const chosen = behaviors.find(({ id }) => id === chosenId) ?? LATENESS;
  const lateMarks = useQuery({
    queryKey: ['late-marks', classId],
    queryFn: async ({ signal }) => {
      const { marks, failures } = await readLateMarks(classId, days, signal);
      if (failures.length === days.length) throw failures[0];
      return marks;
    },
    enabled: isShown && mayReadRollCalls,
    staleTime: Number.POSITIVE_INFINITY,
  });

  return {
    behaviors,
    chosen,
    choose,
    hasRecords: mayReadRollCalls || Object.keys(counts).length > 0,
    isIncomplete: chosen === LATENESS && lateMarks.isError,
    daysOf: (studentId: string) =>
      days.map((day) => {
        const countIn = (map: typeof counts) => countBehavior(map, [day], studentId, chosen);
        return { day, count: countIn(counts) + countIn(lateMarks.data ?? {}) };
      }),
  };
}

export type BehaviorHeatmap = ReturnType<typeof useBehaviorHeatmap>;
