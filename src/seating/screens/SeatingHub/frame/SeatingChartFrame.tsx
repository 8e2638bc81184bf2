import { Sheet } from '#core/kit/Sheet.tsx';
import { SeatGridCanvas } from '../chart/SeatGridCanvas.tsx';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** The sheet with the chart, and everything that is done to it. */
export function SeatingChartFrame() {
  const { draft } = useSeatingWorkbench();
  const { input, result, progress } = draft;
  if (!result) return <p role="status">{progress && '正在计算座位方案…'}</p>;
  return (
    <Sheet>
      <SeatGridCanvas
        layout={input.layout}
        assignmentBySeat={new Map(result.assignments.map((assignment) => [assignment.seatId, assignment]))}
        studentById={new Map(input.students.map((student) => [student.id, student]))}
        zoom={0}
        viewMode="student"
      />
    </Sheet>
  );
}
