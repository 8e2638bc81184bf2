/*
 * Creates, previews, moves, deletes and saves planned rotation rounds on top of the workbench
 * draft. A preview solves the open rounds one after another, feeding a forecast from each into the
 * next, and puts each result into the draft through roundShown. Saving goes through the ordinary
 * plan saving and is open only while canSaveRound holds. The handlers read latest() when called
 * and change the draft through steps given to take, so they don't depend on the draft of an older
 * render.
 */
import { randomUuidV4 } from '#core/random-uuid.ts';
import { messageOf } from '#core/request/errors.ts';
import { isValidCalendarDate } from '#shell/preferences/model/seating-rules.ts';
import { runSeatingCandidates } from '../../../client/run-candidates.ts';
import {
  buildRotationPlan,
  forecastAfterRound,
  inputForRound,
  isNextToSave,
  MAX_ROTATION_PLANS,
  nextRoundSeed,
  type RotationForecast,
  rescheduleRound,
  roundsInOrder,
} from '../../../model/rotation-plans.ts';
import { historyFromSnapshots } from '../../../model/seat-snapshots.ts';
import {
  candidatesArrived,
  type DraftStep,
  isBusy,
  previewEnded,
  type RotationPreview,
  refused,
  runProgressed,
  selectionCleared,
} from '../../../model/seating-draft.ts';
import { formerAssignments } from '../../../model/shown-plan.ts';
import { freshSeed } from '../../../model/solver-input.ts';
import { mayReplaceEdits } from '../editing/may-replace-edits.ts';
import { usePlanSaving } from '../page/use-plan-saving.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

interface NewPlan {
  name: string;
  firstDate: string;
  roundCount: number;
  intervalDays: number;
}

