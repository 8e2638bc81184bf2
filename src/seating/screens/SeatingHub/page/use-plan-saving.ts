/*
 * Saves the draft's arrangement as the class's current plan and tells why that can't be done at
 * the moment. A save checks the latest draft, looks for rule conflicts, sends the plan with the
 * version it builds on, and then puts the new record and a snapshot of it into the draft. Failures
 * end in the draft's save state, from where the page can show them.
 */
import { isAbortError, type KelvoApiError, messageOf } from '#core/request/errors.ts';
import { onceSignedIn } from '#core/request/once-signed-in.ts';
import { trackUsage, trackUsageFailure } from '#core/telemetry/usage-events.ts';
import { createPlanSaver } from '../../../client/plan-saver.ts';
import { changeSeatSnapshots } from '../../../client/seat-snapshots.ts';
import { checkManualAssignment } from '../../../model/hard-rules.ts';
import { planSaved, roundRefusal } from '../../../model/plan-steps.ts';
import { readableTexts } from '../../../model/readable-texts.ts';
import { buildSeatingPlan } from '../../../model/saved-plan.ts';
import {
  createSeatSnapshot,
  SEAT_SNAPSHOT_LIMIT,
  type SeatSnapshot,
  withSnapshot,
} from '../../../model/seat-snapshots.ts';
import { isBusy, type SeatingDraft, type SeatingSaveState } from '../../../model/seating-draft.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

export interface PlanSaving {
  /** Why it can't be saved now; null when it can. */
  blockedReason: string | null;
  canSave: boolean;
  save(): Promise<void>;
}

const savePlan = createPlanSaver();

export function usePlanSaving(): PlanSaving {
  const { currentClass, ownerId, draft, latest, take, begin } = useSeatingWorkbench();
  const setSave = (save: SeatingSaveState) => take((present) => ({ ...present, save }));
  const refuse = (message: string) => setSave({ kind: 'error', message });

  async function save(): Promise<void> {
    // Held for the whole save: what was checked is what is sent and recorded, even if the draft
    // changes during the request.
    const sent = latest();
    const { input, result, currentPlan } = sent;
    // Checked on the latest draft, since canSave was worked out at the last render and may be
    // behind.
    if (!result || currentPlan.kind !== 'ready' || !isSavable(sent)) return;
    const [conflict] = checkManualAssignment(input, result.assignments);
    if (conflict) {
      const reason = readableTexts({ ...input, ...sent })(conflict.reason);
      // The reason loses its final 。 because the sentence around it goes on with its own.
      return refuse(`暂不能保存：${reason.replace(/。$/, '')}。请调整座位或对应的限制规则。`);
    }
    const refusal = roundRefusal(sent);
    if (refusal) return refuse(refusal);

    const classId = currentClass.id;
    const signal = begin('save');
    setSave({ kind: 'saving' });
    try {
      const expectedVersion = currentPlan.record.version;
      const record = await savePlan({ classId, expectedVersion, plan: buildSeatingPlan(input, result) }, signal);
      trackUsage('seating_saved');
      // A save given up meanwhile leaves the draft alone, even though the service has answered.
      if (signal.aborted || !record.plan) return;
      const snapshot = createSeatSnapshot(record as SeatSnapshot['record'], sent.planName);
      take(planSaved(sent, record, snapshot));
      // Not awaited: the save counts as done before the snapshot has been stored.
      void changeSeatSnapshots(ownerId, classId, (stored) => withSnapshot(stored, snapshot, SEAT_SNAPSHOT_LIMIT));
    } catch (error) {
      if (signal.aborted || isAbortError(error)) return;
      trackUsageFailure('seating_saved');
      const { status } = error as Partial<KelvoApiError>;
      const message =
        status === 409
          ? '座位方案版本冲突：本地未保存微调仍保留，请重新加载当前方案后处理。'
          : messageOf(error, '座位方案保存失败，请重试。');
      const failed = { kind: 'error', message, status } as const;
      setSave(failed);
      // Compared by identity: signing in clears this very failure, but not the state of a later
      // attempt.
      onceSignedIn(error, () => latest().save === failed && setSave({ kind: 'idle' }));
    }
  }

  return { blockedReason: blockedReasonOf(draft), canSave: isSavable(draft), save };
}

/**
 * A null reason alone is not enough. While a saved version is viewed there is no reason to show,
 * yet saving isn't possible.
 */
const isSavable = (draft: SeatingDraft): boolean =>
  !draft.viewingSaved && !isBusy(draft) && draft.result !== null && blockedReasonOf(draft) === null;

/**
 * The first match wins, so the order decides which message is seen: a notice comes before a
 * running generation, and that before a plan still loading.
 */
function blockedReasonOf({
  viewingSaved,
  notice,
  progress,
  profile,
  currentPlan,
  result,
}: SeatingDraft): string | null {
  if (viewingSaved) return null;
  if (notice) return notice;
  if (progress) return '正在生成座位，完成后可直接微调。';
  if (profile.kind === 'loading') return '正在读取排座资料，请稍候。';
  if (currentPlan.kind === 'loading') return '正在读取当前版本，完成后即可保存。';
  if (currentPlan.kind === 'error') return currentPlan.message;
  return result?.status === 'feasible' ? null : '请先生成可用方案，再微调并保存。';
}
