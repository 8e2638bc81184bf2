/*
 * Edits the schedule by which quiet detection opens on a class's screen: on or off, weekdays and
 * time span. It keeps nothing itself, and the controls pass partial changes to edit.
 */
import { Moon } from 'lucide-react';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import type { QuietSchedule } from '../../../contract/schedules.ts';
import { toggleWeekday } from '../../../model/minutes.ts';
import { WeekdayChips } from '../WeekdayChips.tsx';
import { TimeSpan } from './TimeSpan.tsx';
import type { ClassSchedule } from './use-class-schedule.ts';

/**
 * The state text comes ready-made from the caller and is shown apart from the box, which follows
 * schedule.enabled. TimeSpan takes the whole schedule as its span and edit as its handler, so its
 * changes go the same way as the others.
 */
export function QuietFields({ schedule, isLocked, edit, state }: ClassSchedule<QuietSchedule> & { state: string }) {
  return (
    <>
      <div>
        <h3 className="flex items-center gap-1.5 font-semibold text-ink">
          <Moon />
          晚自习安静检测
        </h3>
        <p className="mt-1 text-small">
          开启后，班级大屏在所选时段的晚自习自动打开「无声树海」检测，时段结束自动关闭；当天手动关闭后不再自动弹出。
        </p>
      </div>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Checkbox
          checked={schedule.enabled}
          disabled={isLocked}
          onChange={({ target }) => edit({ enabled: target.checked })}
        >
          启用自动检测
        </Checkbox>
        <span className="text-small">{state}</span>
      </div>
      <WeekdayChips
        label="生效星期"
        days={schedule.weekdays}
        disabled={isLocked}
        onToggle={(day) => edit({ weekdays: toggleWeekday(schedule.weekdays, day) })}
      />
      <TimeSpan span={schedule} disabled={isLocked} onChange={edit} />
    </>
  );
}