/** The rounds that are planned ahead. A plan changes nothing until one of its rounds is saved. */
export function useRotation() {
  const { draft, latest, take, compute } = useSeatingWorkbench();
  const { save } = usePlanSaving();

  const { rotationPreview: shown, rotationPlans, result } = draft;
  const shownPlan = rotationPlans.find(({ id }) => id === shown?.planId);
  // The preview must belong to a plan that still exists and be the next round to save. Both the
  // result stored with the preview and the draft's present result have to be feasible.
  const canSaveRound =
    shown !== null &&
    shownPlan !== undefined &&
    isNextToSave(shownPlan, shown.roundId) &&
    shown.result.status === 'feasible' &&
    result?.status === 'feasible' &&
    !isBusy(draft);

  function createPlan(plan: NewPlan): void {
    const { request } = latest().input;
    // Asked again at the moment of the call, since the form judged by the draft it was last drawn
    // with.
    if (latest().rotationPlans.length >= MAX_ROTATION_PLANS) return;
    // The first round has no previous seed and starts from the one in the request; later rounds
    // pass theirs on.
    const nextSeed = (previous?: number) => nextRoundSeed(freshSeed(previous ?? request.seed), previous);
    try {
      const made = buildRotationPlan({ ...plan, id: randomUuidV4(), searchBudget: request.searchBudget, nextSeed });
      take((present) => ({ ...present, rotationPlans: [made, ...present.rotationPlans] }));
    } catch (error) {
      // What buildRotationPlan throws becomes a message in the draft, and the list of plans stays
      // as it was.
      take(refused(messageOf(error, '无法创建轮换计划。')));
    }
  }

  /** Works out every open round up to this one, each as if those before it had been saved. */
  async function previewRound(planId: string, roundId: string): Promise<void> {
    const before = latest();
    const plan = before.rotationPlans.find(({ id }) => id === planId);
    const rounds = plan ? roundsInOrder(plan) : [];
    // -1 for an unknown plan or round, which the next line turns away together with a class that
    // has no ready plan.
    const target = rounds.findIndex(({ id }) => id === roundId);
    if (target < 0 || before.currentPlan.kind !== 'ready') return;
    const totalCandidates = target + 1;
    const upToTarget = rounds.slice(0, totalCandidates);
    // With nothing to work out the present arrangement stays, and so does why it can't be saved.
    if (upToTarget.every(({ completedSnapshotId }) => completedSnapshotId)) return take(refused('本轮已成功应用。'));
    if (!mayReplaceEdits(before)) return;
    // A preview on top of another keeps the draft from before the first one. Otherwise a second
    // preview would start from a forecast arrangement, and deleting the plan would bring that back
    // instead of the real one.
    const start = before.rotationPreview?.before ?? before;
    const baseInput = start.input;

    take((present) => ({ ...selectionCleared(present), save: { kind: 'idle' }, touched: true, edited: true }));
    await compute(
      totalCandidates,
      async ({ signal, take: takeIfCurrent }) => {
        // Stands in for what would have been saved so far. It lives only in this run, so the real
        // rules, locks and snapshots are not touched by it.
        let forecast: RotationForecast = {
          customRules: before.customRules,
          temporaryLocks: before.temporaryLocks,
          previousHistory: historyFromSnapshots(before.snapshots),
          previousAssignments: formerAssignments({ ...before, input: baseInput }),
        };
        for (const [position, round] of upToTarget.entries()) {
          // A completed round is part of the saved history already. With round 1 done and round 3
          // as target, rounds 2 and 3 are solved and progress reads 2/3, then 3/3.
          if (round.completedSnapshotId) continue;
          const input = inputForRound(baseInput, round, forecast);
          const [result] = await runSeatingCandidates(input, 1, { signal });
          if (!result) throw new Error('轮换计划没有返回可用结果。');
          takeIfCurrent(roundShown({ planId, roundId: round.id, before: start, input, result }));
          takeIfCurrent(runProgressed({ completedCandidates: position + 1, totalCandidates }));
          // Later rounds can't build on an infeasible one, so the run stops with that round on the
          // screen. The target itself may be infeasible; it is shown all the same but can't be
          // saved.
          if (position < target && result.status !== 'feasible') {
            const notice = `第 ${position + 1} 轮尚未生成可行方案；先处理本轮冲突，再预览后续轮次。`;
            takeIfCurrent((present) => ({ ...present, notice }));
            return;
          }
          forecast = forecastAfterRound(forecast, planId, round, input, result);
        }
      },
      '轮换计划预览失败。',
    );
  }

  /** Whatever was worked out for the old dates does not hold for the new ones. */
  function rescheduleRoundOf(planId: string, roundId: string, date: string): void {
    if (!isValidCalendarDate(date)) return;
    // Dropping the preview turns canSaveRound off until the round is previewed again. A preview of
    // another plan stays.
    take((present) => ({
      ...present,
      rotationPlans: present.rotationPlans.map((plan) =>
        plan.id === planId ? rescheduleRound(plan, roundId, date) : plan,
      ),
      rotationPreview: present.rotationPreview?.planId === planId ? null : present.rotationPreview,
    }));
  }

  /** With a round of it on the screen, the arrangement from before comes back. */
  function deletePlan(planId: string): void {
    const isShown = latest().rotationPreview?.planId === planId;
    // Asks only when the plan is on the screen, as only then the arrangement is replaced along
    // with it.
    if (isShown && !mayReplaceEdits(latest())) return;
    take((present) => ({
      ...(isShown ? previewEnded(present) : present),
      rotationPlans: present.rotationPlans.filter(({ id }) => id !== planId),
    }));
  }

  return {
    canSaveRound,
    createPlan,
    previewRound,
    rescheduleRound: rescheduleRoundOf,
    deletePlan,
    /** Only the round that is shown, once all before it are saved. */
    saveRound: (roundId: string) => (canSaveRound && shown.roundId === roundId ? save() : undefined),
  };
}

/**
 * candidatesArrived runs first and the fields after it win, so the draft shows the new result and
 * not a saved snapshot.
 */
const roundShown =
  (rotationPreview: RotationPreview): DraftStep =>
  (draft) => ({
    ...candidatesArrived([rotationPreview.result], rotationPreview.input)(draft),
    rotationPreview,
    viewingSaved: false,
    selectedSnapshotId: null,
  });
