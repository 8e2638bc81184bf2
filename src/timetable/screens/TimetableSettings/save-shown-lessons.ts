import { isVersionConflictError } from '#core/request/errors.ts';
import { type ClassTimetable, getClassTimetable, saveClassTimetable } from '../../client/school-calendar.ts';
import type { TimetableLesson } from '../../contract.ts';

interface Outcome {
  isSaved: boolean;
  /** What the class has now. */
  timetable: ClassTimetable;
}

/**
 * Writes lessons that were made out of the version `shown`. If somebody has saved another one since, nothing is written,
 * or that work would be gone without a word.
 */
export async function saveShownLessons(
  classId: string,
  lessons: TimetableLesson[],
  shown: string | null,
): Promise<Outcome> {
  const newest = await getClassTimetable(classId);
  if (!newest.etag) throw new Error('无法读取当前课表版本，请刷新后重试');
  if (newest.etag !== shown) return { isSaved: false, timetable: newest };
  try {
    const { etag } = await saveClassTimetable(classId, lessons, newest.etag);
    return { isSaved: true, timetable: { lessons, etag } };
  } catch (error) {
    if (!isVersionConflictError(error)) throw error;
    return { isSaved: false, timetable: await getClassTimetable(classId) };
  }
}
