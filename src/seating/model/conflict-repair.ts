/*
 * Turns an infeasible draft into a feasible one in three steps that share a `Repair` record:
 * planning picks the locks that may give way and the seats everybody starts from, a stage is made
 * into an input for the solver, and a feasible result is made into a step on the draft. Solving in
 * between is the caller's work, so the stage and input handed back must be those that produced the
 * result. The saved plan is the yardstick: it tells old locks from new ones and gives the count of
 * students who changed seats.
 */
import type { TemporaryLock } from '#shell/preferences/model/seating-rules.ts';
import { temporaryLockConstraintId } from './custom-rules.ts';
import { checkHardConstraint, preflightHardRules } from './hard-rules.ts';
import { placementOf } from './input-lookups.ts';
import { assignmentsUnderLocks, type RepairStage, repairStages } from './repair-stages.ts';
import { candidatesArrived, type DraftStep, rebuildDraftInput, type SeatingDraft } from './seating-draft.ts';
import { formerAssignments } from './shown-plan.ts';
import { type FixedSeats, fixedSeatMap, freshSeed, locksToKeep } from './solver-input.ts';
import {
  constraintStudentIds,
  enabledHardConstraints,
  type SeatAssignment,
  type SeatingConstraint,
  type SeatingResult,
  type SeatingSolverInput,
} from './solver-records.ts';

// 尝试最少移动冲突修复: a draft for which there is no plan gets one by moving few. The rules stay, and so do all locks but the
// newest of those whom the conflicts name.

const MOST_STAGES = 12;
const MOST_BUDGET = 5000;

export interface Repair {
  draft: SeatingDraft;
  /** Where everybody begins. */
  baseline: readonly SeatAssignment[];
  stages: readonly RepairStage[];
  /** Locks that may give way. */
  lifted: readonly SeatingConstraint[];
}

/** What can be tried, or why nothing helps. */
export function planRepair(draft: SeatingDraft): Repair | { error: string } {
  const { input, result } = draft;
  const saved = formerAssignments(draft);
  if (saved.length === 0) return { error: '当前没有可参考的已保存座位，自动修复无法确定要保留哪些位置。' };

  const conflicts = result?.conflicts ?? [];
  const named = new Set(conflicts.flatMap(({ studentIds }) => studentIds));
  // A lock may go only if it is newer than the saved plan and one of its students appears in a
  // conflict. A conflict that lists no students therefore frees no lock.
  const lifted = locksMadeSince(draft, saved).filter((lock) => constraintStudentIds(lock).some((id) => named.has(id)));
  // This compares object identity, so `lifted` has to hold the very rule objects of this request,
  // not copies.
  const constraints = input.request.constraints.filter((rule) => !lifted.includes(rule));
  const withoutThem = { ...input, request: { ...input.request, constraints } };
  // The preflight finds contradictions without a search. If some remain with the locks gone,
  // moving students can't help, and no stage is worth trying.
  if (lifted.length === 0 || preflightHardRules(withoutThem).conflicts.length > 0) {
    return { error: '当前规则已确认无解，解除上次保存后新加的锁定也无法修复；请先调整冲突规则。' };
  }

  // They begin where they were locked, so that as many as can stay there.
  const atLocks = Object.entries(fixedSeatsOf(lifted)).map(
    ([studentId, seatId]): SeatAssignment => ({ studentId, seatId, locked: false, source: 'seeded-generator' }),
  );
  const [students, seats] = [new Set<string>(), new Set<string>()];
  // Lifted locks go in ahead of the saved seats, and the first entry for a student or a seat wins.
  // Given s1 at R1C1 from a lock, then s1 at R2C2 and s5 at R1C1 from the saved plan, only the
  // first stays: s1 is already placed and R1C1 is taken, so s5 starts without a seat.
  const baseline = assignmentsUnderLocks(withoutThem, [...atLocks, ...saved]).filter(({ studentId, seatId }) => {
    const isFirst = !students.has(studentId) && !seats.has(seatId);
    if (isFirst) [students.add(studentId), seats.add(seatId)];
    return isFirst;
  });
  const stages = repairStages(input.request.studentIds, baseline, input.layout.seats, conflicts, MOST_STAGES);
  if (stages.length === 0) return { error: '冲突涉及的学生都已锁定，无法自动移动；请先检查锁座和冲突规则。' };
  return { draft, baseline, stages, lifted };
}

/**
 * Locks of other types are left out, as they don't tie one student to one seat. With two locks for
 * the same student the later one wins.
 */
const fixedSeatsOf = (locks: readonly SeatingConstraint[]): FixedSeats =>
  Object.fromEntries(
    locks
      .filter(({ type }) => type === 'fixed_seat')
      .map(({ parameters }) => [String(parameters.studentId), String(parameters.seatId)]),
  );

