import { useMemo } from 'react';
import { type ShownPlan, shownPlanOf } from '../../../model/shown-plan.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

/** What the chart shows. Its records stay the same ones while something else of the draft changes. */
export function useShownPlan(): ShownPlan {
  const { draft } = useSeatingWorkbench();
  const { input, result, currentPlan, viewingSaved, selectedSnapshotId, snapshots, profile, algorithmRules } = draft;
  const { mode, groupedShape, groupedSeatsPerGroup } = draft;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what `shownPlanOf` reads of the draft
  return useMemo(
    () => shownPlanOf(draft),
    [
      input,
      result,
      currentPlan,
      viewingSaved,
      selectedSnapshotId,
      snapshots,
      profile,
      algorithmRules,
      mode,
      groupedShape,
      groupedSeatsPerGroup,
    ],
  );
}
