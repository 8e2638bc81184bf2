import type { CalendarEvent } from '#shell/calendar/calendar-events.ts';
import { calendarSourceStyles } from '#shell/calendar/calendar-sources.ts';

/** A source that this page does not know has no colour of its own. */
export const eventColor = ({ source }: CalendarEvent): string => calendarSourceStyles[source]?.color ?? '#64748b';
