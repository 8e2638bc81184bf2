import { useLoad } from '#core/request/load.tsx';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { useToday } from '#core/time/use-today.ts';
import { type AssignmentPreferences, formatAssignmentTitlePrefix } from '#shell/preferences/model/assignments.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
import { getSchoolCalendarConfig } from '#timetable/client/school-calendar.ts';
import { personalTermStart, termWeekNumber } from '#timetable/model/weeks.ts';

/** How the title begins, in the form that the teacher has chosen. Without a teaching week the day stands in its place. */
export function useTitlePrefix(
  { enabled, template }: AssignmentPreferences['titlePrefix'],
  classId: string | undefined,
): string {
  const today = useToday();
  const { session } = useSession();
  const { value: weekStart } = usePreference(session && sessionOwnerId(session), 'personal.weekStartDay');
  const asksForWeek = enabled && template === 'WEEK';
  const { data: term } = useLoad(
    ['school-calendar', 'config', classId],
    (signal) => getSchoolCalendarConfig(signal, classId),
    asksForWeek,
  );
  if (!enabled) return '';
  // The week that her timetable and settings name, too.
  const week = termWeekNumber(today, term && personalTermStart(term.semesterStartsOn, weekStart), weekStart);
  const isInTerm = week > 0 && today <= (term?.semesterEndsOn ?? today);
  return formatAssignmentTitlePrefix(asksForWeek && !isInTerm ? 'WEEK_DATE' : template, new Date(), week);
}
