import { runSeatingCandidates } from '../../../client/run-candidates.ts';
import {
  candidateChosen,
  candidatesArrived,
  inputApplied,
  runEnded,
  runProgressed,
} from '../../../model/seating-draft.ts';
import type { SeatingSolverInput } from '../../../model/solver-records.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const FAILED = '座位方案生成失败，请重试。';

/** New arrangements, and what an input has to do with them. */
export function useGeneration() {
  const { latest, take, compute, stopComputing } = useSeatingWorkbench();

  /** Works out proposals for the draft's input. The present arrangement stays until they are there. */
  const generate = (count = 1) =>
    compute(
      count,
      async ({ signal, take: takeIfCurrent }) => {
        const { input } = latest();
        const onProgress = (progress: { completedCandidates: number; totalCandidates: number }) =>
          takeIfCurrent(runProgressed(progress));
        const candidates = await runSeatingCandidates(input, count, { signal, onProgress });
        takeIfCurrent(candidatesArrived(candidates));
      },
      FAILED,
    );

  /** Every change of room, rules or seed ends here. */
  function applyInput(
    input: SeatingSolverInput,
    {
      regenerate = true,
      count = 1,
      keepUndo = false,
    }: { regenerate?: boolean; count?: number; keepUndo?: boolean } = {},
  ): void {
    stopComputing();
    take(inputApplied(input, { regenerate, keepUndo }));
    if (regenerate) void generate(count);
  }

  function cancelGeneration(): void {
    stopComputing();
    take(runEnded('本次生成已取消；请重新生成后再保存。'));
  }

  return { generate, applyInput, cancelGeneration, chooseCandidate: (index: number) => take(candidateChosen(index)) };
}
