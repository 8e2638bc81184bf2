import { useLoad } from '#core/request/load.tsx';
import { useToday } from '#core/time/use-today.ts';
import { type AssignmentPreferences, formatAssignmentTitlePrefix } from '#shell/preferences/model/assignments.ts';
import { getSchoolCalendarConfig } from '#timetable/client/school-calendar.ts';
import { termWeekNumber } from '#timetable/model/weeks.ts';

/** How the title begins, in the form that the teacher has chosen. Without a teaching week the day stands in its place. */
export function useTitlePrefix(
  { enabled, template }: AssignmentPreferences['titlePrefix'],
  classId: string | undefined,
): string {
  const today = useToday();
  const asksForWeek = enabled && template === 'WEEK';
  const { data: term } = useLoad(
    ['school-calendar', 'config', classId],
    (signal) => getSchoolCalendarConfig(signal, classId),
    asksForWeek,
  );
  if (!enabled) return '';
  const week = termWeekNumber(today, term?.semesterStartsOn);
  const isInTerm = week > 0 && today <= (term?.semesterEndsOn ?? today);
  return formatAssignmentTitlePrefix(asksForWeek && !isInTerm ? 'WEEK_DATE' : template, new Date(), week);
}
