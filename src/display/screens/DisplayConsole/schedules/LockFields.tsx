/*
 * Offers automatic locking by the class timetable and tells whether the timetable allows it. The
 * switch is a field of the photo schedule, so it shares that schedule's edit and lock state.
 */
import { Checkbox } from '#core/kit/Checkbox.tsx';
import type { AutoPhotoSchedule } from '../../../contract/schedules.ts';
import type { DisplaySchedules } from './display-schedules.ts';
import type { ClassSchedule } from './use-class-schedule.ts';

export function LockFields({
  schedule: { lockEnabled },
  isLocked,
  edit,
  timetable: { isChecking, isReady },
}: ClassSchedule<AutoPhotoSchedule> & Pick<DisplaySchedules, 'timetable'>) {
  // During the check the box is disabled either way. Without a ready timetable, a ticked box can
  // be cleared but not ticked again.
  return (
    <div className="flex flex-col gap-2">
      <Checkbox
        checked={lockEnabled}
        // Off always goes, on only with a timetable to lock by.
        disabled={isLocked || isChecking || !(isReady || lockEnabled)}
        onChange={({ target }) => edit({ lockEnabled: target.checked })}
      >
        按课表自动锁屏
      </Checkbox>
      {isChecking ? (
        <p className="text-small">正在核对班级课表…</p>
      ) : isReady ? (
        <p className="text-small">
          上午最后一节结束 5 分钟后锁屏，下午首节开始前 5 分钟解锁；下午最后一节结束 5 分钟后锁屏，晚修首节开始前 5
          分钟解锁。
        </p>
      ) : (
        <p className="text-small text-warn">
          请先在班级课表填好同一星期/单双周的上午、下午和晚修课程，并设置各节时间，完成后才能开启。
        </p>
      )}
    </div>
  );
}
