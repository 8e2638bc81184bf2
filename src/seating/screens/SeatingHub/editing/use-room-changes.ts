/*
 * Turns what the teacher does to the room into a new layout and passes it on in one of three ways.
 * `rebuild` asks for a new arrangement at once, `changeSeats` and `changeDesks` record the change
 * and keep the present one, and `seatNewcomersIn` puts waiting students on places that were
 * switched on. Layouts are computed from `latest()` when an action runs, so several actions in a
 * row build on each other. Locks are worked out anew where the layout may no longer have their
 * seats.
 */
import { useRef } from 'react';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { locksFor } from '../../../model/class-settings.ts';
import { addFunctionalRoomDesk, isRefused, moveFunctionalRoomDesk } from '../../../model/functional-room.ts';
import { type DeskTypeId, listFunctionalRoomDesks, MOST_FUNCTIONAL_ROOM_SEATS } from '../../../model/room-desks.ts';
import { isFunctionalRoomLayout, wholeWithin } from '../../../model/seat-grid.ts';
import {
  groupLayoutSeats,
  growLayoutToFit,
  MOST_SEATS_PER_GROUP,
  moveAisle,
  resizeClassroomLayout,
  type SeatGroupingShape,
  setPodiumSideSeats,
  toggleAisle,
} from '../../../model/seat-layout.ts';
import { hasUnsavedEdits, refused, type SeatingDraft } from '../../../model/seating-draft.ts';
import { eligibleStudentIds, fixedSeatMap, type InputRebuildOptions } from '../../../model/solver-input.ts';
import type { SeatLayout } from '../../../model/solver-records.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';
import { deskRemoval } from './desk-removal.ts';
import { newcomersSeated } from './seat-steps.ts';
import { useDraftChanges } from './use-draft-changes.ts';

/**
 * Stands in when the number given is not finite, for instance NaN.
 */
const USUAL_GROUP_SIZE = 4;
const TYPING_PAUSE_MS = 700;

type Grouping = Pick<SeatingDraft, 'groupedShape' | 'groupedSeatsPerGroup'>;

const grouped = (layout: SeatLayout, { mode, groupedShape, groupedSeatsPerGroup }: SeatingDraft): SeatLayout =>
  mode === 'grouped' ? groupLayoutSeats(layout, groupedSeatsPerGroup, groupedShape) : layout;

