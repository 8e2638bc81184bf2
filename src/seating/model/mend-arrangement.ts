/*
 * A seeded local search over the placement of students. Each step picks a broken rule at random,
 * then one of its students, tries that student on the other seats and keeps the move that changes
 * the count of affected students for the better, or for the worse by the least. `placement` and
 * `sitterOf` mirror each other and are changed together by `move`. The search ends when no rule is
 * broken or the steps run out.
 */
import type { OpenRoom } from './greedy-start.ts';
import { type Placement, selectedMembers } from './input-lookups.ts';
import { type HeldRule, ruleIndex, rulesOf } from './rule-index.ts';
import { createSeededRandom, type RandomSource } from './seeded-random.ts';
import type { SeatingConflict, SeatingConstraint, SeatNode } from './solver-records.ts';

const MOST_STEPS = 500;
/**
 * An empty list gives `undefined`, which the callers check for.
 */
const anyOf = <Item>(list: readonly Item[], random: RandomSource) => list[Math.floor(random() * list.length)];

export interface BrokenRule {
  rule: SeatingConstraint;
  conflict: SeatingConflict;
}

interface Mended {
  arrangement: Placement;
  /** What could not be mended, as it was when least was broken. */
  unmet: BrokenRule[];
}

/**
 * Brings an arrangement that breaks required rules in order, by moving one student at a time to where least is broken.
 * The search would have to undo nearly everything to get as far. Answers the arrangement as it was when that fails.
 */
export function mendArrangement({ input, seats, fixed }: OpenRoom, start: Placement): Mended {
  const random = createSeededRandom(input.request.seed);
  const { all, common } = ruleIndex(input);
  // Students found only in `fixed` count in the checks but are never picked or displaced.
  // `sitterOf` doesn't know them, so `seats` must not contain their seats.
  const placement = new Map([...fixed, ...start]);
  // Keyed by the seat object, not its id: `start` and `seats` must share the same objects.
  const sitterOf = new Map([...start].map(([studentId, seat]) => [seat, studentId]));
  const movable = [...start.keys()];
  /** Until which step a student doesn't go back to a seat. */
  const barred = new Map<string, number>();
  const placeKey = (studentId: string, seat: SeatNode) => `${seat.seatId}\n${studentId}`;

  const broken = (rules: Iterable<HeldRule>) => {
    let students = 0;
    for (const { check } of rules) students += check(placement, true)?.students ?? 0;
    return students;
  };

  // Exchanges with the sitter, or frees `from` when there is none. Calling it again with the seats
  // reversed restores both maps, which the trials below rely on.
  function move(studentId: string, from: SeatNode, to: SeatNode) {
    const sitter = sitterOf.get(to);
    placement.set(studentId, to);
    sitterOf.set(to, studentId);
    if (sitter === undefined) {
      sitterOf.delete(from);
      return;
    }
    placement.set(sitter, from);
    sitterOf.set(from, sitter);
  }

  let nearest = { placement: new Map(placement), students: Number.POSITIVE_INFINITY };
  for (let step = 0; step < MOST_STEPS; step += 1) {
    const breaches = all.flatMap(({ rule, check }) => {
      const breach = check(placement, true);
      return breach ? { rule, students: breach.students } : [];
    });
    const rule = anyOf(breaches, random)?.rule;
    if (!rule) return { arrangement: new Map(movable.map((id) => [id, placement.get(id) as SeatNode])), unmet: [] };
    const students = breaches.reduce((sum, breach) => sum + breach.students, 0);
    if (students < nearest.students) nearest = { placement: new Map(placement), students };
    // A rule whose students are all held in place can still be mended by moving somebody else.
    const members = selectedMembers(input, rule).filter((id) => start.has(id));
    const studentId = anyOf(members.length > 0 ? members : movable, random);
    const from = studentId && placement.get(studentId);
    if (!from) break;

    let best: { seats: SeatNode[]; change: number } = { seats: [], change: Number.POSITIVE_INFINITY };
    for (const to of seats) {
      if (to === from || (barred.get(placeKey(studentId, to)) ?? 0) > step) continue;
      const sitter = sitterOf.get(to);
      // Only rules that a move of these two can touch are counted. The set keeps a rule that
      // concerns both from counting twice.
      const rules = new Set([...common, ...rulesOf(input, studentId), ...(sitter ? rulesOf(input, sitter) : [])]);
      const before = broken(rules);
      move(studentId, from, to);
      const change = broken(rules) - before;
      move(studentId, to, from);
      if (change < best.change) best = { seats: [to], change };
      else if (change === best.change) best.seats.push(to);
    }
    const to = anyOf(best.seats, random);
    if (!to) continue;
    move(studentId, from, to);
    // A seat left at step 20 stays barred to this student until a step from 30 to 40, so the
    // search doesn't undo its last move at once.
    barred.set(placeKey(studentId, from), step + 10 + Math.floor(random() * 11));
  }
  const unmet = all.flatMap(({ rule, check }) => {
    const breach = check(nearest.placement, true);
    return breach ? { rule, conflict: breach.conflict() } : [];
  });
  return { arrangement: start, unmet };
}
