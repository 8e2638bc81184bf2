import type { OpenRoom } from './greedy-start.ts';
import { collectHardConflicts } from './hard-rules.ts';
import { selectedMembers } from './input-lookups.ts';
import { type HeldRule, ruleIndex, rulesOf } from './rule-index.ts';
import { orderCandidateSeats } from './seat-geometry.ts';
import type { SeatingConflict, SeatingSolverInput, SeatNode } from './solver-records.ts';

interface SearchResult {
  /** Everybody's seat, in the order in which they were placed; none when there is no plan or the budget ran out. */
  placement?: ReadonlyMap<string, SeatNode>;
  /** Seats tried. */
  nodes: number;
  isBudgetSpent: boolean;
  /** What stood in the way last. */
  conflicts: SeatingConflict[];
}

/** With how many others a student is bound by rules. */
function mentionCounts(input: SeatingSolverInput): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { rule } of ruleIndex(input).all) {
    const members = selectedMembers(input, rule);
    for (const id of members) counts.set(id, (counts.get(id) ?? 0) + members.length - 1);
  }
  return counts;
}

/**
 * Seats one student after the other, always the one with the fewest seats left, and turns back where nobody fits. If it
 * ends within its budget without a plan, there is none.
 */
export function searchArrangement(
  { input, studentIds, seats, fixed }: OpenRoom,
  firstChoice: ReadonlyMap<string, string>,
  seatRank: ReadonlyMap<string, number>,
): SearchResult {
  const { common } = ruleIndex(input);
  const mentions = mentionCounts(input);
  const placement = new Map(fixed);
  const taken = new Set<SeatNode>();
  const freeSeats = () => seats.filter((seat) => !taken.has(seat));
  const result: SearchResult = { nodes: 0, isBudgetSpent: false, conflicts: collectHardConflicts(input, placement) };
  if (result.conflicts.length > 0) return result;

  function isAllowed(studentId: string, seat: SeatNode, rules: readonly HeldRule[]): boolean {
    placement.set(studentId, seat);
    const allowed = rules.every(({ check }) => !check(placement, false));
    placement.delete(studentId);
    return allowed;
  }

  /** Why a student fits nowhere: the first conflict of each rule. */
  function conflictsOf(studentId: string): SeatingConflict[] {
    const rules = [...common, ...rulesOf(input, studentId)].sort((a, b) => a.index - b.index);
    const found = new Map<string, SeatingConflict>();
    for (const seat of freeSeats()) {
      placement.set(studentId, seat);
      for (const { rule, check } of rules) {
        const breach = found.has(rule.id) ? undefined : check(placement, false);
        if (breach) found.set(rule.id, breach.conflict());
      }
      placement.delete(studentId);
    }
    return [...found.values()];
  }

  /** The student with the fewest seats, then the one bound to most others, then the first of the request. */
  function next() {
    let chosen: { studentId: string; open: SeatNode[] } | undefined;
    let openToAll: SeatNode[] | undefined;
    for (const studentId of studentIds) {
      if (placement.has(studentId)) continue;
      openToAll ??= freeSeats().filter((seat) => isAllowed(studentId, seat, common));
      const rules = rulesOf(input, studentId);
      const open = rules.length > 0 ? openToAll.filter((seat) => isAllowed(studentId, seat, rules)) : openToAll;
      const fewer = chosen ? chosen.open.length - open.length : 1;
      const isMoreBound = (mentions.get(studentId) ?? 0) > (mentions.get(chosen?.studentId ?? '') ?? 0);
      if (fewer > 0 || (fewer === 0 && isMoreBound)) chosen = { studentId, open };
    }
    return chosen;
  }

  function seatAll(): boolean {
    const chosen = next();
    if (!chosen) {
      const conflicts = collectHardConflicts(input, placement, true);
      if (conflicts.length > 0) result.conflicts = conflicts;
      return conflicts.length === 0;
    }
    const { studentId, open } = chosen;
    if (open.length === 0) {
      const conflicts = conflictsOf(studentId);
      if (conflicts.length > 0) result.conflicts = conflicts;
      return false;
    }
    for (const seat of orderCandidateSeats(studentId, open, firstChoice, seatRank)) {
      if (result.nodes >= input.request.searchBudget) {
        result.isBudgetSpent = true;
        return false;
      }
      result.nodes += 1;
      placement.set(studentId, seat);
      taken.add(seat);
      if (seatAll()) return true;
      placement.delete(studentId);
      taken.delete(seat);
      if (result.isBudgetSpent) return false;
    }
    return false;
  }

  return seatAll() ? { ...result, placement } : result;
}
