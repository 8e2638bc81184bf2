/*
 * Runs saves against a test service to show that a timetable made out of an older version is
 * refused instead of written over a newer one. It goes through the case one step at a time first,
 * and then with several saves at once.
 */
import { expect, test } from 'vitest';
import { buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass } from '#roster/service/testing.ts';
import { runTestService } from '#service/testing.ts';
import { getClassTimetable } from '../../client/school-calendar.ts';
import { withLesson } from '../../model/class-week.ts';
import { buildLesson } from '../../service/testing.ts';
import { saveShownLessons } from './save-shown-lessons.ts';

const service = runTestService();

test('whoever saves second loses no lesson of the first, and not her own at the next press', async () => {
  const teacher = await buildTeacher(service.db);
  const { accountId } = await buildSchool(service.db, { admin: teacher });
  const classId = await buildClass(service.db, accountId, teacher);
  signInAs(service, teacher, accountId);
  // Both are read before anything is written, so they hold the same version.
  const [first, second] = [await getClassTimetable(classId), await getClassTimetable(classId)];
  const subjects = async () => (await getClassTimetable(classId)).lessons.map(({ subject }) => subject);

  const maths = withLesson(first.lessons, undefined, buildLesson(1, '数学'));
  expect(await saveShownLessons(classId, maths, first.etag)).toMatchObject({ isSaved: true });
  const chinese = buildLesson(2, '语文');
  // By now `second.etag` is out of date, so this save must write nothing and bring back the
  // lessons of the first.
  const refused = await saveShownLessons(classId, withLesson(second.lessons, undefined, chinese), second.etag);
  expect(refused).toMatchObject({ isSaved: false, timetable: { lessons: maths } });
  expect(await subjects()).toEqual(['数学']);

  // The refusal itself carries the newest lessons and version, which is enough to save again.
  const { lessons, etag } = refused.timetable;
  expect(await saveShownLessons(classId, withLesson(lessons, undefined, chinese), etag)).toMatchObject({
    isSaved: true,
  });
  expect(await subjects()).toEqual(['数学', '语文']);

  // At the same moment: one is written, the others hear of it.
  const shown = await getClassTimetable(classId);
  // All five start from the same version. The losers must resolve with `isSaved: false`, since one
  // rejection would fail `Promise.all`. Two lessons were there and one is added, which makes
  // three.
  const outcomes = await Promise.all(
    Array.from({ length: 5 }, (_, index) =>
      saveShownLessons(classId, withLesson(shown.lessons, undefined, buildLesson(3 + index)), shown.etag),
    ),
  );
  expect(outcomes.filter(({ isSaved }) => isSaved)).toHaveLength(1);
  expect(await subjects()).toHaveLength(3);
});
