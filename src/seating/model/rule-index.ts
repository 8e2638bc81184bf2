import { cachedGroupRotationTargets } from './group-rotation.ts';
import { hardRuleChecks, type RuleCheck } from './hard-rules.ts';
import { keptWith, type Placement, selectedMembers } from './input-lookups.ts';
import type { SeatingConstraint, SeatingSolverInput } from './solver-records.ts';

// Moving one student can break that student's rules only, and those about the whole room. So nothing else is asked.

export interface HeldRule {
  rule: SeatingConstraint;
  check: RuleCheck;
  /** Its place in the request. */
  index: number;
}

interface RuleIndex {
  all: readonly HeldRule[];
  byStudent: ReadonlyMap<string, readonly HeldRule[]>;
  /** Rules to be checked whoever moves. */
  common: readonly HeldRule[];
}

const isCommon = (input: SeatingSolverInput, rule: SeatingConstraint) =>
  rule.type === 'group_capacity' || (rule.type === 'group_rotation' && !cachedGroupRotationTargets(input, rule).ok);

export const ruleIndex = keptWith((input: SeatingSolverInput): RuleIndex => {
  const all = hardRuleChecks(input).map((entry, index) => ({ ...entry, index }));
  const byStudent = new Map<string, HeldRule[]>();
  const own = all.filter(({ rule }) => !isCommon(input, rule));
  for (const held of own) {
    for (const studentId of selectedMembers(input, held.rule)) {
      const rules = byStudent.get(studentId);
      if (rules) rules.push(held);
      else byStudent.set(studentId, [held]);
    }
  }
  return { all, byStudent, common: all.filter(({ rule }) => isCommon(input, rule)) };
});

export const rulesOf = (input: SeatingSolverInput, studentId: string): readonly HeldRule[] =>
  ruleIndex(input).byStudent.get(studentId) ?? [];

/** Whether everybody is where the rules want them, as far as these students' seats matter. */
export const mayMove = (input: SeatingSolverInput, placement: Placement, ...studentIds: string[]): boolean =>
  [ruleIndex(input).common, ...studentIds.map((id) => rulesOf(input, id))].every((rules) =>
    rules.every(({ check }) => !check(placement, true)),
  );
