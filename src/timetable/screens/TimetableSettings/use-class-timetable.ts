import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { KelvoApiError } from '#core/errors.ts';
import { useLoad } from '#core/load.tsx';
import { useSaving } from '#core/use-saving.ts';
import {
  getClassTimetable,
  getSchoolCalendarConfig,
  listSchoolCalendarDays,
  listSchoolPeriods,
  listTimetableOverrides,
  onSchoolCalendarChanged,
  saveClassTimetable,
} from '../../client/school-calendar.ts';
import type { TimetableLesson } from '../../contract.ts';
import { findLessonSlotConflict } from '../../model/class-lessons.ts';

const CHANGED_ELSEWHERE = '课表已被其他设备更新，已同步最新版本。请确认后重新保存。';

async function readClassTimetable(classId: string, signal: AbortSignal) {
  const [timetable, config, markedDays, periods, overrides] = await Promise.all([
    getClassTimetable(classId, signal),
    getSchoolCalendarConfig(signal),
    listSchoolCalendarDays(signal),
    listSchoolPeriods(signal),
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

  async function show(timetable: Pick<ClassTimetableData, 'lessons' | 'etag'>) {
    await queries.cancelQueries({ queryKey });
    queries.setQueryData<ClassTimetableData>(queryKey, (shown) => shown && { ...shown, ...timetable });
  }

  /**
   * Writes the lessons if nobody has changed the timetable since it was shown, and calls `onSaved`. Else the newest is
   * shown, and what the teacher has entered stays for another press.
   */
  async function save(lessons: TimetableLesson[], onSaved: () => void): Promise<void> {
    const clash = findLessonSlotConflict(lessons);
    if (clash) return setMessage(clash);
    await run(async () => {
      const newest = await getClassTimetable(classId);
      if (!newest.etag) throw new Error('无法读取当前课表版本，请刷新后重试');
      if (newest.etag !== data?.etag) {
        await show(newest);
        throw new Error(CHANGED_ELSEWHERE);
      }
      try {
        const { etag } = await saveClassTimetable(classId, lessons, newest.etag);
        await show({ lessons, etag });
      } catch (error) {
        if (!(error instanceof KelvoApiError) || error.code !== 'VERSION_CONFLICT') throw error;
        await show(await getClassTimetable(classId));
        throw new Error(CHANGED_ELSEWHERE);
      }
      onSaved();
      void refetch();
    }, '课表保存失败，请稍后重试');
  }

  return { load, isSaving, message, forgetMessage: () => setMessage(''), save };
}
