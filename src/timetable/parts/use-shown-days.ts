import { useState } from 'react';
import { localDateString } from '#core/kit/calendar-days.ts';
import { addCalendarDays, calendarDaysBetween } from '#core/time/school-dates.ts';
import { useClock } from '#core/time/use-clock.ts';
import { shownWeekdays, type WeekDay } from '../model/timetable-rows.ts';
import { weekdayColumnOffset, weekRangeLabel, weekStartOf } from '../model/weeks.ts';
import type { TimetableDisplay } from './use-timetable-display.ts';

export const timetableViews = [
  { value: 'day', label: '日' },
  { value: 'week', label: '周' },
] as const;
export type TimetableView = (typeof timetableViews)[number]['value'];

/** Which week or day a timetable shows, by the device's own calendar. */
export function useShownDays(view: TimetableView, { weekStart, weekend }: TimetableDisplay) {
  const today = useClock(localDateString);
  // Each view keeps a day of its own, and the week is the one around it. None means today, also after midnight.
  const [chosen, setChosen] = useState<Record<TimetableView, string | null>>({ day: null, week: null });
  const firstDay = weekStartOf(chosen.week ?? today, weekStart);
  const days: WeekDay[] = shownWeekdays(weekStart, weekend).map((weekday) => ({
    weekday,
    date: addCalendarDays(firstDay, weekdayColumnOffset(weekday, weekStart)),
  }));
  const [first = firstDay, last = firstDay] = [days[0]?.date, days.at(-1)?.date];
  const step = view === 'week' ? 7 : 1;
  return {
    today,
    day: chosen.day ?? today,
    firstDay,
    days,
    /** As 8月30日 – 9月5日. */
    range: weekRangeLabel(first, calendarDaysBetween(first, last) + 1),
    turn: (direction: 1 | -1) =>
      setChosen({ ...chosen, [view]: addCalendarDays(chosen[view] ?? today, direction * step) }),
    returnToToday: () => setChosen({ ...chosen, [view]: null }),
  };
}
