import { type ReactNode, useMemo } from 'react';
import { classNames } from '#core/kit/class-names.ts';
import { displayColumnNumber, seatGridColumnStart, seatGridColumnTracks } from '../model/seat-grid.ts';
import type { SeatGrid } from '../model/seated-room.ts';

type Seat = SeatGrid['seats'][number];

/** Rows and columns of seats with the podium. A teacher sees the front row in front of her, the students see it behind. */
export function SeatRoom<Student extends { studentId: string }>({
  grid,
  students,
  label,
  podium,
  isStudentView,
  drawStudent,
}: {
  grid: SeatGrid;
  students: readonly Student[];
  label: string;
  podium: ReactNode;
  isStudentView: boolean;
  drawStudent: (student: Student) => ReactNode;
}) {
  const isMirrored = !isStudentView;
  const { rowCount, columnCount } = grid;
  const byId = useMemo(() => new Map(students.map((student) => [student.studentId, student])), [students]);
  // In the order in which they are seen, which is that of the Tab key and of screen readers.
  const places = useMemo(
    () =>
      grid.seats
        .map((seat) => ({
          seat,
          row: displayColumnNumber(seat.row, rowCount, isMirrored),
          line: seatGridColumnStart(seat.column, columnCount, isMirrored),
        }))
        .sort((a, b) => a.row - b.row || a.line - b.line),
    [grid, rowCount, columnCount, isMirrored],
  );

  function contentOf(seat: Seat): ReactNode {
    const studentId = grid.assignmentBySeat.get(seat.seatId);
    const student = studentId && byId.get(studentId);
    if (student) return drawStudent(student);
    if (studentId) return <EmptySeat name="座位学生不在当前名册">不在册</EmptySeat>;
    return seat.active ? <EmptySeat name="空座位">空位</EmptySeat> : <EmptySeat name="停用座位">停用</EmptySeat>;
  }

  const { podiumSideSeats } = grid;
  const besidePodium = (side: 'left' | 'right') => {
    if (!podiumSideSeats) return null;
    const seat = podiumSideSeats[side];
    return <div className="w-18">{seat && contentOf(seat)}</div>;
  };
  const front = (
    <div className="flex items-end justify-center gap-4 py-3">
      {besidePodium(isMirrored ? 'right' : 'left')}
      {podium}
      {besidePodium(isMirrored ? 'left' : 'right')}
    </div>
  );

  return (
    <div className="kit-scroller -mt-1 overflow-x-auto px-5 pt-1 pb-2 max-md:px-4">
      {/* The columns share the width there is: a long name or a club makes none of them wider than the others. */}
      <div className="min-w-min">
        {isStudentView && front}
        {/* biome-ignore lint/a11y/useSemanticElements: a fieldset belongs to a form */}
        <div
          role="group"
          aria-label={label}
          className="grid gap-y-1"
          style={{
            gridTemplateColumns: seatGridColumnTracks(columnCount, grid.aisleAfterColumns, {
              seatTrack: 'minmax(4.5rem, 1fr)',
              regularGapPx: 4,
              aisleGapTrack: '20px',
              mirrored: isMirrored,
            }),
            gridTemplateRows: `repeat(${rowCount}, auto)`,
          }}
        >
          {places.map(({ seat, row, line }) => (
            <div
              key={seat.seatId}
              className="grid grid-cols-[minmax(0,1fr)]"
              style={{ gridRow: row, gridColumn: line }}
            >
              {contentOf(seat)}
            </div>
          ))}
        </div>
        {!isStudentView && front}
      </div>
    </div>
  );
}

function EmptySeat({ name, children }: { name: string; children: string }) {
  return (
    <div
      role="img"
      aria-label={name}
      className={classNames(
        'grid min-h-18 place-items-center rounded-control border border-line-strong border-dashed text-ink-3 text-note',
        children === '停用' && 'bg-sunken',
      )}
    >
      {children}
    </div>
  );
}
