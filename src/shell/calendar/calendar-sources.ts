/** Where the events of the calendar come from, in the order in which they are listed. */
export const calendarSourceKinds = [
  'PERSONAL_TASKS',
  'MANUAL',
  'HOLIDAY_SUBSCRIPTION',
  'SCHOOL_DAYS',
  'TIMETABLE',
  'HOMEWORK',
  'EXAMS',
  'LEAVE',
] as const;
export type CalendarSourceKind = (typeof calendarSourceKinds)[number];

export const defaultCalendarSources: readonly CalendarSourceKind[] = calendarSourceKinds;
