import { type KeyboardEvent, useEffect, useRef } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { addCalendarDays, type CalendarMonth, mondayFirstWeekdayNames } from '#core/time/school-dates.ts';
import { buildMonthGrid, type CalendarDayCell, type CalendarEvent } from '#shell/calendar/calendar-events.ts';
import { eventColor } from './event-color.ts';

const arrowSteps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Six weeks of days; with the keyboard one of them is reached, and arrow keys go on from there. */
export function MonthGrid({
  month,
  events,
  today,
  selectedDate,
  isLoading,
  onSelect,
}: {
  month: CalendarMonth;
  events: readonly CalendarEvent[];
  today: string;
  selectedDate: string;
  isLoading: boolean;
  onSelect: (date: string) => void;
}) {
  const grid = useRef<HTMLDivElement>(null);
  const movedByKey = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus follows the day that an arrow key has chosen
  useEffect(() => {
    if (movedByKey.current) grid.current?.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus();
    movedByKey.current = false;
  }, [selectedDate]);

  function onKeyDown(event: KeyboardEvent) {
    const step = arrowSteps[event.key];
    if (step === undefined) return;
    event.preventDefault();
    movedByKey.current = true;
    onSelect(addCalendarDays(selectedDate, step));
  }

  return (
    <div className="flex grow flex-col">
      <div aria-hidden="true" className="grid grid-cols-7 border-line-strong border-b bg-sunken text-center">
        {mondayFirstWeekdayNames.map((name) => (
          <span key={name} className="py-2 font-semibold text-note">
            周{name}
          </span>
        ))}
      </div>
      <div ref={grid} className={classNames('grid grow auto-rows-fr grid-cols-7', isLoading && 'kit-skeleton')}>
        {buildMonthGrid(month, events, today).map((cell, index) => (
          <DayCell
            key={cell.date}
            cell={cell}
            isSelected={cell.date === selectedDate}
            className={classNames(index >= 7 && 'border-t', index % 7 > 0 && 'border-l')}
            onClick={() => onSelect(cell.date)}
            onKeyDown={onKeyDown}
          />
        ))}
      </div>
    </div>
  );
}

function DayCell({
  cell,
  isSelected,
  className,
  ...press
}: {
  cell: CalendarDayCell;
  isSelected: boolean;
  className: string;
  onClick: () => void;
  onKeyDown: (event: KeyboardEvent) => void;
}) {
  const { date, day, currentMonth, today, events, visibleEvents, overflowCount } = cell;
  return (
    <button
      {...press}
      type="button"
      aria-label={`${date}，${events.length}条日程`}
      aria-pressed={isSelected}
      aria-current={today ? 'date' : undefined}
      tabIndex={isSelected ? 0 : -1}
      className={classNames(
        'flex min-h-28 min-w-0 flex-col items-start gap-1 border-line-strong border-dashed p-1.5 text-left max-md:min-h-15 max-md:items-center max-md:p-1',
        isSelected ? 'bg-primary-soft/45' : 'hover:bg-sunken',
        className,
      )}
    >
      <span
        className={classNames(
          'grid size-6 place-items-center rounded-full text-small max-md:size-7',
          today && !isSelected && 'bg-primary font-semibold text-on-primary',
          isSelected && 'border-[1.5px] border-primary font-semibold text-ink',
          !today && !isSelected && (currentMonth ? 'text-ink' : 'text-ink-3'),
        )}
      >
        {day}
      </span>
      <EventDots events={visibleEvents} more={overflowCount} />
      {visibleEvents.map((event) => (
        <span
          key={`${event.source} ${event.id}`}
          data-tooltip={event.title}
          className="w-full truncate rounded-stamp border-l-2 px-1 text-ink-2 text-note max-md:hidden"
          style={{ borderColor: eventColor(event), backgroundColor: `${eventColor(event)}1f` }}
        >
          {event.title}
        </span>
      ))}
      {overflowCount > 0 ? (
        <span className="px-1 text-ink-3 text-note max-md:hidden">还有 {overflowCount} 项</span>
      ) : null}
    </button>
  );
}

/** On phones there is no room for words. */
function EventDots({ events, more }: { events: readonly CalendarEvent[]; more: number }) {
  return (
    <span className="flex h-3 items-center gap-0.5 md:hidden">
      {events.map((event) => (
        <span
          key={`${event.source} ${event.id}`}
          className="size-1.5 rounded-full"
          style={{ backgroundColor: eventColor(event) }}
        />
      ))}
      {more > 0 ? <span className="text-badge text-ink-3">+{more}</span> : null}
    </span>
  );
}
