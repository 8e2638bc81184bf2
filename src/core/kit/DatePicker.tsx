/*
 * Draws a month as a grid of day buttons, or the twelve months of a year, and reports the chosen
 * day through `onSelect` without keeping it. The month on view is its own state unless `month` is
 * given; the page buttons, the month list and the arrow keys all change it through `show`. Arrow
 * keys also set `active`, which an effect turns into real focus once the new grid is drawn. One
 * day at a time is in the tab order, so Tab passes the grid in one step.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useClock } from '#core/time/use-clock.ts';
import { Button, IconButton } from './Button.tsx';
import { holidayLabel, isSameDay, isSameMonth, localDateString, monthGrid } from './calendar-days.ts';
import { classNames } from './class-names.ts';

const weekdays = ['日', '一', '二', '三', '四', '五', '六'];

/**
 * Shared by all calendars, so it is built once.
 */
let format: Intl.DateTimeFormat | undefined;
const dayName = (day: Date) => {
  format ??= new Intl.DateTimeFormat('zh-CN', { dateStyle: 'full' }); // not before a calendar opens: it takes its time
  return format.format(day);
};

type DatePickerProps = {
  selected?: Date;
  onSelect: (day: Date) => void;
  /**
   * Read on the first render only, and only without `selected`; later changes have no effect.
   */
  defaultMonth?: Date;
  /**
   * Wins over the picker's own month. The caller has to pass the new month back after
   * `onMonthChange`, else the view stays where it is.
   */
  month?: Date;
  onMonthChange?: (month: Date) => void;
  /**
   * `true` shuts every day, a function is asked for each day drawn. Paging and the month list stay
   * usable either way.
   */
  disabled?: boolean | ((day: Date) => boolean);
  /** Weeks from Monday instead of Sunday. */
  mondayFirst?: boolean;
  /** Days on which there is something get a dot; `markName` says what it is. */
  isMarked?: (day: Date) => boolean;
  markName?: string;
  className?: string;
};

