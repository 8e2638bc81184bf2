import { useMemo } from 'react';
import { type CandidateComparison, compareCandidate } from '../../../model/candidate-comparison.ts';
import { baselineAssignments } from '../../../model/shown-plan.ts';
import type { SeatingResult } from '../../../model/solver-records.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** What a proposal changes against the plan that it would replace, in the room of the draft. */
export function useComparison(result: SeatingResult): CandidateComparison {
  const { draft } = useSeatingWorkbench();
  const { layout, request } = draft.input;
  const baseline = baselineAssignments(draft);
  return useMemo(() => {
    const softRules = request.constraints.filter(({ enabled, strength }) => enabled && strength === 'soft');
    return compareCandidate(result, layout, baseline, softRules.length);
  }, [result, layout, baseline, request.constraints]);
}
