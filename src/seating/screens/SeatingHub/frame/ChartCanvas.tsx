/*
 * Joins the draft, the view and the shown plan into the props of a seat canvas and wires its
 * events to the moves and room changes. Students and assignments are indexed by id first, so the
 * canvas can look up who sits on a seat. The draft's mode then decides which of the two canvases
 * is drawn.
 */
import { useMemo } from 'react';
import { isFunctionalRoomLayout } from '../../../model/seat-grid.ts';
import { isEditable } from '../../../model/seating-draft.ts';
import { SeatGridCanvas } from '../chart/SeatGridCanvas.tsx';
import type { SeatCanvasProps } from '../chart/seat-canvas.ts';
import { useRoomChanges } from '../editing/use-room-changes.ts';
import { useSeatMoves } from '../editing/use-seat-moves.ts';
import { FunctionalRoomCanvas } from '../functional-room/FunctionalRoomCanvas.tsx';
import { useShownPlan } from '../page/use-shown-plan.ts';
import { useSeatingView } from '../seating-view.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** The shown plan in its room, and what is done to it there. */
export function ChartCanvas({ fillsBox }: { fillsBox: boolean }) {
  const { draft } = useSeatingWorkbench();
  const { perspective, zoom } = useSeatingView();
  const { layout, result } = useShownPlan();
  const moves = useSeatMoves();
  const room = useRoomChanges();
  const { students } = draft.input;
  const { selection } = draft;
  const studentById = useMemo(() => new Map(students.map((student) => [student.id, student])), [students]);
  // Without a result `new Map(undefined)` gives an empty map, so the room can still be drawn with
  // no one seated.
  const assignmentBySeat = useMemo(
    () => new Map(result?.assignments.map((assignment) => [assignment.seatId, assignment])),
    [result],
  );

  // What both canvases need. A handler added here reaches the desk room and the classroom alike.
  const shared: SeatCanvasProps = {
    layout,
    assignmentBySeat,
    studentById,
    zoom,
    fillsBox,
    viewMode: perspective,
    editable: isEditable(draft),
    selectedSeatId: selection.source?.seatId,
    selectedSeatIds: selection.seatIds,
    showGender: draft.showGender,
    onSeatClick: moves.pressSeat,
    onSeatDragStart: moves.startDrag,
    onSeatDragEnd: moves.endDrag,
    onSeatDrop: moves.drop,
    onSeatContextMenu: moves.toggleLock,
  };
  // The desk room gets the desk handlers but none for lines, aisles or boxes.
  if (draft.mode === 'function-room') {
    return (
      <FunctionalRoomCanvas
        {...shared}
        deskEditMode={draft.deskEditMode}
        selectedDeskId={draft.selectedDeskId}
        onDeskSelect={room.selectDesk}
        onDeskDrop={room.moveDesk}
      />
    );
  }
  // The mode comes from the draft and the layout from the shown plan, so the layout is asked
  // separately. For a desk layout the aisle handlers are left out altogether, not passed as
  // undefined.
  return (
    <SeatGridCanvas
      {...shared}
      selectedLine={selection.line}
      selectionMode={selection.mode}
      showRowNumbers={draft.showRowNumbers}
      showColumnNumbers={draft.showColumnNumbers}
      groupTones={draft.mode === 'grouped'}
      onSelectionChange={moves.selectSeats}
      onLineSelect={moves.selectLine}
      onLineDrop={moves.dropLine}
      {...(!isFunctionalRoomLayout(layout) && { onToggleAisle: room.toggleAisle, onMoveAisle: room.moveAisle })}
    />
  );
}
