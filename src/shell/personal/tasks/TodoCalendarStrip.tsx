/*
 * Draws a header with view switch and arrows above either a grid of days or a choice of months.
 * The selected date and the view belong to the caller, and the grid is worked out from them on
 * each render; only the open panel is kept here. Clicks, header arrows and arrow keys all end in
 * onSelectDate, and the strip moves when the new date comes back. After a key press, Days also
 * moves the focus to the new day.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { Button, IconButton } from '#core/kit/Button.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { Segmented } from '#core/kit/Segmented.tsx';
import {
  addCalendarDays,
  formatCalendarDate,
  mondayFirstWeekdayNames,
  mondayOf,
  monthLabels,
  parseCalendarDate,
  shanghaiToday,
} from '#core/time/school-dates.ts';
import { type CalendarViewMode, stepViewDate, viewDates } from '../../calendar/calendar-events.ts';
import { calendarSourceStyles } from '../../calendar/calendar-sources.ts';
import type { DayMarkers } from './day-markers.ts';

const views = [
  { value: 'day', label: '日' },
  { value: 'week', label: '周' },
  { value: 'month', label: '月' },
] as const;

/**
 * Accessible names of the two header arrows, back first. They change with the view because the
 * arrows step by a day, a week or a month.
 */
const stepLabels: Record<CalendarViewMode, [back: string, forward: string]> = {
  day: ['前一天', '后一天'],
  week: ['上一周', '下一周'],
  month: ['上个月', '下个月'],
};

/**
 * Days to move for each key. Up and down move by seven because a row of the grid holds one week.
 */
const arrowSteps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Chooses one day out of a day, a week or a month, and shows on which days there is something. */
export function TodoCalendarStrip({
  selectedDate,
  onSelectDate,
  viewMode,
  onViewModeChange,
  markers,
}: {
  selectedDate: string;
  onSelectDate: (date: string) => void;
  viewMode: CalendarViewMode;
  onViewModeChange: (mode: CalendarViewMode) => void;
  markers: DayMarkers;
}) {
  const [panel, setPanel] = useState<'days' | 'months'>('days');
  // monthIndex counts from zero, so September is 8 and the title adds one.
  const { year, monthIndex } = parseCalendarDate(selectedDate);
  const [back, forward] = stepLabels[viewMode];

  // For choices that should lead back to the days: today, and a month, which selects its first
  // day, so index 8 in 2026 gives 2026-09-01. The header arrows call onSelectDate directly and
  // leave the months panel open while stepping.
  const select = (date: string) => {
    onSelectDate(date);
    setPanel('days');
  };

  return (
    <section aria-label="待办日期">
      <header className="flex items-center gap-1">
        <button
          type="button"
          aria-expanded={panel === 'months'}
          onClick={() => setPanel(panel === 'days' ? 'months' : 'days')}
          className="-ml-1 mr-auto h-small whitespace-nowrap rounded-control px-1 font-semibold text-ink text-small hover:bg-sunken"
        >
          {panel === 'days' ? `${year}年${monthIndex + 1}月` : `${year}年`}
        </button>
        <Segmented
          ariaLabel="日历视图"
          size="sm"
          options={views}
          value={viewMode}
          onChange={(mode) => {
            onViewModeChange(mode);
            // Otherwise the months would go on covering the view just chosen.
            setPanel('days');
          }}
        />
        <div className="-mr-2 flex items-center">
          <IconButton
            label={back}
            size="icon-sm"
            onClick={() => onSelectDate(stepViewDate(selectedDate, viewMode, -1))}
          >
            <ChevronLeft />
          </IconButton>
          <Button variant="ghost" size="sm" onClick={() => select(shanghaiToday())}>
            今天
          </Button>
          <IconButton
            label={forward}
            size="icon-sm"
            onClick={() => onSelectDate(stepViewDate(selectedDate, viewMode, 1))}
          >
            <ChevronRight />
          </IconButton>
        </div>
      </header>
      {panel === 'days' ? (
        <Days {...{ selectedDate, onSelectDate, viewMode, markers }} />
      ) : (
        <div className="mt-2 grid grid-cols-4 gap-1">
          {monthLabels.map((label, index) => (
            <button
              key={label}
              type="button"
              aria-pressed={index === monthIndex}
              onClick={() => select(formatCalendarDate(year, index, 1))}
              className={classNames(
                'h-9 rounded-full text-body max-md:h-11',
                index === monthIndex ? 'bg-primary font-semibold text-on-primary' : 'text-ink hover:bg-sunken',
              )}
            >
              {label}
            </button>
          ))}
        </div>
      )}
    </section>
  );
}

