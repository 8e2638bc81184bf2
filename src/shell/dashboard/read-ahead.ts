import { areFirstAnswersNew, hasFirstAnswer } from '#core/request/first-answers.ts';
import { readAhead } from '#core/request/query-client.ts';
import { getSelectedClassId } from '#core/request/request-context.ts';
import { type SessionUser, sessionOwnerId } from '#core/session/session.ts';
import { PERSONAL_TIMETABLE } from '#timetable/client/personal-timetable.ts';
import { ownTimetable } from '#timetable/parts/personal/save-courses.ts';
import { eventsRead } from '../personal/tasks/use-todo-calendar.ts';
import { PREFERENCES_AT_START } from '../preferences/model/preference-keys.ts';
import { preferencesRead } from '../preferences/use-preference.ts';
import { readClassDayAhead } from './use-class-day.ts';

// What came along with the page is read before it is drawn: so each part is drawn once, with its content. What didn't come
// is left to the parts themselves.

/** Done once the timetable can be drawn. */
export async function readLessonsAhead(user: SessionUser): Promise<void> {
  if (![PERSONAL_TIMETABLE, PREFERENCES_AT_START].every(hasFirstAnswer)) return;
  await Promise.all([readAhead(ownTimetable), readAhead(preferencesRead(sessionOwnerId(user)))]);
}

export function readDayAhead(user: SessionUser, today: string): void {
  const classId = getSelectedClassId();
  if (!classId || !areFirstAnswersNew()) return;
  void readClassDayAhead(classId, today);
  void readAhead(eventsRead(today, 'week'));
  void readAhead(preferencesRead(String(user.id)));
}
