const SCHOOL_CALENDAR_CHANGED = 'kelvo:school-calendar-changed';

/** The term, the periods or a moved day were saved: whoever shows a timetable reads them again. */
export function announceSchoolCalendarChange(): void {
  if (typeof window !== 'undefined') window.dispatchEvent(new Event(SCHOOL_CALENDAR_CHANGED));
}

export function onSchoolCalendarChanged(listener: () => void): () => void {
  window.addEventListener(SCHOOL_CALENDAR_CHANGED, listener);
  return () => window.removeEventListener(SCHOOL_CALENDAR_CHANGED, listener);
}
