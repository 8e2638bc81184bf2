import { useEffect, useState } from 'react';
import { sessionOwnerId, useSession } from '#core/session/session.ts';
import { onPreferenceChanged } from '#shell/preferences/browser-copies.ts';
import type { PreferenceKey } from '#shell/preferences/model/preference-keys.ts';
import { usePreference } from '#shell/preferences/use-preference.ts';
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
  const { value: weekends } = usePreference(ownerId, 'personal.timetable.showWeekends');
  const { value: saturday } = usePreference(ownerId, 'personal.timetable.showSaturday');
  const { value: sunday } = usePreference(ownerId, 'personal.timetable.showSunday');
  const { value: showNonCurrentWeek } = usePreference(ownerId, 'personal.timetable.showNonCurrentWeek');
  const { value: showDates } = usePreference(ownerId, 'personal.timetable.showDateInHeader');
  const { value: showDayParts } = usePreference(ownerId, 'personal.timetable.showDayPartSeparators');
  const { value: showTeachers } = usePreference(ownerId, 'personal.timetable.showTeacherNames');
  const { value: weekStart } = usePreference(ownerId, 'personal.weekStartDay');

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

  const weekend: ShownWeekend = { saturday: saturday || weekends, sunday: sunday || weekends, ...switched };
  return { weekend, showNonCurrentWeek, showDates, showDayParts, showTeachers, weekStart };
}

export type TimetableDisplay = ReturnType<typeof useTimetableDisplay>;
