import type { SeatingPlanRecord } from '#roster/contract/seating-plan.ts';
import { advanceCustomRuleExpiry, advanceTemporaryLockExpiry } from './custom-rules.ts';
import { completeRound, roundsInOrder } from './rotation-plans.ts';
import { SEAT_SNAPSHOT_LIMIT, type SeatSnapshot, withoutSnapshot, withSnapshot } from './seat-snapshots.ts';
import { type DraftStep, NO_SELECTION, type SeatingDraft, selectionCleared } from './seating-draft.ts';

// The plan in use and the snapshots: read, shown and saved.

/**
 * What the service has, or this browser remembers of it. Until the teacher begins to work it is shown. After that a newer
 * version that nobody asked for is not taken: the next save would replace a colleague's plan that she has never seen.
 */
export const planRead =
  (record: SeatingPlanRecord): DraftStep =>
  (draft) => {
    const { touched, currentPlan } = draft;
    if (touched && currentPlan.kind === 'ready') return draft;
    return {
      ...draft,
      currentPlan: { kind: 'ready', record },
      ...(!touched && { viewingSaved: record.plan !== null }),
    };
  };

/** After a conflict, and after a failed read: now the teacher knows of it. */
export const planReadAgain =
  (record: SeatingPlanRecord): DraftStep =>
  (draft) => {
    const next: SeatingDraft = { ...planRead(record)(draft), currentPlan: { kind: 'ready', record } };
    const wasConflict = draft.save.kind === 'error' && draft.save.status === 409;
    if (!wasConflict) return next;
    const text = `当前使用的座位表已是 v${record.version}，由其他人或在其他页面保存。再次“保存并应用”会替换它。`;
    return { ...next, save: { kind: 'idle' }, ...(!draft.viewingSaved && { adjustment: { text } }) };
  };

/** What a cached copy shows stays. */
export const planNotRead =
  (message: string, status?: number | null): DraftStep =>
  (draft) =>
    draft.currentPlan.kind === 'ready' ? draft : { ...draft, currentPlan: { kind: 'error', message, status } };

/** The plan in use, or back to the draft. */
export const savedShown =
  (on: boolean): DraftStep =>
  (draft) => ({
    ...selectionCleared(draft),
    viewingSaved: on,
    selectedSnapshotId: null,
    touched: true,
    edited: draft.edited || !on,
  });

export const snapshotShown =
  (selectedSnapshotId: string): DraftStep =>
  (draft) => ({ ...selectionCleared(draft), viewingSaved: true, selectedSnapshotId, touched: true });

export const snapshotDeleted =
  (id: string): DraftStep =>
  (draft) => ({
    ...draft,
    snapshots: withoutSnapshot(draft.snapshots, id),
    ...(draft.selectedSnapshotId === id && { selectedSnapshotId: null, viewingSaved: false }),
  });

/** Why a round that is shown can't be saved yet; null when it can, and for every other plan. */
export function roundRefusal({ rotationPreview, rotationPlans }: SeatingDraft): string | null {
  if (!rotationPreview) return null;
  const plan = rotationPlans.find(({ id }) => id === rotationPreview.planId);
  const rounds = plan ? roundsInOrder(plan) : [];
  const place = rounds.findIndex(({ id }) => id === rotationPreview.roundId);
  const isInTurn = place >= 0 && rounds.slice(0, place).every(({ completedSnapshotId }) => completedSnapshotId);
  return isInTurn ? null : '请先成功应用计划中更早的轮次，再保存这一轮。';
}

/** The service has confirmed it. `sent` is the draft as it was saved: rules that took part in it are used up by one. */
export const planSaved =
  (sent: SeatingDraft, record: SeatingPlanRecord, snapshot: SeatSnapshot): DraftStep =>
  (draft) => {
    const appliedIds = new Set(sent.input.request.constraints.map(({ id }) => id));
    const { rotationPreview: round } = sent;
    const name = sent.planName.trim();
    return {
      ...draft,
      currentPlan: { kind: 'ready', record },
      viewingSaved: true,
      selectedSnapshotId: null,
      savedPlanName: name,
      // The next plan is another one. What was typed meanwhile is meant for it.
      planName: draft.planName === sent.planName ? '' : draft.planName,
      snapshots: withSnapshot(draft.snapshots, snapshot, SEAT_SNAPSHOT_LIMIT),
      customRules: advanceCustomRuleExpiry(draft.customRules, snapshot.id, appliedIds),
      temporaryLocks: advanceTemporaryLockExpiry(draft.temporaryLocks, snapshot.id, appliedIds),
      rotationPlans: draft.rotationPlans.map((plan) =>
        plan.id === round?.planId ? completeRound(plan, round.roundId, snapshot.id) : plan,
      ),
      rotationPreview: null,
      assignmentsMade: sent.result?.assignments ?? [],
      undoStack: [],
      undoAside: [],
      selection: NO_SELECTION,
      adjustment: null,
      save: {
        kind: 'success',
        message: name ? `已保存“${name}”（版本 ${record.version}）。` : `已保存为座位快照（版本 ${record.version}）。`,
      },
    };
  };
