import { useLoad } from '#core/request/load.tsx';
import { getSchoolCalendarConfig, listSchoolPeriods } from '../client/school-calendar.ts';
import type { PeriodDefinition } from '../contract.ts';
import { defaultPeriods } from '../model/periods.ts';

async function readTermAndPeriods(signal: AbortSignal) {
  const [config, periods] = await Promise.all([getSchoolCalendarConfig(signal), listSchoolPeriods(signal)]);
  return { termStart: config?.semesterStartsOn ?? null, periods };
}

/**
 * What a teacher's own timetable needs of the school. It does without when that can't be read. By its key it is read again
 * along with the courses.
 */
export function useTermAndPeriods() {
  const { data, isFetched } = useLoad(['timetable', 'personal', 'term-and-periods'], readTermAndPeriods);
  const periods: readonly PeriodDefinition[] = data?.periods.length ? data.periods : defaultPeriods;
  return { isRead: isFetched, termStart: data?.termStart ?? null, periods };
}
