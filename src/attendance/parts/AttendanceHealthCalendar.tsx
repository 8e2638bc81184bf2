/*
 * Draws attendance health as a grid with weeks across and weekdays down. The weeks are built from
 * the days, then read crosswise: each weekday row takes its own entry out of every week. A cell
 * becomes a button only if it has a record and the caller handles a choice; otherwise it is a
 * labelled image.
 */
import { useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { mondayFirstWeekdayNames, monthAndDay } from '#core/time/school-dates.ts';
import type { AttendanceHealthDay } from '../contract/insights.ts';
import {
  type AttendanceHealthCell,
  attendanceHealthColor,
  buildAttendanceHealthWeeks,
  formatAttendanceDateLabel,
} from '../model/attendance-health.ts';

interface CalendarDays {
  /** Empty when no day is selected. */
  selectedDate?: string;
  todayDate: string;
  /** Absent where there is nothing to pick. */
  onSelectDate?: (date: string) => void;
}

/** How well a class, or one student, came to school: a column for each week up to `endDate`, a colour for each day. */
export function AttendanceHealthCalendar({
  days,
  endDate,
  weekCount,
  ...picking
}: CalendarDays & { days: readonly AttendanceHealthDay[]; endDate: string; weekCount: number }) {
  // `weekCount` also sets the number of grid columns below, so both must come from the same value.
  const weeks = useMemo(() => buildAttendanceHealthWeeks(days, endDate, weekCount), [days, endDate, weekCount]);
  // The weekday rows are `display: contents`, so names and cells are placed straight into the grid
  // in the order they are written. Dates stand over weeks 0, 2, 4 and so on; as they don't wrap,
  // they can run on over the empty label beside them.
  return (
    <div
      className="grid gap-[3px] text-ink-3 text-note"
      style={{ gridTemplateColumns: `1.5rem repeat(${weekCount}, minmax(0, 3rem))` }}
    >
      <span />
      {weeks.map(([monday], week) => (
        <span key={monday?.date} aria-hidden="true" className="whitespace-nowrap">
          {week % 2 === 0 && monday && monthAndDay(monday.date)}
        </span>
      ))}
      {mondayFirstWeekdayNames.map((name, weekday) => (
        <div key={name} className="contents">
          <span aria-hidden="true">{name}</span>
          {weeks.map((week) => {
            const cell = week[weekday];
            return cell && <DayCell key={cell.date} cell={cell} {...picking} />;
          })}
        </div>
      ))}
    </div>
  );
}

function DayCell({
  cell: { date, day },
  selectedDate,
  todayDate,
  onSelectDate,
}: CalendarDays & { cell: AttendanceHealthCell }) {
  const label = formatAttendanceDateLabel(date, todayDate);
  // The test is for the day, not its score, so a score of 0 is still spoken and coloured.
  const spoken = `${label}，${day ? `健康指数 ${day.healthScore}` : '没有考勤'}`;
  // The outline for the selected day is marked important, so it wins when that day is also today.
  // Both outlines are held back while the cell has visible keyboard focus, which leaves the
  // outline to the focus style.
  const look = classNames(
    'block h-4 w-full rounded-stamp print:[print-color-adjust:exact]',
    !day && 'border border-line-strong border-dashed',
    date === todayDate && 'outline-offset-1 not-focus-visible:outline-1 not-focus-visible:outline-ink-3',
    date === selectedDate && 'outline-offset-1 not-focus-visible:outline-2! not-focus-visible:outline-ink!',
  );
  const style = day ? { background: attendanceHealthColor(day.healthScore) } : undefined;
  // A day without a record can't be picked even where others can. The span needs the image role
  // for its label to be announced.
  if (!onSelectDate || !day)
    return <span role="img" aria-label={spoken} data-tooltip={spoken} className={look} style={style} />;
  return (
    <button
      type="button"
      aria-label={spoken}
      aria-pressed={date === selectedDate}
      data-tooltip={spoken}
      onClick={() => onSelectDate(date)}
      className={look}
      style={style}
    />
  );
}
