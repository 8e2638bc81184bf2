/*
 * Draws a room as a card: a head with its occupancy, the frames in two columns and the beds as
 * buttons. `layoutBedPage` decides which frames are in view and `placementOf` who lies in which
 * bed; the card joins the two by bed number. Presses go out through `onBed` and `onEdit`, while
 * dragging and the context menu are shared objects that come in from outside. The only state of
 * its own is the page of beds in view.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#core/kit/Button.tsx';
import type { useContextMenu } from '#core/kit/ContextMenu.tsx';
import { classNames } from '#core/kit/class-names.ts';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { usePrinting } from '#core/kit/use-printing.ts';
import { StudentAvatar } from '#roster/parts/student-avatar/StudentAvatar.tsx';
import { bedNumberLabel, framesOnPaper, layoutBedPage } from '../../../model/dormitory/beds.ts';
import { type DormitoryRoom, placementOf, type Resident } from '../../../model/dormitory/rooms.ts';
import { BedPager } from './BedPager.tsx';
import type { BedDrag } from './use-bed-drag.tsx';

/** What the menu of a card is about: one of its students, or all. */
export interface EvaluationTarget {
  room: string;
  /**
   * Exactly one for the menu of a bed. For a whole room it is whoever lives there, which may be
   * nobody.
   */
  students: readonly Resident[];
  isWholeRoom: boolean;
}

interface RoomCardProps {
  room: DormitoryRoom;
  busy: boolean;
  isEditing: boolean;
  drag: BedDrag;
  /**
   * Shared by the cards, so that the opened target is known in one place. Both the card and its
   * occupied beds register with it.
   */
  menu: ReturnType<typeof useContextMenu<EvaluationTarget>>;
  onEdit: (room: string) => void;
  /**
   * Without `bed` the room as a whole is meant, as when a full room gets one more. `student` is
   * whoever lies in the pressed bed, undefined if it is empty.
   */
  onBed: (room: string, bed?: number, student?: Resident) => void;
}

/**
 * Guidance for the screen, left off paper.
 */
const hint = 'text-ink-3 text-note print:hidden';

/** One room as one stands in it: bunks on both sides of an aisle. */
export function DormitoryRoomCard({ room, busy, isEditing, drag, menu, onEdit, onBed }: RoomCardProps) {
  const { number, occupants, capacity, bedLevel, leaderId } = room;
  const [pageIndex, setPageIndex] = useState(0);
  const page = layoutBedPage(capacity, occupants.length, bedLevel, pageIndex);
  const placement = placementOf(room);
  // Rounded up, so a frame that is only partly filled counts: 7 beds on two levels need 4 frames.
  const frameCount = Math.ceil(page.count / bedLevel);
  // Numbers may be stored for frames the room doesn't have now. With 4 frames, [0, 5, 2] becomes
  // [0, 2] before the labels are made from it.
  const bedNumbers = room.bedNumbers.filter((frame) => frame < frameCount);
  // True for the whole room, whichever bed the pointer is over. The single bed is compared further
  // down; a target without a bed marks the card alone.
  const isTarget = drag.target?.room === number;
  // Looked up among the occupants, so a leader who doesn't live in the room leaves the line out.
  const leader = occupants.find(({ id }) => id === leaderId);
  // The room's last frame may be there for symmetry alone: then it has place for what can be done.
  const isLastEmpty = page.pages === 1 && page.frames.at(-1)?.[0] === null;
  // Nobody can turn pages on paper, so a room of several pages prints the frames from
  // `framesOnPaper` instead. The cut of the last frame below never touches those: it needs a room
  // of a single page.
  const isPrinting = usePrinting();
  const shown = isPrinting && page.pages > 1 ? framesOnPaper(placement, bedLevel, page.count) : page.frames;
  const frames = isLastEmpty ? shown.slice(0, -1) : shown;

  // Rendered in one of two places: in the cell of the dropped last frame, or else in the footer
  // beside the pager. The first needs no pager, since it occurs with one page only. A full room
  // also offers a button that names no bed.
  const actions = (
    <>
      <span className={hint}>
        点击空床安排
        <span className={classNames(isLastEmpty && 'sr-only')}> · </span>
        <span className={classNames(isLastEmpty && 'block')}>拖动学生换床</span>
      </span>
      {occupants.length >= capacity && (
        <button
          type="button"
          disabled={busy}
          onClick={() => onBed(number)}
          className={classNames(
            hint,
            'text-left transition-colors hover:text-primary disabled:text-ink-3 max-md:min-h-10',
          )}
        >
          继续安排<span className="inline-block">（自动扩容）</span>
        </button>
      )}
    </>
  );

  // The menu handlers here stand for the whole room. An empty bed has none of its own, so an event
  // on it bubbles up to these.
  return (
    <section
      aria-label={`${number}宿舍`}
      data-room={number}
      {...menu.on({ room: number, students: occupants, isWholeRoom: true })}
      className={classNames(
        'flex min-w-0 flex-col overflow-clip rounded-sheet border bg-sheet transition-colors max-md:rounded-none max-md:border-x-0',
        isTarget ? 'border-primary ring-1 ring-primary' : 'border-line',
      )}
    >
      <header className="px-4 py-2.5">
        <div className="flex items-center gap-2">
          <h3 className="min-w-0 font-semibold text-ink text-lead">{number}</h3>
          <RoomKind room={room} />
          {isEditing && (
            <Button
              variant="secondary"
              size="sm"
              aria-label={`编辑${number}`}
              disabled={busy}
              onClick={() => onEdit(number)}
              className="-my-1 ml-auto"
            >
              编辑
            </Button>
          )}
        </div>
        <div className="flex flex-wrap justify-between gap-x-3 text-note">
          <span className={occupancyLook(room)}>
            入住 {occupants.length} / {capacity} 人
          </span>
          {leader && <span>宿舍长 · {leader.fullName}</span>}
        </div>
      </header>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
      <div role="group" aria-label="对称床位布局" className="grid grid-cols-2">
        {frames.map((beds, frame) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: a frame is where it stands
            key={frame}
            className={classNames('min-w-0 border-line border-t', frame % 2 === 0 && aisle)}
          >
            {beds.map((bed, level) =>
              bed === null ? (
                // biome-ignore lint/suspicious/noArrayIndexKey: a bed is where it stands
                <div key={level} className="h-13" />
              ) : (
                <Bed
                  key={bed}
                  room={number}
                  bed={bed}
                  label={bedNumberLabel(bed, bedLevel, bedNumbers)}
                  occupant={placement.get(bed)}
                  busy={busy}
                  isTarget={isTarget && drag.target?.bed === bed}
                  drag={drag}
                  menu={menu}
                  onBed={onBed}
                />
              ),
            )}
          </div>
        ))}
        {isLastEmpty && <div className="flex flex-col gap-2 border-line border-t px-4 py-2.5">{actions}</div>}
      </div>
      {!isLastEmpty && (
        <footer className="flex min-h-10 flex-wrap content-center items-center justify-between gap-x-3 border-line border-t px-4 py-1.5">
          {actions}
          <BedPager page={page} labels={[`${number}上一页床位`, `${number}下一页床位`]} onChange={setPageIndex} />
        </footer>
      )}
    </section>
  );
}