/** Changes of the room. Another size brings a new plan at once, a seat or an aisle waits for 生成座位. */
export function useRoomChanges() {
  const { currentClass, latest, take } = useSeatingWorkbench();
  const { recordChange, rearrangeWith } = useDraftChanges();
  // Holds the pending timer and the group size from before typing began; null when no typing is
  // pending.
  const typing = useRef<{ timer: ReturnType<typeof setTimeout>; before: number }>(null);

  /** Another room, where everybody gets a new seat. */
  function rebuild(layout: SeatLayout, settings: Partial<Grouping> = {}, input: InputRebuildOptions = {}): boolean {
    // The new settings are not in the draft yet, so they are laid over it here; otherwise the
    // layout would be grouped by the old shape or size.
    const draft = { ...latest(), ...settings };
    const room = grouped(layout, draft);
    // Temporary locks are remembered by the page and fixed seats go to the solver, which is why
    // the two halves part ways below.
    const { temporaryLocks, fixedSeats } = locksFor(room, draft, readSeatingRuleMemory(currentClass.id));
    return rearrangeWith({
      settings: { ...settings, temporaryLocks },
      input: { layout: room, fixedSeats, ...input },
    });
  }

  /** A place that is switched on goes to who has none. */
  const seatNewcomersIn = (layout: SeatLayout): boolean => {
    // Null means that nobody could be seated this way. The caller then has to record the layout as
    // an ordinary change.
    const seated = newcomersSeated(latest(), layout);
    if (seated) take(() => seated);
    return seated !== null;
  };

  const changeSeats = (layout: SeatLayout) => {
    const draft = latest();
    // The same object back means that nothing changed, so no change is recorded and the
    // arrangement stays valid.
    if (layout === draft.input.layout) return false;
    return recordChange({ input: { layout, fixedSeats: locksFor(layout, draft).fixedSeats } });
  };

  function regroup(settings: Partial<Grouping>): boolean {
    const draft = latest();
    const { layout } = draft.input;
    // Grouping affects the seats only in grouped mode and outside a functional room. Elsewhere the
    // setting is just remembered, and that counts as success.
    if (draft.mode === 'grouped' && !isFunctionalRoomLayout(layout)) return rebuild(layout, settings);
    take((present) => ({ ...present, ...settings }));
    return true;
  }

  function changeDesks(
    outcome: { layout: SeatLayout } | { error: string },
    selectedDeskId: string | null,
    text: string,
  ) {
    if (isRefused(outcome)) {
      // The reason is shown both as the page's refusal and in the message of the desk editor.
      take((draft) => ({ ...refused(outcome.error)(draft), deskMessage: outcome.error }));
    } else if (recordChange({ input: { layout: outcome.layout } })) {
      // Skipped when the change could not be recorded: the refusal stays visible and the selection
      // is not moved on.
      take((draft) => ({ ...draft, selectedDeskId, deskMessage: text }));
    }
  }

  const moveDesk = (deskId: string, x: number, y: number) =>
    changeDesks(
      moveFunctionalRoomDesk(latest().input.layout, deskId, { x, y }),
      deskId,
      '桌子位置已调整；当前学生分配保留，重新生成后即可保存。',
    );

  return {
    /** The same size counts only when the class has outgrown the room, and never instead of work by hand. */
    resize(rows: number, columns: number): void {
      const draft = latest();
      const { layout, students } = draft.input;
      const studentCount = eligibleStudentIds(students, draft.algorithmRules).length;
      const isSame = rows === layout.height && columns === layout.width;
      // `growLayoutToFit` returns the same object when there is room enough, so the comparison
      // tells whether the class has outgrown it.
      if (isSame && (growLayoutToFit(layout, studentCount) === layout || hasUnsavedEdits(draft))) return;
      // Growing comes after resizing, so a size too small for the class is enlarged again before
      // anybody is seated.
      const room = growLayoutToFit(resizeClassroomLayout(layout, rows, columns), studentCount);
      rebuild(room, {}, { seatingRules: draft.algorithmRules });
    },
    setPodiumSideSeats(on: boolean): void {
      const layout = setPodiumSideSeats(latest().input.layout, on);
      // The seats are counted on the finished layout, so one that would exceed the limit is
      // refused before anything is replaced.
      if (layout.seats.length <= MOST_FUNCTIONAL_ROOM_SEATS) rebuild(layout);
      else take(refused(`座位总数不能超过 ${MOST_FUNCTIONAL_ROOM_SEATS} 个，讲台两侧不能再设座位。`));
    },
    toggleAisle: (column: number) => void changeSeats(toggleAisle(latest().input.layout, column)),
    moveAisle: (from: number, to: number) => void changeSeats(moveAisle(latest().input.layout, from, to)),
    toggleSeat(seatId: string): void {
      const draft = latest();
      const seats = draft.input.layout.seats.map((seat) =>
        seat.seatId === seatId ? { ...seat, active: !seat.active } : seat,
      );
      const layout = { ...draft.input.layout, seats };
      const isFreed = seats.some((seat) => seat.seatId === seatId && seat.active);
      // When a newcomer takes the place, the change is complete. Going on would record it a second
      // time.
      if (isFreed && seatNewcomersIn(layout)) return;
      const fixed = Object.entries(fixedSeatMap(draft.input.request.constraints));
      // A lock on this very seat is dropped, or its student would stay tied to a place that is
      // being switched off.
      const fixedSeats = Object.fromEntries(fixed.filter(([, fixedSeatId]) => fixedSeatId !== seatId));
      recordChange({ input: { layout, fixedSeats } });
    },
    enableAllSeats(): void {
      const { layout: present } = latest().input;
      const layout = { ...present, seats: present.seats.map((seat) => ({ ...seat, active: true })) };
      if (!seatNewcomersIn(layout)) changeSeats(layout);
    },
    setGroupedShape: (groupedShape: SeatGroupingShape) => void regroup({ groupedShape }),
    /** Shows each digit at once, and seats the class when typing pauses. */
    setGroupedSeatsPerGroup(count: number): void {
      const { groupedSeatsPerGroup: present } = latest();
      // While a timer is pending, the older value is kept. With 4 shown, typing 3 and then 2
      // within the pause leaves `before` at 4, not 3.
      const before = typing.current?.before ?? present;
      const groupedSeatsPerGroup = Number.isFinite(count)
        ? wholeWithin(count, 1, MOST_SEATS_PER_GROUP)
        : USUAL_GROUP_SIZE;
      const show = (shown: number) => take((draft) => ({ ...draft, groupedSeatsPerGroup: shown }));
      // Each new number restarts the pause, so the class is seated once, for the last one.
      clearTimeout(typing.current?.timer);
      show(groupedSeatsPerGroup);
      const timer = setTimeout(() => {
        // Cleared first, so that the next typing starts from the value that holds by then.
        typing.current = null;
        // When the teacher declines or the size can't be used, the number from before typing
        // returns, 4 in the example above.
        if (!regroup({ groupedSeatsPerGroup })) show(before);
      }, TYPING_PAUSE_MS);
      typing.current = { timer, before };
    },
    setDisplay: (show: { showGender?: boolean; showRowNumbers?: boolean; showColumnNumbers?: boolean }) =>
      take((draft) => ({ ...draft, ...show })),

    // The desks of a functional room
    setDeskEditMode: (deskEditMode: boolean) =>
      take((draft) => ({
        ...draft,
        deskEditMode,
        deskMessage: '',
        adjustment: null,
        selectedDeskId: deskEditMode ? draft.selectedDeskId : null,
      })),
    selectDesk: (selectedDeskId: string) => take((draft) => ({ ...draft, selectedDeskId })),
    addDesk(type: DeskTypeId): void {
      const added = addFunctionalRoomDesk(latest().input.layout, type);
      // The new desk becomes the selected one; after a refusal there is no desk to select or to
      // open the editor for.
      const deskId = isRefused(added) ? null : added.deskId;
      changeDesks(added, deskId, '已添加桌子；座位分配保留，重新生成后即可保存。');
      if (deskId) take((draft) => ({ ...draft, deskEditMode: true }));
    },
    /** To the place of its upper left corner. */
    moveDesk,
    nudgeSelectedDesk(dx: number, dy: number): void {
      const { input, selectedDeskId } = latest();
      const desk = listFunctionalRoomDesks(input.layout).find(({ id }) => id === selectedDeskId);
      // Without a selected desk nothing matches, and the nudge does nothing.
      if (desk) moveDesk(desk.id, desk.x + dx, desk.y + dy);
    },
    removeSelectedDesk(): void {
      const removed = deskRemoval(latest());
      if (!removed) return;
      // The first desk still in the room is selected next, so the editor keeps a selection after a
      // removal.
      const [next] = isRefused(removed) ? [] : listFunctionalRoomDesks(removed.layout);
      changeDesks(removed, next?.id ?? null, '已移除空桌；其他学生座位保持不变。');
    },
  };
}
