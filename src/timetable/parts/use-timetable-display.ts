import { useEffect, useState } from 'react';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { onPreferenceChanged } from '#shell/preferences/browser-copies.ts';
import type { PreferenceKey } from '#shell/preferences/model/preference-keys.ts';
import { usePreferences } from '#shell/preferences/use-preference.ts';
import type { ShownWeekend } from '../model/timetable-rows.ts';

/** Which days a switch for the weekend stands for. */
const WEEKEND_SWITCHES: Partial<Record<PreferenceKey, (keyof ShownWeekend)[]>> = {
  'personal.timetable.showWeekends': ['saturday', 'sunday'],
  'personal.timetable.showSaturday': ['saturday'],
  'personal.timetable.showSunday': ['sunday'],
};

/** How the teacher wants timetables to look. */
export function useTimetableDisplay() {
  const { session } = useSession();
  const ownerId = session && sessionOwnerId(session);
  const set = usePreferences(ownerId);

  // Of two switches that say different things the one pressed last holds.
  const [switched, setSwitched] = useState<Partial<ShownWeekend>>({});
  useEffect(
    () =>
      onPreferenceChanged(ownerId, ({ key, value }) => {
        const days = WEEKEND_SWITCHES[key];
        if (days) setSwitched((before) => ({ ...before, ...Object.fromEntries(days.map((day) => [day, value])) }));
      }),
    [ownerId],
  );

  const isEveryDay = set['personal.timetable.showWeekends'];
  const weekend: ShownWeekend = {
    saturday: isEveryDay || set['personal.timetable.showSaturday'],
    sunday: isEveryDay || set['personal.timetable.showSunday'],
    ...switched,
  };
  return {
    weekend,
    showNonCurrentWeek: set['personal.timetable.showNonCurrentWeek'],
    showDates: set['personal.timetable.showDateInHeader'],
    showDayParts: set['personal.timetable.showDayPartSeparators'],
    showTeachers: set['personal.timetable.showTeacherNames'],
    weekStart: set['personal.weekStartDay'],
  };
}

export type TimetableDisplay = ReturnType<typeof useTimetableDisplay>;
