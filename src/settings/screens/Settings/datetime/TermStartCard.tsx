import { localDateString } from '#core/kit/calendar-days.ts';
import { DatePicker } from '#core/kit/DatePicker.tsx';
import { Popover } from '#core/kit/Popover.tsx';
import { Spinner } from '#core/kit/Spinner.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { splitCalendarDate } from '#core/time/school-dates.ts';
import { defaultTermStartDate } from '#timetable/model/weeks.ts';
import { SaveMessage } from './SaveMessage.tsx';
import type { Season } from './use-term-start.ts';

const names = { SPRING: '🌸 春季学期', AUTUMN: '🍁 秋季学期' };

/** 第 3 周, before the term 开学前第 1 周. */
export const weekText = (week: number) => (week >= 1 ? `第 ${week} 周` : `开学前第 ${1 - week} 周`);

const dateOf = (text: string) => {
  const { year, month, day } = splitCalendarDate(text);
  return new Date(year, month - 1, day);
};

/** One of the two terms of a year; pressed, it asks for its first day. */
export function TermStartCard({
  season,
  day,
  week,
  mondayFirst,
  isSaving,
  message,
  onChoose,
}: {
  season: Season;
  /** Null while the other term is on. */
  day: string | null;
  week: number | null;
  mondayFirst: boolean;
  isSaving: boolean;
  message: string;
  /** Null for who may only look. */
  onChoose: ((day: string) => void) | null;
}) {
  const content = (
    <>
      <span className="flex-1">
        <span className="block font-semibold text-ink">{names[season]}</span>
        {day ? (
          <span className="flex items-center gap-2 text-ink">
            {day}
            {isSaving ? <Spinner /> : null}
          </span>
        ) : (
          <span className="block text-ink-3 text-small">{onChoose ? '点击选择开学日' : '未启用'}</span>
        )}
      </span>
      <span className="flex flex-col items-end gap-1.5">
        {week === null ? null : (
          <StatusBadge tone={week >= 1 ? 'success' : 'muted'}>
            {week >= 1 ? '当前' : ''}
            {weekText(week)}
          </StatusBadge>
        )}
        {onChoose ? <span className="text-primary text-small">{day ? '修改开学日' : '设置开学日'}</span> : null}
      </span>
    </>
  );
  const look = 'flex min-h-19 w-full items-center gap-3 px-4 py-3 text-left';
  if (!onChoose) return <p className={look}>{content}</p>;
  return (
    <div className="relative">
      <Popover
        label={`${names[season]}开学日`}
        trigger={
          <button
            type="button"
            className={`${look} transition-colors hover:bg-sunken focus-visible:-outline-offset-2 aria-expanded:bg-sunken`}
          >
            {content}
          </button>
        }
      >
        {(close) => (
          <DatePicker
            selected={day ? dateOf(day) : undefined}
            defaultMonth={dateOf(defaultTermStartDate(season))}
            mondayFirst={mondayFirst}
            onSelect={(chosen) => {
              onChoose(localDateString(chosen));
              close();
            }}
          />
        )}
      </Popover>
      {message ? <SaveMessage className="px-4 pb-3">{message}</SaveMessage> : null}
    </div>
  );
}
