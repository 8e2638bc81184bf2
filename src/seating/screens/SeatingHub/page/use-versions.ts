/*
 * Handles what can be done with the plan in use and the saved snapshots: showing, renaming,
 * deleting, reloading and taking one up for editing. Changes go into the draft at once, while
 * storing them runs on without being awaited. Names still being typed wait in a map outside the
 * hook, so that they outlast a render or an unmount. Editing a version prepares the whole new
 * draft first and changes the present one only when nothing stands in the way.
 */
import { type KelvoApiError, messageOf } from '#core/request/errors.ts';
import { getSeatingPlan } from '#roster/client/seating-plan.ts';
import { readSeatingRuleMemory } from '../../../client/rule-memory.ts';
import { changeSeatSnapshots } from '../../../client/seat-snapshots.ts';
import { locksFor } from '../../../model/class-settings.ts';
import { checkManualAssignment } from '../../../model/hard-rules.ts';
import { planNotRead, planReadAgain, savedShown, snapshotDeleted, snapshotShown } from '../../../model/plan-steps.ts';
import { readableTexts } from '../../../model/readable-texts.ts';
import { listFunctionalRoomDesks } from '../../../model/room-desks.ts';
import { seatNewcomers, startEditFromSavedPlan } from '../../../model/saved-plan.ts';
import { isFunctionalRoomLayout } from '../../../model/seat-grid.ts';
import { withoutSnapshot, withSnapshotName } from '../../../model/seat-snapshots.ts';
import { refused, versionOpened } from '../../../model/seating-draft.ts';
import { planOnPage, shownRecord } from '../../../model/shown-plan.ts';
import { eligibleStudentIds, studentNames } from '../../../model/solver-input.ts';
import { mayReplaceEdits } from '../editing/may-replace-edits.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const TYPING_PAUSE_MS = 800;

/** Names that were typed and are not in the account yet, by snapshot. */
const typed = new Map<string, { timer: ReturnType<typeof setTimeout>; store: () => void }>();

function forgetTyped(id: string): void {
  clearTimeout(typed.get(id)?.timer);
  typed.delete(id);
}