/** A month to pick one day from, with festivals. Its title leads to the months of the year. */
export function DatePicker({
  selected,
  onSelect,
  defaultMonth,
  month,
  onMonthChange,
  disabled = false,
  mondayFirst = false,
  isMarked,
  markName,
  className,
}: DatePickerProps) {
  // The time part makes this local midnight. A bare YYYY-MM-DD would be read as UTC and fall on
  // the day before in zones west of it.
  const today = new Date(`${useClock(localDateString)}T00:00:00`);
  const [mode, setMode] = useState<'days' | 'months'>('days');
  const [ownMonth, setOwnMonth] = useState(selected ?? defaultMonth ?? today);
  const [lastSelected, setLastSelected] = useState(selected);
  const grid = useRef<HTMLDivElement>(null);
  // Where the arrow keys have led; null while the keyboard isn't used.
  const [active, setActive] = useState<Date | null>(null);

  // Follows a selection changed from outside, during render, so that the old month isn't painted
  // first. It compares times, not objects, because a caller may build an equal Date on each
  // render; by identity this would set state without end. A cleared selection leaves the month as
  // it is.
  if (selected?.getTime() !== lastSelected?.getTime()) {
    setLastSelected(selected);
    if (selected) setOwnMonth(selected);
  }
  const shown = month ?? ownMonth;
  const year = shown.getFullYear();
  const days = monthGrid(shown, mondayFirst);
  // Has to start on the same weekday as `monthGrid`, since both fill the same seven columns.
  const weekdayNames = mondayFirst ? [...weekdays.slice(1), weekdays[0]] : weekdays;

  useEffect(() => {
    // Runs after the render, when the day's button exists even if the key led to another month.
    // The text must be made the same way as `data-day`.
    if (active) grid.current?.querySelector<HTMLElement>(`[data-day="${active.toDateString()}"]`)?.focus();
  }, [active]);

  function show(next: Date) {
    // Kept up to date under a given `month` too, though that one is drawn.
    setOwnMonth(next);
    onMonthChange?.(next);
  }

  function turn(pages: number) {
    // Pages by a month among days and by a year among months. Day 1 keeps the target month: 31
    // January plus one month would otherwise overflow into March. Month -1 becomes December of the
    // year before.
    show(mode === 'days' ? new Date(year, shown.getMonth() + pages, 1) : new Date(year + pages, shown.getMonth(), 1));
  }

  function moveTo(event: KeyboardEvent, from: Date) {
    const steps: Record<string, [months: number, days: number]> = {
      ArrowLeft: [0, -1],
      ArrowRight: [0, 1],
      ArrowUp: [0, -7],
      ArrowDown: [0, 7],
      PageUp: [-1, 0],
      PageDown: [1, 0],
    };
    const step = steps[event.key];
    // Other keys, such as Tab and Enter, keep their usual effect.
    if (!step) return;
    // Keeps the page from scrolling along.
    event.preventDefault();
    // Date carries overflow across months: seven days down from 28 April is 35 April, which
    // becomes 5 May.
    const next = new Date(from.getFullYear(), from.getMonth() + step[0], from.getDate() + step[1]);
    // A day of the neighbouring month turns the page even if the grid already has it.
    if (!isSameMonth(next, shown)) show(next);
    setActive(next);
  }

  const isDisabled = (day: Date) => (typeof disabled === 'function' ? disabled(day) : disabled);
  // The first of these days that is in the grid gets tabIndex 0 and the initial focus. With 10 May
  // selected and June on view, that is today if the June grid has it, else 1 June. Without the
  // fallback, no day could be reached by Tab.
  const inTabOrder =
    [active ?? undefined, selected, today].find((day) => day && days.some((cell) => isSameDay(day, cell))) ??
    new Date(year, shown.getMonth(), 1);

  return (
    <div className={classNames('w-70', className)}>
      <div className="flex items-center pb-2.5">
        <button
          type="button"
          onClick={() => setMode(mode === 'days' ? 'months' : 'days')}
          aria-expanded={mode === 'months'}
          className="-ml-1 mr-auto h-small rounded-control px-1 font-semibold text-[14px] text-ink hover:bg-sunken"
        >
          {mode === 'days' ? `${year}年${shown.getMonth() + 1}月` : year}
        </button>
        <IconButton label="上一个月" size="icon-sm" onClick={() => turn(-1)}>
          <ChevronLeft />
        </IconButton>
        <Button
          variant="ghost"
          size="sm"
          onClick={() => {
            // Only turns to the present month; no day is chosen by it.
            show(new Date());
            setMode('days');
          }}
        >
          今天
        </Button>
        <IconButton label="下一个月" size="icon-sm" onClick={() => turn(1)}>
          <ChevronRight />
        </IconButton>
      </div>
      {mode === 'months' ? (
        <div className="grid grid-cols-4 gap-y-2">
          {Array.from({ length: 12 }, (_, index) => {
            const first = new Date(year, index, 1);
            const chosen = isSameMonth(selected, first);
            return (
              <button
                key={first.getTime()}
                type="button"
                aria-pressed={chosen}
                onClick={() => {
                  // Picking a month leads back to its days and leaves the selection alone.
                  show(first);
                  setMode('days');
                }}
                className={classNames(
                  'mx-auto size-14 rounded-full text-[14px]',
                  chosen ? 'bg-primary font-semibold text-on-primary' : 'text-ink hover:bg-sunken',
                )}
              >
                {index + 1}月
              </button>
            );
          })}
        </div>
      ) : (
        <div ref={grid} className="grid grid-cols-7">
          {weekdayNames.map((name) => (
            <span key={name} aria-hidden="true" className="pb-0.5 text-center text-[12px]/[18px] text-ink-3">
              {name}
            </span>
          ))}
          {days.map((day) => {
            const chosen = isSameDay(selected, day);
            const isToday = isSameDay(today, day);
            // The chosen day shows its number alone, and its spoken label leaves the festival out
            // as well.
            const festival = chosen ? undefined : holidayLabel(day);
            const marked = isMarked?.(day) ?? false;
            return (
              <button
                key={day.getTime()}
                type="button"
                data-day={day.toDateString()}
                aria-label={[dayName(day), festival, marked && markName].filter(Boolean).join(' ')}
                aria-pressed={chosen}
                aria-current={isToday ? 'date' : undefined}
                tabIndex={isSameDay(inTabOrder, day) ? 0 : -1}
                data-initial-focus={isSameDay(inTabOrder, day) || undefined}
                disabled={isDisabled(day)}
                onClick={() => onSelect(day)}
                onKeyDown={(event) => moveTo(event, day)}
                className={classNames(
                  'relative flex size-10 flex-col items-center justify-center rounded-full text-[14px]/[16px] disabled:opacity-40',
                  marked && 'after:absolute after:bottom-1 after:size-1 after:rounded-full after:bg-current',
                  chosen && 'bg-primary font-semibold text-on-primary',
                  !chosen && 'enabled:hover:bg-sunken',
                  !chosen && isToday && 'border-[1.5px] border-primary font-semibold',
                  !chosen && (isSameMonth(day, shown) ? 'text-ink' : 'text-ink-3'),
                )}
              >
                {day.getDate()}
                {festival ? <span className="font-normal text-[10px]/[11px] text-bad">{festival}</span> : null}
              </button>
            );
          })}
        </div>
      )}
    </div>
  );
}
