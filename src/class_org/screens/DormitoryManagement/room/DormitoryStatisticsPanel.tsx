/*
 * Shows an occupancy summary as four figures, a ring of assigned and unassigned students and a bar
 * for each room. The counting is done before: the panel takes the finished summary and derives
 * only percentages, angles and widths from it. It has no state, so it changes when a new summary
 * comes in.
 */
import { classNames } from '#core/kit/class-names.ts';
import { Sheet, SheetHead, SheetPart } from '#core/kit/Sheet.tsx';
import type { DormitoryOccupancySummary, RoomOccupancy } from '../../../model/dormitory/occupancy.ts';

export function DormitoryStatisticsPanel({ summary }: { summary: DormitoryOccupancySummary }) {
  const { total, assigned, unassigned, roomCount, rooms } = summary;
  // `isOpen` is set for the unassigned alone and turns that figure to the warning colour while
  // anybody is left. The others leave it undefined and stay in ink.
  const figures = [
    { label: '全班人数', value: total },
    { label: '已安排', value: assigned },
    { label: '未安排', value: unassigned, isOpen: unassigned > 0 },
    { label: '宿舍数', value: roomCount },
  ];
  // The cells of the list are pulled one pixel up and left, so the outermost top and left borders
  // fall outside the clipped area and only the lines between the cells remain.
  return (
    <Sheet aria-label="宿舍安排统计">
      <SheetHead title="住宿统计" description="随当前班级宿舍安排实时更新" />
      <dl className="grid grid-cols-2 overflow-clip border-line border-t">
        {figures.map(({ label, value, isOpen }) => (
          <div key={label} className="-mt-px -ml-px border-line-strong border-t border-l border-dashed px-5 py-3">
            <dt className="text-small">{label}</dt>
            <dd className={classNames('font-semibold text-figure', isOpen ? 'text-warn' : 'text-ink')}>{value}</dd>
          </div>
        ))}
      </dl>
      <Progress total={total} assigned={assigned} unassigned={unassigned} />
      <SheetPart>
        <h3 className="mb-2 font-semibold text-ink text-small">宿舍入住</h3>
        {rooms.length > 0 ? (
          <ul className="grid grid-cols-[auto_minmax(3rem,1fr)_auto] items-center gap-x-3 gap-y-2 text-small">
            {rooms.map((room) => (
              <RoomLine key={room.room} {...room} />
            ))}
          </ul>
        ) : (
          <p className="text-ink-3 text-note">还没有宿舍安排</p>
        )}
      </SheetPart>
    </Sheet>
  );
}

/**
 * Whole percents, and 0 for an empty whole instead of a division by zero. There is no upper limit:
 * 5 of 4 gives 125, which the room bar has to cap itself.
 */
const percentOf = (part: number, whole: number) => (whole > 0 ? Math.round((part / whole) * 100) : 0);

/**
 * Ring and legend are fed from the same `parts`, so their colours can't drift apart. A class
 * without students gets a sentence in place of the ring, but keeps the legend with its zeros.
 */
function Progress({
  total,
  assigned,
  unassigned,
}: Pick<DormitoryOccupancySummary, 'total' | 'assigned' | 'unassigned'>) {
  const parts = [
    { name: '已安排', value: assigned, color: ASSIGNED },
    { name: '未安排', value: unassigned, color: UNASSIGNED },
  ];
  return (
    <SheetPart>
      <section aria-label={`已安排 ${assigned} 人，未安排 ${unassigned} 人`}>
        <h3 className="flex justify-between font-semibold text-ink text-small">
          安排进度 <span>{percentOf(assigned, total)}%</span>
        </h3>
        <div className="mt-2 flex items-center gap-5">
          {total > 0 ? (
            <div className="relative grid size-34 shrink-0 place-items-center text-center">
              <Ring parts={parts} />
              <p className="text-note">
                <span className="block font-semibold text-figure text-ink">{assigned}</span>
                已安排
              </p>
            </div>
          ) : (
            <p className="text-ink-3 text-note">当前班级暂无学生</p>
          )}
          <ul className="flex flex-col gap-1.5 text-small">
            {parts.map(({ name, value, color }) => (
              <li key={name} className="flex items-center gap-2">
                <span className="size-2.5 rounded-[2px]" style={{ background: color }} />
                {name} {value}
              </li>
            ))}
          </ul>
        </div>
      </section>
    </SheetPart>
  );
}

const ASSIGNED = '#58cc73';
const UNASSIGNED = '#d1d5db';
/** Degrees between two parts. */
const GAP = 2;

/**
 * Draws each part as a full circle of which a dash shows just its share. `pathLength` makes one
 * unit of dash one degree, and the quarter turn back puts the start at the top. Radius 58 plus
 * half the stroke of 20 gives 68, so the ring just fits the box of 136.
 */
function Ring({ parts }: { parts: { name: string; value: number; color: string }[] }) {
  // A part of 0 would get a dash of negative length once the gap is taken off, so it is dropped
  // first.
  const shown = parts.filter(({ value }) => value > 0);
  const total = shown.reduce((sum, { value }) => sum + value, 0);
  // With one part left the ring closes completely, as there is nothing to separate.
  const gap = shown.length > 1 ? GAP : 0;
  let before = 0;
  return (
    <svg viewBox="0 0 136 136" className="-rotate-90 absolute inset-0" fill="none" strokeWidth="20" aria-hidden="true">
      {shown.map(({ name, value, color }) => {
        // Half the gap goes before a part and half after it. For 30 and 10 the first runs from 1
        // to 269 degrees and the second from 271 to 359.
        const start = (before / total) * 360 + gap / 2;
        // Must come after `start` is computed: a part begins where the sum of the earlier ones
        // ends.
        before += value;
        return (
          <circle
            key={name}
            cx="68"
            cy="68"
            r="58"
            pathLength="360"
            strokeDasharray={`${(value / total) * 360 - gap} 360`}
            strokeDashoffset={-start}
            stroke={color}
            data-tooltip={`${value} 人 ${name}`}
            pointerEvents="visibleStroke"
          />
        );
      })}
    </svg>
  );
}

/**
 * `contents` takes the list item out of the layout, so its three spans become cells of the list's
 * grid and the columns line up across rooms. The bar stops at 100% for 5 of 4, and the colour and
 * the note 超员 tell the rest.
 */
function RoomLine({ room, occupants, capacity, overCapacity }: RoomOccupancy) {
  return (
    <li className="contents">
      <span className="text-ink">{room}</span>
      <span className="h-1.5 overflow-hidden rounded-full bg-sunken">
        <span
          className={classNames('block h-full rounded-full', overCapacity ? 'bg-bad' : 'bg-primary')}
          style={{ width: `${capacity > 0 ? Math.min(100, percentOf(occupants, capacity)) : 0}%` }}
        />
      </span>
      <span className={classNames('text-right', overCapacity && 'text-bad')}>
        {occupants} / {capacity}
        {overCapacity && ' · 超员'}
      </span>
    </li>
  );
}