/** The draft, the plan in use and the snapshots: one of them is shown. */
export function useVersions() {
  const { currentClass, ownerId, mayApply, latest, take, stopComputing } = useSeatingWorkbench();
  const classId = currentClass.id;

  /** Reports come with each letter: the account hears of the name when typing pauses or ends. */
  function renameSnapshot(id: string, name: string): void {
    const rename = (snapshots: Parameters<typeof withSnapshotName>[0]) => withSnapshotName(snapshots, id, name);
    take((draft) => ({ ...draft, snapshots: rename(draft.snapshots) }));
    // Each letter is stored here under no owner; the same change follows for the owner when the
    // pause is over.
    void changeSeatSnapshots(null, classId, rename);
    forgetTyped(id);
    // The entry is removed before storing, so the timer and the end of renaming can't both send
    // the name. Letters typed at 0, 300 and 600 ms lead to one store at about 1400 ms, with the
    // last name.
    const store = () => {
      forgetTyped(id);
      void changeSeatSnapshots(ownerId, classId, rename);
    };
    typed.set(id, { timer: setTimeout(store, TYPING_PAUSE_MS), store });
  }

  function deleteSnapshot(id: string): void {
    // A name still waiting would otherwise be sent after the snapshot is gone.
    forgetTyped(id);
    take(snapshotDeleted(id));
    void changeSeatSnapshots(ownerId, classId, (stored) => withoutSnapshot(stored, id));
  }

  async function reloadCurrentPlan(): Promise<void> {
    // Only a failed plan goes back to loading. One that is ready stays in place while it is read
    // again.
    if (latest().currentPlan.kind === 'error') take((draft) => ({ ...draft, currentPlan: { kind: 'loading' } }));
    try {
      take(planReadAgain(await getSeatingPlan(classId)));
    } catch (error) {
      const message = messageOf(error, '暂时无法读取当前座位方案。');
      take(planNotRead(message, (error as Partial<KelvoApiError>).status));
      // If the draft still has a ready plan after the failure, its plan state can't carry the
      // error, so the message is given as a refusal.
      if (latest().currentPlan.kind === 'ready') take(refused(`当前版本读取失败：${message}`));
    }
  }

  /** 基于此版本编辑 */
  function editShownVersion(): void {
    const draft = latest();
    const { customRules, algorithmRules } = draft;
    const saved = shownRecord(draft)?.plan;
    if (!saved || draft.save.kind === 'saving') return;
    const plan = planOnPage(saved, draft);
    // Asked before anything is changed: every return up to here and just below leaves the draft as
    // it was.
    if (!mayReplaceEdits(draft, plan.layout)) return;

    const settings = { customRules, ...locksFor(plan.layout, draft, readSeatingRuleMemory(classId)) };
    const studentIds = eligibleStudentIds(draft.input.students, algorithmRules);
    // The plan on the page can have another kind of room than the saved one, for instance a
    // functional room where an ordinary classroom was saved. Comparing both layouts finds that
    // out.
    const isOfOtherRoom = isFunctionalRoomLayout(saved.layout) !== isFunctionalRoomLayout(plan.layout);
    const start = startEditFromSavedPlan(draft.input, { plan }, new Set(studentIds), settings, isOfOtherRoom);
    if (!start) return;
    const { input, result, ...newcomers } = seatNewcomers(start, studentIds, settings);
    const { held, displaced, unseated } = newcomers;
    // Displaced students can be among the seated too. With seated A and B, and B displaced, only A
    // is announced as newly added.
    const seated = newcomers.seated.filter((id) => !displaced.includes(id));

    const [conflict] = checkManualAssignment(input, result.assignments);
    const reason = conflict && readableTexts({ ...input, customRules })(conflict.reason).replace(/。$/, '');
    // A conflict doesn't keep the version from opening. It becomes the draft's notice, which
    // blocks saving for as long as it is there.
    const notice = reason ? `此版本与当前限制规则不一致：${reason}。请调整规则后重新生成。` : null;
    const namesOf = (ids: string[]) => studentNames(input, ids);
    const text = [
      `已基于此版本开始编辑，排布保持不变${mayApply ? '；保存后才会更新当前使用的座位表' : ''}。`,
      held.length > 0 && `${namesOf(held)}已回到锁定的座位。`,
      displaced.length > 0 && `${namesOf(displaced)}锁定的座位在此版本中已有其他学生，已改坐空座，不再锁定。`,
      seated.length > 0 && `新加入的${namesOf(seated)}已安排到空座。`,
      unseated.length > 0 && `${namesOf(unseated)}还没有座位。`,
    ];
    // Stopped before the version is taken, so that a run still going doesn't put its candidates
    // over it.
    stopComputing();
    take((present) => ({ ...present, temporaryLocks: settings.temporaryLocks }));
    take(versionOpened(input, result, notice, text.filter(Boolean).join('')));
    if (draft.mode === 'function-room') {
      // Desk editing starts with the first desk of the opened layout, or with none selected if the
      // room has no desks.
      const [desk] = listFunctionalRoomDesks(input.layout);
      take((next) => ({ ...next, deskEditMode: true, selectedDeskId: desk?.id ?? null }));
    }
  }

  return {
    /** The plan in use, or back to the draft. */
    showSaved: (on: boolean) => take(savedShown(on)),
    selectSnapshot: (id: string) => take(snapshotShown(id)),
    renameSnapshot,
    // Stores a waiting name at once. If the pause has already stored it, there is no entry and
    // nothing happens.
    endRenaming: (id: string) => typed.get(id)?.store(),
    deleteSnapshot,
    setPlanName: (planName: string) => take((draft) => ({ ...draft, planName })),
    reloadCurrentPlan,
    editShownVersion,
  };
}
