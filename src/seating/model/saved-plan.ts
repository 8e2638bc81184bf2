import type { SeatingPlanRecord, SeatPlanRecord } from '#roster/contract/seating-plan.ts';
import type { CustomSeatRule, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { type FixedSeats, fixedSeatMap, rebuildSeatingInput } from './solver-input.ts';
import {
  hardFixedSeats,
  type SeatAssignment,
  type SeatingResult,
  type SeatingSolverInput,
  type SeatLayout,
} from './solver-records.ts';

// The plan of a class as it is saved, and the way back onto the page.

/** A plan keeps no more of each list. A rule for the whole class is a constraint for each pair of students. */
const MOST_REMARKS = 100;

/** Only lasting locks are marked: one that has ended, or will, would come back from the plan for ever. */
export function buildSeatingPlan({ request, layout }: SeatingSolverInput, result: SeatingResult): SeatPlanRecord {
  if (result.status !== 'feasible') throw new Error('存在硬约束冲突时不能保存座位方案');
  const { seed, solverVersion, satisfiedConstraints, softViolations, explanations } = result;
  const { strategy, profileSnapshotId } = request;
  return {
    contractVersion: 'class-seating-plan-v1',
    layout: copyLayout(layout),
    generation: {
      seed,
      strategy: { ...strategy },
      solverVersion,
      profileSnapshotId,
      assignments: markedAsHeld(result.assignments, fixedSeatMap(request.constraints), profileSnapshotId),
      satisfiedConstraints: satisfiedConstraints.slice(0, MOST_REMARKS),
      softViolations: softViolations.map((violation) => ({ ...violation })),
      explanations: explanations.slice(0, MOST_REMARKS),
    },
  };
}

/** `held` has the seats that students are locked to. */
function markedAsHeld(
  assignments: readonly SeatAssignment[],
  held: FixedSeats,
  profileSnapshotId: string | null,
): SeatAssignment[] {
  const generator = profileSnapshotId ? 'profile-aware-generator' : 'seeded-generator';
  return assignments.map((one) => {
    const locked = held[one.studentId] === one.seatId;
    return { ...one, locked, source: locked ? 'fixed-seat' : one.source === 'fixed-seat' ? generator : one.source };
  });
}

const copyLayout = ({ layoutVersionId, width, height, seats }: SeatLayout): SeatLayout => ({
  layoutVersionId,
  width,
  height,
  seats: seats.map((seat) => ({ ...seat })),
});

export interface SavedPlanPreview {
  layout: SeatLayout;
  result: SeatingResult;
  profileSnapshotId: string | null;
}

/** Null without a plan. The seats of students who are not among `studentIds` any more show as empty. */
export function savedPlanToPreview(
  { plan }: Pick<SeatingPlanRecord, 'plan'>,
  studentIds?: ReadonlySet<string>,
): SavedPlanPreview | null {
  if (!plan) return null;
  const { profileSnapshotId, strategy: _, assignments, ...generation } = structuredClone(plan.generation);
  const kept = assignments.filter(({ studentId }) => studentIds?.has(studentId) ?? true);
  return {
    layout: copyLayout(plan.layout),
    result: { status: 'feasible', ...generation, assignments: kept },
    profileSnapshotId,
  };
}

export interface SavedPlanEditStart {
  input: SeatingSolverInput;
  result: SeatingResult;
}

interface RulesOfPage {
  customRules?: readonly CustomSeatRule[];
  temporaryLocks?: readonly TemporaryLock[];
}

/** A new draft that begins as the saved plan stands, with its locks. Null without a plan. */
export function startEditFromSavedPlan(
  input: SeatingSolverInput,
  record: Pick<SeatingPlanRecord, 'plan'>,
  studentIds: ReadonlySet<string>,
  settings: RulesOfPage = {},
): SavedPlanEditStart | null {
  const saved = savedPlanToPreview(record, studentIds);
  if (!saved) return null;
  const { layout, result } = saved;
  // In older plans temporary locks are marked too.
  const lasting = fixedSeatMap(input.request.constraints);
  const isTemporary = (studentId: string, seatId: string) =>
    lasting[studentId] !== seatId &&
    settings.temporaryLocks?.some(
      (lock) => lock.kind === 'fixed-seat' && lock.studentIds[0] === studentId && lock.seatId === seatId,
    );
  const fixedSeats = result.assignments
    .filter(({ locked, source }) => locked || source === 'fixed-seat')
    .filter(({ studentId, seatId }) => !isTemporary(studentId, seatId))
    .map(({ studentId, seatId }) => [studentId, seatId]);
  const opened = rebuildSeatingInput(input, {
    ...settings,
    layout,
    studentIds: result.assignments.map(({ studentId }) => studentId),
    fixedSeats: Object.fromEntries(fixedSeats),
    profileSnapshot: null,
    seed: result.seed,
  });
  const held = Object.fromEntries(hardFixedSeats(opened));
  return { input: opened, result: { ...result, assignments: markedAsHeld(result.assignments, held, null) } };
}

/** Those who joined since the save take the free seats in order; nobody else moves. `unseated` found none. */
export function seatNewcomers(
  { input, result }: SavedPlanEditStart,
  studentIds: Iterable<string>,
  settings: RulesOfPage = {},
): SavedPlanEditStart & { seated: string[]; unseated: string[] } {
  const known = new Set(result.assignments.map(({ studentId }) => studentId));
  const taken = new Set(result.assignments.map(({ seatId }) => seatId));
  const free = input.layout.seats.filter(({ seatId, active }) => active && !taken.has(seatId));
  const newcomers = [...studentIds].filter((id) => !known.has(id));
  const seated = newcomers.slice(0, free.length);
  const added = seated.map((studentId, index) => {
    return { studentId, seatId: free[index]?.seatId ?? '', locked: false, source: 'seeded-generator' } as const;
  });
  return {
    input: rebuildSeatingInput(input, { ...settings, studentIds: [...known, ...seated] }),
    result: { ...result, assignments: [...result.assignments, ...added] },
    seated,
    unseated: newcomers.slice(free.length),
  };
}
