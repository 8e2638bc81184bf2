/*
 * Finds new seats for part of the class, either for the students the teacher selected or for those
 * around a conflict. The first way fixes everybody else for one generation run; the second tries
 * ever wider stages until one gives a feasible result. Both announce the work with a message and
 * afterwards exchange or remove it, provided it is still the one on the page. The draft can change
 * while they wait, so it is read again through `latest()`.
 */
import { runSeatingCandidates } from '../../../client/run-candidates.ts';
import { planRepair, repaired, repairInput } from '../../../model/conflict-repair.ts';
import {
  type DraftStep,
  isEditable,
  NO_SELECTION,
  rebuildDraftInput,
  refused,
  runProgressed,
} from '../../../model/seating-draft.ts';
import { freshSeed, locksToKeep } from '../../../model/solver-input.ts';
import { hardFixedSeats } from '../../../model/solver-records.ts';
import { useGeneration } from '../page/use-generation.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const REPAIRING = '正在从冲突学生开始逐步扩展修复范围…';

/** New seats for some; everybody else stays where they are. */
export function useRearranging() {
  const { latest, take, compute } = useSeatingWorkbench();
  const { applyInput } = useGeneration();

  /** Takes the message `text`, which says that the work is under way, off the page, and shows `then` in its place. */
  function sayInstead(text: string, then?: string): void {
    // The text itself serves as the mark: if something else has been said meanwhile, that newer
    // message is left alone.
    if (latest().adjustment?.text !== text) return;
    take((present) => ({ ...present, adjustment: then && !present.notice ? { text: then } : null }));
  }

  /** 局部重排所选 */
  async function rearrangeSelection(): Promise<void> {
    const draft = latest();
    const { result, selection } = draft;
    if (!result || !isEditable(draft) || selection.seatIds.length === 0) return;
    const selected = result.assignments.filter(({ seatId }) => selection.seatIds.includes(seatId));
    const input = rebuildDraftInput(draft); // a temporary lock may have ended since
    const locked = new Map(hardFixedSeats(input));
    // Of five selected students with one locked, four are movable. The locked one then counts
    // among those who stay, and the message names four.
    const movable = selected.filter(({ studentId }) => !locked.has(studentId));
    if (movable.length === 0) {
      const isEmpty = selected.length === 0;
      take(
        refused(isEmpty ? '所选座位没有学生，无法进行局部重排。' : '所选学生都已锁定；先解除座位锁定后才能局部重排。'),
      );
      return;
    }
    // Everybody not movable is pinned to the present seat for this run, which is what keeps them
    // in place.
    const staying = result.assignments
      .filter((one) => !movable.includes(one))
      .map(({ studentId, seatId }) => [studentId, seatId]);
    const arriving = applyInput(
      rebuildDraftInput(draft, {
        fixedSeats: locksToKeep(Object.fromEntries(staying), input),
        previousAssignments: result.assignments,
        seed: freshSeed(input.request.seed),
      }),
    );
    const text = `重排所选学生中的 ${movable.length} 人；其他学生保留原位。新排布只是草稿，保存并应用后才会成为正式座位表。`;
    take(saying(`正在${text}`));
    await arriving;
    // `draft` dates from before the wait, so the outcome is read afresh. Without a feasible result
    // no success is claimed, and the message just goes.
    sayInstead(`正在${text}`, latest().result?.status === 'feasible' ? `已${text}` : undefined);
  }

  /** 尝试最少移动冲突修复: first those move whom the conflicts concern, then ever more around them. */
  async function repairConflicts(): Promise<void> {
    const draft = latest();
    // Repair needs a result that is infeasible, and must not start while another calculation
    // reports progress.
    if (draft.result?.status !== 'infeasible' || draft.progress) return;
    const repair = planRepair(draft);
    if ('error' in repair) return take(refused(repair.error));
    const { stages } = repair;
    take(saying(REPAIRING));
    await compute(
      stages.length,
      async ({ signal, take: takeIfCurrent }) => {
        // Stages run one after another, not in parallel, since the first feasible one ends the
        // search and spares the wider ones.
        for (const [index, stage] of stages.entries()) {
          const input = repairInput(repair, stage, index);
          const [result] = await runSeatingCandidates(input, 1, { signal });
          takeIfCurrent(runProgressed({ completedCandidates: index + 1, totalCandidates: stages.length }));
          if (result?.status === 'feasible') return takeIfCurrent(repaired(repair, stage, input, result));
        }
        // Reached when every stage has been tried without a feasible result.
        takeIfCurrent(
          refused(`尝试了 ${stages.length} 个逐步扩大的范围仍未找到可行修复；请检查锁座、座位容量或调整冲突规则。`),
        );
      },
      '自动冲突修复失败，请调整规则后重试。',
    );
    // If the run ended without a message of its own, the one about work in progress would
    // otherwise remain.
    sayInstead(REPAIRING);
  }

  return { rearrangeSelection, repairConflicts };
}

/**
 * The selection is dropped along with the message, so callers must have read the selected seats
 * before.
 */
const saying =
  (text: string): DraftStep =>
  (draft) => ({ ...draft, selection: NO_SELECTION, adjustment: { text } });