function Days({
  selectedDate,
  onSelectDate,
  viewMode,
  markers,
}: {
  selectedDate: string;
  onSelectDate: (date: string) => void;
  viewMode: CalendarViewMode;
  markers: DayMarkers;
}) {
  const today = shanghaiToday();
  // Attached to whichever day is selected, so after a render it points to the button of the new
  // date.
  const selected = useRef<HTMLButtonElement>(null);
  // Tells a move by key from any other change of date. Without it, a step by the header arrows
  // would pull the focus away from them into the grid.
  const movedByKey = useRef(false);
  const dates = viewDates(selectedDate, viewMode);
  // The day view has a single column and needs one name. For 2026-09-02 the Monday is 2026-08-31,
  // and only index 2 leads to the selected date, so the third name is kept.
  const weekdays =
    viewMode === 'day'
      ? mondayFirstWeekdayNames.filter((_, index) => addCalendarDays(mondayOf(selectedDate), index) === selectedDate)
      : mondayFirstWeekdayNames;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus follows the day that an arrow key has chosen
  useEffect(() => {
    // In an effect because the button of the new day may not exist before the render, for instance
    // when a key leads into another month.
    if (movedByKey.current) selected.current?.focus();
    // Cleared after each change of date, so that a later click or header step isn't taken for a
    // key press.
    movedByKey.current = false;
  }, [selectedDate]);

  function onKeyDown(event: KeyboardEvent) {
    const step = arrowSteps[event.key];
    // Keys without a step, such as Tab and Enter, keep their usual effect.
    if (step === undefined) return;
    // Keeps the arrow keys from scrolling the page as well.
    event.preventDefault();
    movedByKey.current = true;
    // The target may lie outside the dates on show: up from 2026-09-02 is 2026-08-26. The grid is
    // then built anew around that date.
    onSelectDate(addCalendarDays(selectedDate, step));
  }

  return (
    <div className={classNames('mt-1.5 grid justify-items-center', viewMode !== 'day' && 'grid-cols-7')}>
      {weekdays.map((name) => (
        <span key={name} aria-hidden="true" className="text-ink-3 text-note">
          {name}
        </span>
      ))}
      {dates.map((date) => {
        // A day without markers has no entry. The label counts all kinds while the dots stop at
        // three, so five kinds read as 5 but show three dots.
        const kinds = markers[date] ?? [];
        // Only the selected day can be reached with Tab; the arrow keys move on from there, so the
        // grid is a single stop in the tab order.
        const isSelected = date === selectedDate;
        // Compares year and month as text: 2026-08-31 is outside when 2026-09-02 is selected, and
        // is drawn paler unless it is today.
        const isOutside = date.slice(0, 7) !== selectedDate.slice(0, 7);
        return (
          <button
            key={date}
            ref={isSelected ? selected : undefined}
            type="button"
            aria-label={`${date}，${kinds.length}类事项`}
            aria-pressed={isSelected}
            tabIndex={isSelected ? 0 : -1}
            onClick={() => onSelectDate(date)}
            onKeyDown={onKeyDown}
            className="group flex flex-col items-center rounded-control pb-1"
          >
            <span
              className={classNames(
                'grid size-8 place-items-center rounded-full text-body max-md:size-10',
                isSelected && 'bg-primary font-semibold text-on-primary',
                !isSelected && 'group-hover:bg-sunken',
                !isSelected && date === today && 'border-[1.5px] border-primary font-semibold text-ink',
                !isSelected && date !== today && (isOutside ? 'text-ink-3' : 'text-ink'),
              )}
            >
              {Number(date.slice(8))}
            </span>
            <span className="mt-0.5 flex h-1 gap-0.5">
              {kinds.slice(0, 3).map((kind) => (
                <span
                  key={kind}
                  className="size-1 rounded-full"
                  style={{ backgroundColor: calendarSourceStyles[kind].color }}
                />
              ))}
            </span>
          </button>
        );
      })}
    </div>
  );
}
