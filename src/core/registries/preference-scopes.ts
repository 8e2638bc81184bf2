/**
 * Where what a teacher has set holds. EVERYWHERE: how the workbench looks and counts, the same however she signs in.
 * BY_SCHOOL: what can name people or reach them; set in a session of a school's sign-on, it is kept apart for that school.
 */
const scopes = {
  'personal.appearance': 'EVERYWHERE',
  'personal.language': 'EVERYWHERE',
  'personal.notifications.webhook': 'BY_SCHOOL',
  'personal.notifications.teachingMemo': 'EVERYWHERE',
  'personal.dashboard.quickActions': 'EVERYWHERE',
  'personal.dashboard.calendarSources': 'EVERYWHERE',
  'personal.weekStartDay': 'EVERYWHERE',
  'personal.timetable.showWeekends': 'EVERYWHERE',
  'personal.timetable.showSaturday': 'EVERYWHERE',
  'personal.timetable.showSunday': 'EVERYWHERE',
  'personal.timetable.showNonCurrentWeek': 'EVERYWHERE',
  'personal.timetable.showDateInHeader': 'EVERYWHERE',
  'personal.timetable.showDayPartSeparators': 'EVERYWHERE',
  'personal.timetable.showTeacherNames': 'EVERYWHERE',
  'personal.subjectList': 'EVERYWHERE',
  'personal.orgManagedSettingsSubscriptions': 'EVERYWHERE',
  'personal.onboardingProfile': 'EVERYWHERE',
  'personal.assignments': 'EVERYWHERE',
  'personal.commonComments': 'BY_SCHOOL',
  'personal.teachingPreferences': 'EVERYWHERE',
  'personal.seatingRules': 'BY_SCHOOL',
  'personal.loginSecurity': 'BY_SCHOOL',
  'personal.followups.tags': 'BY_SCHOOL',
  'personal.classPositions': 'EVERYWHERE',
  'personal.evaluation.tags': 'EVERYWHERE',
  'personal.countdownEvents': 'BY_SCHOOL',
  'personal.countdownPresetDates': 'BY_SCHOOL',
  'personal.countdownCard': 'BY_SCHOOL',
  'personal.seatingSnapshots': 'BY_SCHOOL',
  'personal.coursewareFavorites': 'BY_SCHOOL',
} as const;

/** What names them elsewhere, as the values that each may have, is checked against this: a new one needs its scope. */
export type ScopedPreference = keyof typeof scopes;

export const holdsEverywhere = (key: string): boolean => scopes[key as ScopedPreference] === 'EVERYWHERE';
