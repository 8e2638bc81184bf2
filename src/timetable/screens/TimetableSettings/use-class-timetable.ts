import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useLoad } from '#core/request/load.tsx';
import { useSaving } from '#core/request/use-saving.ts';
import { onSchoolCalendarChanged } from '../../client/calendar-changes.ts';
import {
  getClassTimetable,
  getSchoolCalendarConfig,
  listSchoolCalendarDays,
  listSchoolPeriods,
  listTimetableOverrides,
} from '../../client/school-calendar.ts';
import type { TimetableLesson } from '../../contract.ts';
import { findLessonSlotConflict } from '../../model/class-lessons.ts';
import { saveShownLessons } from './save-shown-lessons.ts';

async function readClassTimetable(classId: string, signal: AbortSignal) {
  const [timetable, config, markedDays, periods, overrides] = await Promise.all([
    getClassTimetable(classId, signal),
    getSchoolCalendarConfig(signal, classId),
    listSchoolCalendarDays(signal, classId),
    listSchoolPeriods(signal, classId),
    listTimetableOverrides(classId, signal),
  ]);
  return { ...timetable, config, markedDays, periods, overrides };
}

export type ClassTimetableData = Awaited<ReturnType<typeof readClassTimetable>>;

/** The timetable of a class with all that says when its lessons are held. It is always written whole. */
export function useClassTimetable(classId: string) {
  const queries = useQueryClient();
  const queryKey = ['timetable', 'class', classId];
  const load = useLoad(queryKey, (signal) => readClassTimetable(classId, signal));
  const { data, refetch } = load;
  const { isSaving, message, setMessage, save: run } = useSaving();
  useEffect(() => onSchoolCalendarChanged(() => void refetch()), [refetch]);

  /**
   * Calls `onSaved` when the lessons are kept. Has somebody else changed the timetable, the newest is shown, and what the
   * teacher has entered stays for another press.
   */
  async function save(lessons: TimetableLesson[], onSaved: () => void): Promise<void> {
    if (!data) return setMessage('无法读取当前课表版本，请刷新后重试');
    const clash = findLessonSlotConflict(lessons, data.periods);
    if (clash) return setMessage(clash);
    await run(async () => {
      const { isSaved, timetable } = await saveShownLessons(classId, lessons, data.etag);
      await queries.cancelQueries({ queryKey });
      queries.setQueryData<ClassTimetableData>(queryKey, (shown) => shown && { ...shown, ...timetable });
      if (!isSaved) {
        await refetch(); // the periods may have changed as well
        throw new Error('课表已被其他设备更新，已同步最新版本。请确认后重新保存。');
      }
      onSaved();
      void refetch();
    }, '课表保存失败，请稍后重试');
  }

  return { load, isSaving, message, refuse: setMessage, forgetMessage: () => setMessage(''), save };
}
