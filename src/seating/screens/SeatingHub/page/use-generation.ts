/*
 * Computes seat arrangements and puts them into the draft. Generating reads profiles if the rules
 * need them, rebuilds the input with a fresh seed and passes it to applyInput, which stops earlier
 * work, stores the input and starts a run. The run reads its input from the latest draft, so an
 * input has to be taken before a run is started. Progress and candidates then reach the draft as
 * they arrive.
 */
import { useCallback } from 'react';
import { isGuestPreview } from '#core/guest/guest-preview.ts';
import { isAbortError, messageOf } from '#core/request/errors.ts';
import { runSeatingCandidates } from '../../../client/run-candidates.ts';
import { requestSeatingProfile } from '../../../client/seating-profile.ts';
import {
  candidateChosen,
  candidatesArrived,
  type GenerationProgress,
  inputApplied,
  rebuildDraftInput,
  runEnded,
  runProgressed,
  type SeatingDraft,
  type SeatingProfileState,
} from '../../../model/seating-draft.ts';
import { formerAssignments } from '../../../model/shown-plan.ts';
import { freshSeed, profilesOfClass, strategyWeightsFromToggles } from '../../../model/solver-input.ts';
import type { SeatAssignment, SeatingProfileSnapshot, SeatingSolverInput } from '../../../model/solver-records.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const FAILED = '座位方案生成失败，请重试。';
/** From which the teacher chooses after 生成座位. */
const PROPOSALS = 3;

/** New arrangements, and what an input has to do with them. */
export function useGeneration() {
  const { currentClass, latest, take, compute, stopComputing, begin, giveUp } = useSeatingWorkbench();

  /** Works out proposals for the draft's input. The present arrangement stays until they are there. */
  const run = useCallback(
    (count = 1) =>
      compute(
        count,
        async ({ signal, take: takeIfCurrent }) => {
          const onProgress = (progress: GenerationProgress) => takeIfCurrent(runProgressed(progress));
          // The input is read when the work starts, not when the callback is made. That lets run
          // keep its identity while the draft changes, which matters to the effects that have it
          // as a dependency.
          const candidates = await runSeatingCandidates(latest().input, count, { signal, onProgress });
          takeIfCurrent(candidatesArrived(candidates));
        },
        FAILED,
      ),
    [compute, latest],
  );

  /** Every change of room, rules or seed ends here. Settles when the new arrangement is there. */
  function applyInput(
    input: SeatingSolverInput,
    {
      regenerate = true,
      count = 1,
      keepUndo = false,
    }: { regenerate?: boolean; count?: number; keepUndo?: boolean } = {},
  ): Promise<void> {
    // A run still going works on the former input. It is stopped first so that its candidates
    // don't arrive on top of the new one.
    stopComputing();
    take(inputApplied(input, { regenerate, keepUndo }));
    return regenerate ? run(count) : Promise.resolve();
  }

  const setProfile = (kind: SeatingProfileState['kind'], message = '') =>
    take((draft) => ({ ...draft, profile: { kind, message } }));

  /** Null without profiles: the plan does without them then. Undefined when another request took its place. */
  async function readProfiles({
    input,
    algorithmRules,
  }: SeatingDraft): Promise<SeatingProfileSnapshot | null | undefined> {
    const areNeeded = algorithmRules.height || algorithmRules.vision || algorithmRules['peer-support'];
    if (!areNeeded || isGuestPreview()) {
      setProfile('idle');
      return null;
    }
    // A snapshot already in the input is used again without a request.
    if (input.profileSnapshot) return input.profileSnapshot;
    const signal = begin('profile');
    setProfile('loading');
    try {
      const snapshot = await requestSeatingProfile(currentClass.id, signal);
      // The answer can come in although the request was given up meanwhile, so the signal is
      // checked before the state is set to ready.
      if (signal.aborted) return undefined;
      const { studentsWithProfile, studentsTotal } = snapshot.coverage;
      setProfile('ready', `已安全读取 ${studentsWithProfile}/${studentsTotal} 名学生的排座画像。`);
      return profilesOfClass(snapshot, input.students);
    } catch (error) {
      if (signal.aborted || isAbortError(error)) return undefined;
      setProfile('error', messageOf(error, '画像授权失败，已使用基础排座策略。'));
      // A failed read doesn't stop the generation: null lets it go on without profiles, while the
      // message tells the teacher so.
      return null;
    }
  }

  /** 生成座位 */
  async function generate(): Promise<void> {
    // A save under way belongs to the arrangement that is about to be replaced, so it is given up
    // before anything else.
    giveUp('save');
    take((draft) =>
      draft.mode === 'function-room' ? { ...draft, deskEditMode: false, selectedDeskId: null, deskMessage: '' } : draft,
    );
    const profileSnapshot = await readProfiles(latest());
    // Only undefined ends it here. Null means going on without profiles, so a check for any falsy
    // value would break generating whenever they aren't needed.
    if (profileSnapshot === undefined) return;
    // Read again after the wait, because rules, weights or seats may have changed while the
    // profiles were loading.
    const draft = latest();
    const { algorithmRules, algorithmWeights } = draft;
    const input = rebuildDraftInput(draft, {
      profileSnapshot,
      seed: freshSeed(draft.input.request.seed),
      seatingRules: algorithmRules,
      strategyWeights: strategyWeightsFromToggles(algorithmRules, algorithmWeights),
      previousAssignments: planToChange(draft),
    });
    applyInput(input, { count: PROPOSALS });
  }

  return {
    run,
    generate,
    applyInput,
    cancelGeneration: () => {
      stopComputing();
      take(runEnded('本次生成已取消；请重新生成后再保存。'));
    },
    chooseCandidate: (index: number) => take(candidateChosen(index)),
  };
}

/** What the new plan is compared with: the plan in use, unless a rule wants as few changes as possible on the screen. */
function planToChange(draft: SeatingDraft): readonly SeatAssignment[] {
  const { customRules, result, viewingSaved } = draft;
  const isFromScreen = customRules.some(
    ({ condition }) => condition.kind === 'minimize-changes' && condition.parameters.baseline === 'current-assignment',
  );
  // The arrangement on the screen counts only if it is the draft's own and feasible. While a saved
  // version is viewed, or without a feasible result, the former assignments serve even if the rule
  // asks for the screen.
  return isFromScreen && !viewingSaved && result?.status === 'feasible' ? result.assignments : formerAssignments(draft);
}
