import type { QueryClient } from '@tanstack/react-query';
import { isVersionConflictError, messageOf } from '#core/request/errors.ts';
import {
  getPersonalTimetable,
  type PersonalTimetableDocument,
  savePersonalTimetable,
} from '../../client/personal-timetable.ts';
import type { PersonalTimetableEntry } from '../../model/personal-entry.ts';

/** A teacher's own timetable, as the page has it. */
export const ownTimetable = {
  queryKey: ['timetable', 'personal'],
  queryFn: ({ signal }: { signal: AbortSignal }) => getPersonalTimetable(signal),
};
const { queryKey } = ownTimetable;

/**
 * Writes the whole timetable and answers what there is to say about it: nothing when it was kept. The new courses show at
 * once; `onBegin` then closes the dialog that they come from.
 */
export async function saveCourses(
  queries: QueryClient,
  courses: PersonalTimetableEntry[],
  onBegin?: () => void,
): Promise<string> {
  const stored = queries.getQueryData<PersonalTimetableDocument>(queryKey);
  if (!stored) return '个人课表版本缺失，请重新加载后再保存。';

  async function show(timetable: PersonalTimetableDocument) {
    // A read begun before knows nothing of the save: its answer must not come after.
    await queries.cancelQueries({ queryKey, exact: true });
    queries.setQueryData(queryKey, timetable);
  }

  await show({ ...stored, entries: courses });
  onBegin?.();
  try {
    const saved = await savePersonalTimetable(courses, stored.etag);
    await show({ ...saved, schools: stored.schools });
    return '';
  } catch (error) {
    // The former list stands when the newest can't be read either.
    await show(stored);
    await queries.refetchQueries({ queryKey });
    return isVersionConflictError(error)
      ? '课表已被其他设备更新，已同步最新版本。请确认后重新保存。'
      : messageOf(error, '个人课表保存失败，请稍后重试。');
  }
}
