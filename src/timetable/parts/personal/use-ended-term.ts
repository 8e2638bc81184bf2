import { useQuery } from '@tanstack/react-query';
import { useToday } from '#core/time/use-today.ts';
import { schoolOf } from '../../model/course-schools.ts';
import { normalizePersonalTimetableEntries } from '../../model/personal-entry.ts';
import { ownTimetable } from './save-courses.ts';

/** The last day of a term that is over while weekly courses wait for the next one, which nobody has entered; else null. */
export function useEndedTerm(): string | null {
  const { data } = useQuery(ownTimetable);
  const today = useToday();
  const ends = normalizePersonalTimetableEntries(data?.entries ?? []).flatMap((course) => {
    const last = schoolOf(course, data?.schools ?? []).term?.semesterEndsOn;
    const isWaiting = course.kind === 'WEEKLY' && last && last < today && (course.effectiveFrom ?? '') <= last;
    return isWaiting ? [last] : [];
  });
  return ends[0] ?? null;
}
