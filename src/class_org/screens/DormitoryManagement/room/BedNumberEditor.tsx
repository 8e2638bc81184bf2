/*
 * Shows the frames of a room as buttons and turns each press into a new numbering order. The order
 * belongs to the caller: a press sends the changed list through `onChange`, and the numbers on the
 * buttons follow from the `order` that comes back. Only the page in view is state here, so turning
 * pages leaves the numbering alone.
 */
import { useState } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { bedPositionLabel, circledOrdinal, layoutBedPage, toggleBedNumber } from '../../../model/dormitory/beds.ts';
import { type DormitoryRoom, placementOf } from '../../../model/dormitory/rooms.ts';
import { BedPager } from './BedPager.tsx';

/** Numbers the frames of a room in the order in which they are pressed. */
export function BedNumberEditor({
  room,
  order,
  disabled,
  onChange,
}: {
  room: DormitoryRoom;
  /**
   * Frames counted from 0, in the order of their numbers: [2, 0] gives frame 2 the number 1 and
   * frame 0 the number 2.
   */
  order: readonly number[];
  disabled: boolean;
  onChange: (order: number[]) => void;
}) {
  const { number, capacity, occupants, bedLevel } = room;
  const [pageIndex, setPageIndex] = useState(0);
  // The number of occupants goes in beside the capacity, as in the room card, so both lay out the
  // same frames for a room.
  const page = layoutBedPage(capacity, occupants.length, bedLevel, pageIndex);
  const placement = placementOf(room);

  return (
    <section aria-label={`${number}床位号配置`} className="flex flex-col gap-3">
      <header>
        <div className="flex items-baseline justify-between gap-3">
          <h3 className="font-semibold text-ink text-small">依次点选床位设置编号</h3>
          <span className="text-ink-3 text-note">已选 {order.length} 个床位</span>
        </div>
        <p className="text-note">再次点击已编号床位可取消，其余编号会自动前移。</p>
      </header>
      <div className="grid grid-cols-2 gap-2">
        {page.frames.map((beds) => {
          // The default catches a frame without entries, the check below one that starts with
          // null. Either way no bed stands there, and a bare span keeps its cell in the two-column
          // grid.
          const [first = null] = beds;
          if (first === null) return <span key="none" />;
          // Beds are numbered through the whole room, frame after frame. With two levels, beds 4
          // and 5 make frame 2, which people read as 3号床.
          const frame = first / bedLevel;
          // Counted from 1. A frame not in `order` gives -1 + 1 = 0, which is why `place > 0`
          // stands for "has a number" below.
          const place = order.indexOf(frame) + 1;
          // A frame may have a null above its first bed. It keeps its line on the button, with a
          // dash for the name, while an existing bed without a student reads 空床.
          const positions = beds.map((bed, level) => ({
            label: bedPositionLabel(level, bedLevel),
            name: bed === null ? '—' : (placement.get(bed)?.fullName ?? '空床'),
            isThere: bed !== null,
          }));
          // Levels without a bed are left out of the spoken label, so a screen reader doesn't
          // announce the dash.
          const described = positions.filter(({ isThere }) => isThere).map(({ label, name }) => `，${label}${name}`);
          return (
            <button
              key={frame}
              type="button"
              disabled={disabled}
              aria-pressed={place > 0}
              aria-label={`${frame + 1}号床${described.join('')}${place > 0 ? `，编号${place}` : ''}`}
              onClick={() => onChange(toggleBedNumber(order, frame))}
              className={classNames(
                'relative rounded-control border px-3 py-2 text-left transition-colors disabled:bg-sunken disabled:text-ink-3',
                place > 0 ? 'border-primary bg-primary-soft' : 'border-line-strong bg-sheet hover:bg-sunken',
              )}
            >
              <span className="font-semibold text-ink text-small">{frame + 1}号床</span>
              {positions.map(({ label, name }) => (
                <span key={label} className="flex gap-2 text-note">
                  <span className="text-ink-3">{label}</span>
                  {name}
                </span>
              ))}
              {place > 0 && (
                <span className="absolute top-2 right-2 grid h-5 min-w-5 place-items-center rounded-stamp bg-primary px-1 font-semibold text-[12px]/[18px] text-on-primary">
                  {place}
                </span>
              )}
            </button>
          );
        })}
      </div>
      <footer className="flex items-center justify-between gap-3 text-note">
        <p>
          {order.length > 0
            ? `编号顺序：${order.map((frame, index) => `${circledOrdinal(index + 1)} ${frame + 1}号床`).join('、')}`
            : '还没有设置床位号'}
        </p>
        <BedPager page={page} labels={[`${number}床位号上一页`, `${number}床位号下一页`]} onChange={setPageIndex} />
      </footer>
    </section>
  );
}
