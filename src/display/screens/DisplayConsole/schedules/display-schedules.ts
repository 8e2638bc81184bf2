import { useLoad } from '#core/request/load.tsx';
import { getClassTimetable, getSchoolCalendarConfig, listSchoolPeriods } from '#timetable/client/school-calendar.ts';
import {
  getAutoPhotoSchedule,
  getQuietSchedule,
  saveAutoPhotoSchedule,
  saveQuietSchedule,
} from '../../../client/announcements-api.ts';
import {
  type AutoPhotoSchedule,
  DEFAULT_AUTO_PHOTO_SCHEDULE,
  DEFAULT_QUIET_SCHEDULE,
  type QuietSchedule,
} from '../../../contract/schedules.ts';
import { timetableReadyForAutoLock } from '../../../model/auto-lock.ts';
import {
  autoPhotoScheduleNotice,
  quietScheduleNotice,
  validateAutoPhotoSchedule,
  validateQuietSchedule,
} from '../../../model/schedules.ts';
import { type ClassSchedule, useClassSchedule } from './use-class-schedule.ts';

/** The dialogs for what the displays of a class do by themselves. */
export type ScheduleDialog = 'quiet' | 'photo' | 'lock';

export interface DisplaySchedules {
  quiet: ClassSchedule<QuietSchedule>;
  /** The photo dialog and the lock dialog edit it both. */
  photo: ClassSchedule<AutoPhotoSchedule>;
  timetable: { isChecking: boolean; isReady: boolean };
  /** As edited; null until it is read. */
  isOn: Record<ScheduleDialog, boolean | null>;
  /** What could not be read before. */
  readAgain(): void;
}

export const stateLabel = (isOn: boolean | null) => (isOn === null ? '—' : isOn ? '已开启' : '未开启');

const quietKind = {
  name: 'display-quiet-schedule',
  defaults: DEFAULT_QUIET_SCHEDULE,
  read: getQuietSchedule,
  save: saveQuietSchedule,
  noticeOf: quietScheduleNotice,
  readFailure: '暂时无法读取晚自习安静检测设置。',
  saveFailure: '保存晚自习安静检测设置失败。',
};

const photoKind = {
  name: 'display-auto-photo-schedule',
  defaults: DEFAULT_AUTO_PHOTO_SCHEDULE,
  read: getAutoPhotoSchedule,
  save: saveAutoPhotoSchedule,
  noticeOf: autoPhotoScheduleNotice,
  readFailure: '暂时无法读取班级千里眼设置。',
  saveFailure: '保存班级千里眼自动拍照设置失败。',
};

async function checkTimetable(classId: string, signal: AbortSignal): Promise<boolean> {
  const [periods, { lessons }, config] = await Promise.all([
    listSchoolPeriods(signal, classId),
    getClassTimetable(classId, signal),
    getSchoolCalendarConfig(signal, classId),
  ]);
  return timetableReadyForAutoLock(periods, lessons, config !== null);
}

/** The schedules of a class as they are being edited; without a class the defaults. */
export function useDisplaySchedules(classId: string | null): DisplaySchedules {
  const check = useLoad(
    ['display-lock-timetable', classId],
    (signal) => checkTimetable(classId ?? '', signal),
    classId !== null,
  );
  const isReady = check.data === true;
  const quiet = useClassSchedule<QuietSchedule>(classId, quietKind, validateQuietSchedule);
  const photo = useClassSchedule<AutoPhotoSchedule>(classId, photoKind, (schedule) => {
    const refusal = validateAutoPhotoSchedule(schedule);
    if (refusal || !schedule.lockEnabled || isReady) return refusal;
    return '请先在班级课表中填好上午、下午和晚修课程，并设置对应节次时间。';
  });

  const known = ({ canSave }: { canSave: boolean }, isOn: boolean) => (canSave || classId === null ? isOn : null);
  return {
    quiet,
    photo,
    timetable: { isChecking: check.isFetching, isReady },
    isOn: {
      quiet: known(quiet, quiet.schedule.enabled),
      photo: known(photo, photo.schedule.enabled),
      lock: known(photo, photo.schedule.lockEnabled),
    },
    readAgain() {
      quiet.readAgain();
      photo.readAgain();
      if (check.isError) void check.refetch();
    },
  };
}