/**
 * A dashed line on the right edge of the left column. It goes to frames with an even index, since
 * the grid has two columns: 0 and 2 stand left, 1 and 3 right.
 */
const aisle =
  "relative after:absolute after:inset-y-0 after:right-0 after:border-line-strong after:border-r after:border-dashed after:content-['']";

/**
 * For a capacity of 4, five students give the warning colour, three the primary one that points to
 * free beds, and exactly four the muted one.
 */
function occupancyLook({ occupants, capacity }: DormitoryRoom): string {
  if (occupants.length > capacity) return 'font-semibold text-bad';
  return occupants.length < capacity ? 'font-semibold text-primary' : 'text-ink-3';
}

/**
 * An ordinary room for one kind of student is the plain case and gets just the muted hint, which
 * isn't printed. Lunch rooms and mixed ones get a badge.
 */
function RoomKind({ room: { kind, isMixed } }: { room: DormitoryRoom }) {
  const text = `${kind === 'LUNCH' ? '午休' : '普通'}${isMixed ? ' · 混合' : ''}`;
  if (kind === 'ORDINARY' && !isMixed) return <span className={hint}>{text}</span>;
  return <StatusBadge tone="info">{text}</StatusBadge>;
}

/**
 * One bed as a button, empty or taken. A click goes to `onBed` either way; only a taken bed can be
 * dragged from and has a menu of its own.
 */
function Bed({
  room,
  bed,
  label,
  occupant,
  busy,
  isTarget,
  drag,
  menu,
  onBed,
}: Pick<RoomCardProps, 'busy' | 'drag' | 'menu' | 'onBed'> & {
  room: string;
  bed: number;
  label: string;
  /**
   * Undefined means the bed is free.
   */
  occupant: Resident | undefined;
  isTarget: boolean;
}) {
  // Covers this one student, unlike the menu of the card around it. For an empty bed it is
  // undefined, and spreading that into the button adds nothing.
  const ownMenu = occupant && menu.on({ room, students: [occupant], isWholeRoom: false });
  return (
    <button
      type="button"
      data-bed={bed}
      disabled={busy}
      aria-label={occupant ? `调整${occupant.fullName}的宿舍（${label}）` : `为${room}${label}安排学生`}
      onClick={() => onBed(room, bed, occupant)}
      {...ownMenu}
      onPointerDown={(event) => {
        // The `onPointerDown` written here comes after the spread and replaces the one from the
        // menu, so that has to be called by hand. Without this call a press on the bed would no
        // longer reach its own menu handler.
        ownMenu?.onPointerDown(event);
        // An empty bed has nobody to move, so no drag starts from it.
        if (occupant) drag.begin(event, occupant);
      }}
      className={classNames(
        'flex min-h-13 w-full select-none items-center gap-2.5 py-1.5 pr-1 pl-4 text-left transition-colors [-webkit-touch-callout:none] focus-visible:-outline-offset-2',
        isTarget ? 'bg-primary-soft' : 'hover:bg-sunken',
        occupant && drag.student?.id === occupant.id && 'opacity-45',
      )}
    >
      {occupant ? (
        <StudentAvatar
          studentId={occupant.id}
          studentName={occupant.fullName}
          gender={occupant.gender}
          className="size-7"
        />
      ) : (
        <span className="grid size-7 shrink-0 place-items-center rounded-full border border-primary border-dashed text-primary">
          <Plus className="size-3.5" />
        </span>
      )}
      <span className="min-w-0">
        <span className="block text-ink-3 text-note">{label}</span>
        {occupant ? (
          <span className="kit-name text-ink">{occupant.fullName}</span>
        ) : (
          <span className="font-semibold text-primary">空床位</span>
        )}
      </span>
    </button>
  );
}
