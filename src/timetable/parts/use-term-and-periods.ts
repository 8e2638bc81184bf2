import { useEffect } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { getSchoolCalendarConfig, listSchoolPeriods, onSchoolCalendarChanged } from '../client/school-calendar.ts';
import type { PeriodDefinition } from '../contract.ts';
import { defaultPeriods } from '../model/periods.ts';

async function readTermAndPeriods(signal: AbortSignal) {
  const [config, periods] = await Promise.all([getSchoolCalendarConfig(signal), listSchoolPeriods(signal)]);
  return { termStart: config?.semesterStartsOn ?? null, periods };
}

/** What a teacher's own timetable needs of the school. It does without when that can't be read. */
export function useTermAndPeriods() {
  const { data, isFetched, refetch } = useLoad(['timetable', 'term-and-periods'], readTermAndPeriods);
  useEffect(() => onSchoolCalendarChanged(() => void refetch()), [refetch]);
  const periods: readonly PeriodDefinition[] = data?.periods.length ? data.periods : defaultPeriods;
  return { isRead: isFetched, termStart: data?.termStart ?? null, periods };
}
