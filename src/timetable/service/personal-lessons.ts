import { readPreference } from '#core/service/preferences.ts';
import type { Db } from '#service/database/db.ts';
import type { PersonalLesson } from '#shell/service/teaching-memos.ts';
import type { WeekStartDay } from '../contract.ts';
import { personalOccurrencesOn } from '../model/personal-day.ts';
import { resolveEntryTimeRange } from '../model/personal-entry-look.ts';
import { personalTermStart } from '../model/weeks.ts';
import { periodsInUse } from './periods.ts';
import { courseAccounts, getPersonalTimetable } from './personal-timetables.ts';
import { listHolidays } from './school-days.ts';
import { getTerm } from './term.ts';

/** The lessons of a teacher's own timetable on a day, in order of time; none on a holiday. */
export async function readPersonalLessons(db: Db, userId: number, day: string): Promise<PersonalLesson[]> {
  const { entries } = await getPersonalTimetable(db, { user: { id: userId } });
  if (entries.length === 0) return [];
  const accountOf = await courseAccounts(db, [{ userId, entries }]);
  const weekStart = (await readPreference(db, userId, 'personal.weekStartDay')) === 'MONDAY' ? 'MONDAY' : 'SUNDAY';

  // Each course goes by the term and the lesson times of its own school.
  const accountIds = new Set(entries.flatMap((entry) => accountOf(userId, entry) ?? []));
  const lessons: PersonalLesson[] = [];
  for (const accountId of accountIds) {
    const occurrences = personalOccurrencesOn(
      entries,
      day,
      await termStartOf(db, accountId, weekStart),
      false,
      weekStart,
    );
    const own = occurrences.filter((occurrence) => accountOf(userId, occurrence) === accountId);
    if (own.length === 0 || (await listHolidays(db, accountId)).has(day)) continue;
    const periods = await periodsInUse(db, accountId);
    for (const occurrence of own) {
      const { start, end } = resolveEntryTimeRange(occurrence, periods);
      const period = periods.find(({ periodNo }) => periodNo === occurrence.periodNo);
      if (!start) continue;
      lessons.push({
        startTime: start,
        ...(end && { endTime: end }),
        ...(occurrence.periodNo && { periodNo: String(occurrence.periodNo) }),
        ...(period?.label && { periodLabel: period.label }),
        ...(occurrence.title && { courseName: occurrence.title }),
        ...(occurrence.classNameSnapshot && { className: occurrence.classNameSnapshot }),
        ...(occurrence.location && { location: occurrence.location }),
      });
    }
  }
  return lessons.sort((a, b) => (a.startTime < b.startTime ? -1 : 1));
}

async function termStartOf(db: Db, accountId: string, weekStart: WeekStartDay) {
  const term = await getTerm(db, accountId);
  return term && personalTermStart(term.semesterStartsOn, weekStart);
}
