import { placementOf } from './input-lookups.ts';
import { areDeskMates, compareCodeUnits } from './seat-geometry.ts';
import type { Seated, SeatingResult, SeatLayout } from './solver-records.ts';

/** What a proposal changes against the plan that it would replace. Null where there is nothing to compare with. */
export interface CandidateComparison {
  movedStudents: number | null;
  changedDeskMates: number | null;
  softSatisfied: number;
  softTotal: number;
  fairnessScore: number | null;
}

/** `layoutBefore` when the other plan stands in another room: who shares a desk there is judged by it. */
export function compareCandidate(
  { status, assignments, scoreBreakdown = [], softViolations }: SeatingResult,
  layout: SeatLayout,
  baseline: readonly Seated[] = [],
  softTotal = 0,
  layoutBefore = layout,
): CandidateComparison {
  const seatBefore = new Map(baseline.map(({ studentId, seatId }) => [studentId, seatId]));
  const moved = assignments.filter(({ studentId, seatId }) => (seatBefore.get(studentId) ?? seatId) !== seatId);
  const [matesBefore, matesNow] = [deskMatesByStudent(baseline, layoutBefore), deskMatesByStudent(assignments, layout)];
  const withOthers = [...matesBefore].filter(([id, mates]) => mates.join() !== (matesNow.get(id) ?? []).join());
  const history = scoreBreakdown.filter(({ id }) => id.startsWith('history-')).map(({ penalty }) => penalty);
  const isCompared = baseline.length > 0;
  return {
    movedStudents: isCompared ? moved.length : null,
    changedDeskMates: isCompared ? withOthers.length : null,
    softSatisfied: status === 'feasible' ? Math.max(0, softTotal - softViolations.length) : 0,
    softTotal,
    fairnessScore:
      history.length > 0 ? Math.round(100 - (history.reduce((sum, one) => sum + one, 0) / history.length) * 100) : null,
  };
}

/** Beside whom everybody sits; nobody for those whose seat the room doesn't have. */
export function deskMatesByStudent(assignments: readonly Seated[], layout: SeatLayout): Map<string, string[]> {
  const placed = [...placementOf(assignments, layout)];
  return new Map(
    assignments.map(({ studentId }) => {
      const seat = placed.find(([id]) => id === studentId)?.[1];
      const mates = seat ? placed.filter(([, other]) => areDeskMates(seat, other, layout)).map(([id]) => id) : [];
      return [studentId, mates.sort(compareCodeUnits)];
    }),
  );
}
