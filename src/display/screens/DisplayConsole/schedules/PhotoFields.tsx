/*
 * Edits when and how often a class's screen takes photos by itself, along with the list of
 * entertainment sites kept in the same schedule. The component holds no state: controls read the
 * schedule and send partial changes to edit. The mode decides which counts are offered and whether
 * a time span is shown. While isLocked is set, the controls are disabled.
 */
import { Eye } from 'lucide-react';
import { Checkbox } from '#core/kit/Checkbox.tsx';
import { Chip } from '#core/kit/Chip.tsx';
import { Field } from '#core/kit/Field.tsx';
import { Select } from '#core/kit/Select.tsx';
import type { AutoPhotoMode, AutoPhotoSchedule } from '../../../contract/schedules.ts';
import { toggleWeekday } from '../../../model/minutes.ts';
import { photoModeChange } from '../../../model/schedules.ts';
import { WeekdayChips } from '../WeekdayChips.tsx';
import { SiteBox } from './SiteBox.tsx';
import { TimeSpan } from './TimeSpan.tsx';
import type { ClassSchedule } from './use-class-schedule.ts';

const modes: Record<AutoPhotoMode, string> = { BREAK: '每个课间', CLASS: '上课时段', CUSTOM: '自定义时间段' };

/**
 * Keys are the least and most count joined by a hyphen. They must keep that form, as they are
 * compared with the current pair and split back into numbers on choice.
 */
const countsInBreak = { '1-1': '1 张', '1-2': '随机 1–2 张', '2-2': '2 张' };
const countsInDay = { '1-1': '1 次', '1-3': '1–3 次', '1-5': '1–5 次', '2-5': '2–5 次' };

export function PhotoFields({ schedule, isLocked, edit, state }: ClassSchedule<AutoPhotoSchedule> & { state: string }) {
  const { enabled, mode, weekdays, minCount, maxCount, entertainmentDomains } = schedule;
  const isInBreaks = mode === 'BREAK';
  // Widened to plain string keys, so that a pair from another mode can be looked up too.
  const counts: Record<string, string> = isInBreaks ? countsInBreak : countsInDay;
  // With 1 and 3 this is "1-3", which is listed for the day modes. In breaks it is not, so an
  // extra option reading "1–3 张" is added to let the select show the real value.
  const count = `${minCount}-${maxCount}`;
  return (
    <>
      <div>
        <h3 className="flex items-center gap-1.5 font-semibold text-ink">
          <Eye />
          班级千里眼 · 自动拍照
        </h3>
        <p className="mt-1 text-small">
          仅在大屏已完成摄像头授权后执行。可按每个课间、上课时段或自定义时间段拍摄；课间模式每个课间随机拍 1-2
          张，照片只在大屏本机滚动保存。
        </p>
      </div>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Checkbox checked={enabled} disabled={isLocked} onChange={({ target }) => edit({ enabled: target.checked })}>
          启用自动拍照
        </Checkbox>
        <span className="text-small">{state}</span>
      </div>
      <fieldset aria-label="自动拍照时间模式" disabled={isLocked} className="flex flex-wrap gap-1.5">
        {(Object.keys(modes) as AutoPhotoMode[]).map((name) => (
          <Chip key={name} pressed={mode === name} onClick={() => edit(photoModeChange(schedule, name))}>
            {modes[name]}
          </Chip>
        ))}
      </fieldset>
      <WeekdayChips
        label="自动拍照生效星期"
        prefix="周"
        days={weekdays}
        disabled={isLocked}
        onToggle={(day) => edit({ weekdays: toggleWeekday(weekdays, day) })}
      />
      {mode === 'CUSTOM' ? <TimeSpan span={schedule} disabled={isLocked} onChange={edit} /> : null}
      <Field label={isInBreaks ? '每个课间随机拍摄' : '每天随机次数'}>
        <Select
          value={count}
          disabled={isLocked}
          onChange={({ target }) => {
            // "2-5" becomes 2 and 5. The defaults stand in for a missing part, though the keys
            // above have both.
            const [least = 1, most = 1] = target.value.split('-').map(Number);
            // Both go in one edit, so the least of one pair is never joined with the most of
            // another.
            edit({ minCount: least, maxCount: most });
          }}
        >
          {/* A pair of another mode stays until one of these is chosen. */}
          {count in counts ? null : (
            <option value={count}>{`${minCount}–${maxCount} ${isInBreaks ? '张' : '次'}`}</option>
          )}
          {Object.entries(counts).map(([value, label]) => (
            <option key={value} value={value}>
              {label}
            </option>
          ))}
        </Select>
      </Field>
      <hr className="border-line" />
      <SiteBox
        sites={entertainmentDomains}
        disabled={isLocked}
        onChange={(sites) => edit({ entertainmentDomains: sites })}
      />
    </>
  );
}