/** Locks of the draft that the saved plan doesn't know. */
function locksMadeSince({ input, temporaryLocks }: SeatingDraft, saved: readonly SeatAssignment[]) {
  const before = placementOf(saved, input.layout);
  // The test for missing students comes first: a plan that didn't seat somebody can't have held
  // their lock, and the rule is then not checked at all.
  const wasHeld = (lock: SeatingConstraint) =>
    constraintStudentIds(lock).every((id) => before.has(id)) && !checkHardConstraint(input, lock, before, true);
  // The seat must match as well as the student. A lock saved at R1C1 and since moved to R2C2
  // counts as new.
  const isMarked = ({ parameters }: SeatingConstraint) =>
    saved.some(
      ({ studentId, seatId, locked }) => locked && studentId === parameters.studentId && seatId === parameters.seatId,
    );
  return enabledHardConstraints(input).filter((rule) => {
    const temporary = temporaryLocks.find((lock) => temporaryLockConstraintId(lock) === rule.id);
    // Without a temporary lock behind it, a rule counts as a lock only if it fixes a seat. Lasting
    // rules about pairs, zones or groups are thus not offered for lifting.
    if (!temporary) return rule.type === 'fixed_seat' && !isMarked(rule);
    // A lock until a day keeps no account of the saves that it took part in.
    return !temporary.lastAppliedSnapshotId && !(temporary.expiry.kind === 'untilDate' && wasHeld(rule));
  });
}

const withoutLocks = (locks: readonly TemporaryLock[], gone: readonly SeatingConstraint[]) =>
  locks.filter((lock) => !gone.some(({ id }) => id === temporaryLockConstraintId(lock)));

/** What the solver is given for a stage. */
export function repairInput(
  { draft, baseline, lifted }: Repair,
  { fixedSeats, movableStudentIds }: RepairStage,
  stage: number,
): SeatingSolverInput {
  const { seed, searchBudget } = draft.input.request;
  // The lifted locks must leave the draft's own list too, or the rebuild would have them to apply
  // again.
  const temporaryLocks = withoutLocks(draft.temporaryLocks, lifted);
  // Each stage searches from a seed of its own: with seed 7, stage 2 passes 9 to `freshSeed`. The
  // draft's budget is only ever lowered, so 20000 becomes 5000 while 3000 stays.
  const input = rebuildDraftInput(
    { ...draft, temporaryLocks },
    {
      fixedSeats: locksToKeep(fixedSeats, draft.input),
      previousAssignments: baseline,
      seed: freshSeed(seed + stage),
      searchBudget: Math.min(MOST_BUDGET, searchBudget),
    },
  );
  return withFewChanges(input, movableStudentIds);
}

function withFewChanges(input: SeatingSolverInput, studentIds: string[]): SeatingSolverInput {
  // As a soft rule this steers the choice between plans and does not forbid a move that the
  // required rules need.
  const fewChanges: SeatingConstraint = {
    id: 'automatic-conflict-repair:minimize-changes',
    type: 'minimize_changes',
    strength: 'soft',
    weight: 1.5,
    parameters: { studentIds },
    enabled: true,
    source: 'system',
  };
  return { ...input, request: { ...input.request, constraints: [...input.request.constraints, fewChanges] } };
}

/** The repaired plan becomes the draft. A lock whose student still sits there holds again; the others are gone. */
export function repaired(
  { draft, lifted }: Repair,
  { movableStudentIds }: RepairStage,
  input: SeatingSolverInput,
  result: SeatingResult,
): DraftStep {
  const { assignments } = result;
  const placement = placementOf(assignments, input.layout);
  // Lifting a lock allows a move but doesn't force one, so each lifted lock is checked against the
  // seats that were found.
  const gone = lifted.filter((lock) => checkHardConstraint(input, lock, placement, true));
  const kept = lifted.filter((lock) => !gone.includes(lock));
  const temporaryLocks = withoutLocks(draft.temporaryLocks, gone);
  const fixedSeats = { ...fixedSeatMap(input.request.constraints), ...fixedSeatMap(kept) };
  // The kept locks were absent while the stage was solved, so the input is rebuilt with them
  // before it reaches the draft.
  const locked = rebuildDraftInput({ ...draft, input, temporaryLocks }, { fixedSeats });
  const held = fixedSeatsOf(kept);
  // `locksMadeSince` looks for this mark in the saved plan. Without it, a kept lock would look new
  // again after this plan is saved.
  const withMarks = assignments.map((one) =>
    one.studentId in held ? { ...one, locked: true, source: 'fixed-seat' as const } : one,
  );

  const seatBefore = new Map(formerAssignments(draft).map(({ studentId, seatId }) => [studentId, seatId]));
  // A student without a former seat falls back to the present one and so doesn't count as moved.
  // If s1 stays, s2 goes from R1C2 to R3C3 and s21 is new to the plan, the count is 1.
  const changed = assignments.filter(({ studentId, seatId }) => (seatBefore.get(studentId) ?? seatId) !== seatId);
  const freed = new Set(gone.flatMap(constraintStudentIds));
  const names = input.students.filter(({ id }) => freed.has(id)).map(({ displayName }) => displayName);
  const about = (locks: string) =>
    `已生成修复草稿：解除 ${movableStudentIds.length} 人的位置固定，实际换座 ${changed.length} 人。${locks}检查后点击“保存并应用”才会写入班级座位表。`;
  const text = about(names.length > 0 ? `${names.join('、')}的锁定已解除。` : '');
  // The fields after the spread override what `candidatesArrived` sets. The temporary locks come
  // from the draft that was planned, so this step replaces whatever list the present draft holds.
  return (present) => ({
    ...candidatesArrived([{ ...result, assignments: withMarks }], withFewChanges(locked, movableStudentIds))(present),
    temporaryLocks,
    viewingSaved: false,
    selectedSnapshotId: null,
    rotationPreview: null,
    save: { kind: 'idle' },
    touched: true,
    edited: true,
    adjustment: { text, discreet: about('') },
  });
}
