import type { SeatingPlanRecord, SeatPlanRecord } from '#roster/contract/seating-plan.ts';
import type { CustomSeatRule, TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { temporaryLockConstraints } from './custom-rules.ts';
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
export function markedAsHeld(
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
  /** The lasting locks. */
  fixedSeats?: FixedSeats;
}

/**
 * A new draft that begins as the saved plan stands, with its locks. One of another room knows of none in this: then those of
 * the page stay. Null without a plan.
 */
export function startEditFromSavedPlan(
  input: SeatingSolverInput,
  record: Pick<SeatingPlanRecord, 'plan'>,
  studentIds: ReadonlySet<string>,
  settings: RulesOfPage = {},
  isOfOtherRoom = false,
): SavedPlanEditStart | null {
  const saved = savedPlanToPreview(record, studentIds);
  if (!saved) return null;
  const { layout, result } = saved;
  // In older plans temporary locks are marked too.
  const isTemporary = (studentId: string, seatId: string) =>
    settings.fixedSeats?.[studentId] !== seatId &&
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
    fixedSeats: isOfOtherRoom ? settings.fixedSeats : Object.fromEntries(fixedSeats),
    profileSnapshot: null,
    seed: result.seed,
  });
  const held = Object.fromEntries(hardFixedSeats(opened));
  return { input: opened, result: { ...result, assignments: markedAsHeld(result.assignments, held, null) } };
}

/** Where those sit who weren't in the saved plan. */
interface Newcomers {
  /** At the seats that they are locked to. */
  held: string[];
  /** At the other free seats, in order. */
  seated: string[];
  /** Of these the ones whose own seat has become somebody else's: they are no longer locked. */
  displaced: string[];
  /** They found none. */
  unseated: string[];
}

/** Those who joined since the save, or are back from a long leave, take free seats. Nobody else moves. */
export function seatNewcomers(
  { input, result }: SavedPlanEditStart,
  studentIds: Iterable<string>,
  { fixedSeats = {}, ...settings }: RulesOfPage = {},
): SavedPlanEditStart & Newcomers {
  const known = new Set(result.assignments.map(({ studentId }) => studentId));
  const taken = new Set(result.assignments.map(({ seatId }) => seatId));
  const seats = input.layout.seats.filter(({ seatId, active }) => active && !taken.has(seatId));
  const free = new Set(seats.map(({ seatId }) => seatId));
  const newcomers = [...studentIds].filter((id) => !known.has(id));
  const constraints = temporaryLockConstraints(settings.temporaryLocks ?? []);
  const forNow = hardFixedSeats({ ...input, request: { ...input.request, constraints } });
  const lockedTo: FixedSeats = { ...Object.fromEntries(forNow), ...fixedSeats };
  const held = newcomers.filter((id) => free.delete(lockedTo[id] ?? ''));
  const others = newcomers.filter((id) => !held.includes(id));
  const seated = others.slice(0, free.size);

  const own = Object.fromEntries(held.map((id) => [id, lockedTo[id] ?? '']));
  const lasting = Object.fromEntries(Object.entries(own).filter(([id]) => id in fixedSeats));
  const given = [...free].slice(0, seated.length).map((seatId, index) => [seated[index] ?? '', seatId]);
  const added = [...Object.entries(own), ...given].map(([studentId = '', seatId = '']): SeatAssignment => {
    return {
      studentId,
      seatId,
      locked: studentId in own,
      source: studentId in own ? 'fixed-seat' : 'seeded-generator',
    };
  });
  return {
    input: rebuildSeatingInput(input, {
      ...settings,
      studentIds: [...known, ...held, ...seated],
      fixedSeats: { ...fixedSeatMap(input.request.constraints), ...lasting },
    }),
    result: { ...result, assignments: [...result.assignments, ...added] },
    held,
    seated,
    displaced: seated.filter((id) => taken.has(fixedSeats[id] ?? '')),
    unseated: others.slice(seated.length),
  };
}
