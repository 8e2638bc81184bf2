/*
 * Compares a proposal with the baseline that the draft gives, for seats and layout alike, so that
 * the list of candidates and the rotation analysis show figures worked out in the same way.
 */
import { useMemo } from 'react';
import { type CandidateComparison, compareCandidate } from '../../../model/candidate-comparison.ts';
import { baselineAssignments, baselineLayout } from '../../../model/shown-plan.ts';
import type { SeatingResult } from '../../../model/solver-records.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** What a proposal changes against the plan that it would replace. */
export function useComparison(result: SeatingResult): CandidateComparison {
  const { draft } = useSeatingWorkbench();
  const { layout, request } = draft.input;
  const baseline = baselineAssignments(draft);
  const layoutBefore = baselineLayout(draft);
  return useMemo(() => {
    // Only enabled soft rules count towards the total: three soft rules with one switched off give
    // 2.
    const softRules = request.constraints.filter(({ enabled, strength }) => enabled && strength === 'soft');
    return compareCandidate(result, layout, baseline, softRules.length, layoutBefore);
  }, [result, layout, baseline, layoutBefore, request.constraints]);
}
