import type { CSSProperties, ReactNode } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import type { PeriodDefinition } from '../../contract.ts';
import { defaultPeriodLabel } from '../../model/periods.ts';
import { startsDayPart } from '../../model/timetable-rows.ts';
import { BreakLine, DayPartLine } from './DayLines.tsx';
import { GridButton, type GridPlace } from './GridButton.tsx';
import { useGridKeys } from './use-grid-keys.ts';

export interface GridColumn {
  /** Its day. */
  date: string;
  isToday: boolean;
  heading: ReactNode;
  /** Below the heading. */
  note?: ReactNode;
}

interface TimetableGridProps<Column extends GridColumn> {
  label: string;
  corner?: string;
  columns: readonly Column[];
  periods: readonly PeriodDefinition[];
  /** What a cell holds: side by side, and there one below the other. */
  cell: (column: Column, period: PeriodDefinition) => GridPlace[][];
  currentPeriodNo: number | null;
  showDayParts: boolean;
  showBreaks?: boolean;
  /** Whether a place without a lesson shows that one can be added, or only when it is pointed at. */
  showAdd?: boolean;
  dense?: boolean;
}

const side = 'w-18 pl-5 pr-1 text-left max-md:pl-4 max-md:sticky max-md:left-0 max-md:z-10 max-md:bg-sheet';

/** A week: periods by days. Its head stays in sight, arrow keys lead from place to place. */
export function TimetableGrid<Column extends GridColumn>({
  label,
  corner,
  columns,
  periods,
  cell,
  currentPeriodNo,
  showDayParts,
  showBreaks = false,
  showAdd = false,
  dense = false,
}: TimetableGridProps<Column>) {
  const keys = useGridKeys();
  const width = columns.length + 1;
  return (
    // A phone scrolls the week by itself, in both directions.
    <div
      ref={showToday}
      className="timetable-print-content border-line border-t max-md:max-h-[75dvh] max-md:overflow-auto max-md:[--top-bar:0px]"
    >
      <table
        {...keys}
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: its cells are there to be pressed
        role="grid"
        aria-label={label}
        style={{ '--days': columns.length } as CSSProperties}
        className="w-full table-fixed border-separate border-spacing-0 max-md:min-w-[calc(72px+var(--days)*98px)]"
      >
        <thead className="timetable-print-row">
          <tr>
            <th className={classNames(headCell, side, 'font-normal text-note max-md:z-20')}>{corner}</th>
            {columns.map(({ date, isToday, heading, note }) => (
              <th
                key={date}
                scope="col"
                aria-current={isToday ? 'date' : undefined}
                className={classNames(headCell, dayEdge, 'px-1 py-1.5 font-normal text-note')}
              >
                <span className="flex items-center justify-center gap-1 font-semibold text-ink text-small">
                  {isToday ? <Leaf className="size-3" /> : null}
                  {heading}
                </span>
                {note}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {periods.map((period, index) => {
            const isCurrent = period.periodNo === currentPeriodNo;
            return [
              showDayParts && startsDayPart(periods, index) ? (
                <tr key={`part ${period.periodNo}`} className="timetable-print-row">
                  <td colSpan={width} className="border-line border-b p-0">
                    <div className={asWideAsSeen}>
                      <DayPartLine dayPart={period.dayPart} />
                    </div>
                  </td>
                </tr>
              ) : null,
              <tr key={period.periodNo} className="timetable-print-row">
                <th
                  scope="row"
                  className={classNames(
                    side,
                    'border-line border-b font-normal text-small',
                    isCurrent ? 'font-semibold text-primary' : 'text-ink',
                  )}
                >
                  {period.label || defaultPeriodLabel(period.periodNo)}
                  {period.startTime ? (
                    <span className={classNames('block text-note', !isCurrent && 'text-ink-2')}>
                      {period.startTime.slice(0, 5)}
                    </span>
                  ) : null}
                </th>
                {columns.map((column) => (
                  <td
                    key={column.date}
                    className={classNames(
                      dayEdge,
                      'border-line border-b p-1',
                      dense ? 'h-12' : 'h-15.5',
                      column.isToday && 'bg-primary-soft/45',
                    )}
                  >
                    <div className="flex h-full gap-1">
                      {cell(column, period).map((places, half, { length }) => (
                        // biome-ignore lint/suspicious/noArrayIndexKey: the same button stays when its lesson changes, and with it the focus
                        <div key={half} className="flex min-w-0 flex-1 flex-col gap-1">
                          {places.map((place, at) => (
                            <GridButton
                              // biome-ignore lint/suspicious/noArrayIndexKey: as above
                              key={at}
                              place={place}
                              showAdd={showAdd}
                              isToday={column.isToday}
                              isHalf={length > 1}
                            />
                          ))}
                        </div>
                      ))}
                    </div>
                  </td>
                ))}
              </tr>,
              showBreaks && period.breakLabel?.trim() ? (
                <tr key={`break ${period.periodNo}`} className="timetable-print-row">
                  <td colSpan={width} className="border-line border-b p-0">
                    <div className={asWideAsSeen}>
                      <BreakLine label={period.breakLabel.trim()} />
                    </div>
                  </td>
                </tr>
              ) : null,
            ];
          })}
        </tbody>
      </table>
    </div>
  );
}

/** Where not every day has room, the week opens with today in its middle. */
function showToday(scroller: HTMLElement | null) {
  const today = scroller?.querySelector<HTMLElement>('[aria-current=date]');
  if (today) scroller?.scrollTo({ left: today.offsetLeft + (today.offsetWidth - scroller.clientWidth) / 2 });
}

/** On a phone the card goes from edge to edge: what stands across all days stays in sight. */
const asWideAsSeen = 'max-md:sticky max-md:left-0 max-md:w-dvw max-md:max-w-full';
// On paper some lines would be left out where they meet dashes.
const dayEdge = 'border-l border-l-line-strong not-print:[border-left-style:dashed]';
const headCell = 'sticky top-(--top-bar) z-10 border-line border-b bg-sheet';
