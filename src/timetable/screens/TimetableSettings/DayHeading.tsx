import { Link } from 'react-router';
import { Stamp } from '#core/kit/Stamp.tsx';
import { Tag } from '#core/kit/StatusBadge.tsx';
import { splitCalendarDate } from '#core/time/school-dates.ts';
import { useSettingsLink } from '#shell/navigation/use-settings-link.ts';
import type { DateOverride, SchoolCalendarDay } from '../../contract.ts';
import { monthDayLabel, weekdayLabel } from '../../model/weeks.ts';

const markers = {
  HOLIDAY: { character: '假', tone: 'bad' },
  WORKDAY: { character: '班', tone: 'warn' },
  SCHOOL_EVENT: { character: '事', tone: 'info' },
} as const;

interface DayNoteProps {
  date: string;
  isToday: boolean;
  showDate: boolean;
  /** The weekday whose lessons the day follows, when it isn't its own. */
  followed: number | null;
  marked: SchoolCalendarDay | undefined;
}

/** The second line of a day's heading: its date and what is special about it. */
export function DayNote({ date, isToday, showDate, followed, marked }: DayNoteProps) {
  const { month, day } = splitCalendarDate(date);
  const marker = marked && markers[marked.type];
  if (!showDate && !isToday && !followed && !marker) return null;
  return (
    <span className="flex flex-wrap items-center justify-center gap-1">
      <span>
        {showDate ? <span className="timetable-print-date">{`${month}/${day}`}</span> : null}
        {showDate && isToday ? ' · ' : null}
        {isToday ? '今天' : null}
      </span>
      {followed ? <Tag>按{weekdayLabel(followed)}</Tag> : null}
      {marker ? (
        <span data-tooltip={marked.name} role="img" aria-label={marked.name} className="relative z-1 inline-flex">
          <Stamp tone={marker.tone}>{marker.character}</Stamp>
        </span>
      ) : null}
    </span>
  );
}

/** The weekday whose lessons are held; leads to where days are moved. */
export function DayName({ date, weekday, override }: { date: string; weekday: number; override?: DateOverride }) {
  const settings = useSettingsLink({ activeGroupId: 'datetime', activeSettingId: 'datetime.timetable-display', date });
  const scope = override?.classGroupId ? '本班' : '全校';
  const tooltip = override ? `${override.reason}（${scope}）` : '设置调休/调课映射';
  return (
    <Link
      {...settings}
      data-tooltip={tooltip}
      aria-label={`${monthDayLabel(date)} 调课映射`}
      // All of the heading leads there.
      className="after:absolute after:inset-0 hover:text-primary"
    >
      {weekdayLabel(weekday)}
    </Link>
  );
}
