import { runSeatingCandidates } from '../../../client/run-candidates.ts';
import { assignmentsUnderLocks, repairStages } from '../../../model/repair-stages.ts';
import {
  candidatesArrived,
  type DraftStep,
  isEditable,
  NO_SELECTION,
  rebuildDraftInput,
  refused,
  runProgressed,
} from '../../../model/seating-draft.ts';
import { formerAssignments } from '../../../model/shown-plan.ts';
import { fixedSeatMap, freshSeed } from '../../../model/solver-input.ts';
import type { SeatingConstraint, SeatingSolverInput } from '../../../model/solver-records.ts';
import { useGeneration } from '../page/use-generation.ts';
import { useSeatingWorkbench } from '../seating-workbench.ts';

const MOST_STAGES = 12;
const MOST_BUDGET = 5000;
const REPAIRING = '正在从冲突学生开始逐步扩展修复范围…';

/** New seats for some; everybody else stays where they are. */
export function useRearranging() {
  const { latest, take, compute } = useSeatingWorkbench();
  const { applyInput } = useGeneration();

  /** Afterwards nothing may say any more that it is under way. */
  function sayInstead(text: string, then?: string): void {
    if (latest().adjustment?.text !== text) return;
    take((present) => ({ ...present, adjustment: then && !present.notice ? { text: then } : null }));
  }

  /** 局部重排所选 */
  async function rearrangeSelection(): Promise<void> {
    const draft = latest();
    const { result, input, selection } = draft;
    if (!result || !isEditable(draft) || selection.seatIds.length === 0) return;
    const selected = result.assignments.filter(({ seatId }) => selection.seatIds.includes(seatId));
    const fixedSeats = fixedSeatMap(input.request.constraints);
    const movable = selected.filter(
      ({ studentId, locked, source }) => !locked && source !== 'fixed-seat' && !fixedSeats[studentId],
    );
    if (movable.length === 0) {
      const isEmpty = selected.length === 0;
      take(
        refused(isEmpty ? '所选座位没有学生，无法进行局部重排。' : '所选学生都已锁定；先解除座位锁定后才能局部重排。'),
      );
      return;
    }
    const staying = result.assignments.filter((one) => !movable.includes(one));
    const arriving = applyInput(
      rebuildDraftInput(draft, {
        fixedSeats: Object.fromEntries(staying.map(({ studentId, seatId }) => [studentId, seatId])),
        previousAssignments: result.assignments,
        seed: freshSeed(input.request.seed),
      }),
    );
    const text = `重排所选学生中的 ${movable.length} 人；其他学生保留原位。新排布只是草稿，保存并应用后才会成为正式座位表。`;
    take(saying(`正在${text}`));
    await arriving;
    sayInstead(`正在${text}`, latest().result?.status === 'feasible' ? `已${text}` : undefined);
  }

  /** 尝试最少移动冲突修复: from the plan in use, first those move whom the conflicts concern, then ever more around them. */
  async function repairConflicts(): Promise<void> {
    const draft = latest();
    const { input, result, progress } = draft;
    if (result?.status !== 'infeasible' || progress) return;
    const baseline = assignmentsUnderLocks(input, formerAssignments(draft));
    if (baseline.length === 0) {
      return take(refused('当前没有可参考的已保存座位，自动修复无法确定要保留哪些位置。'));
    }
    const { studentIds, seed, searchBudget } = input.request;
    const stages = repairStages(studentIds, baseline, input.layout.seats, result.conflicts ?? [], MOST_STAGES);
    if (stages.length === 0) {
      return take(refused('冲突涉及的学生都已锁定，无法自动移动；请先检查锁座和冲突规则。'));
    }
    take(saying(REPAIRING));
    await compute(
      stages.length,
      async ({ signal, take: takeIfCurrent }) => {
        for (const [index, { movableStudentIds, fixedSeats }] of stages.entries()) {
          const rebuilt = rebuildDraftInput(draft, {
            fixedSeats,
            previousAssignments: baseline,
            seed: freshSeed(seed + index),
            searchBudget: Math.min(MOST_BUDGET, searchBudget),
          });
          const stageInput = withFewChanges(rebuilt, movableStudentIds);
          const [repaired] = await runSeatingCandidates(stageInput, 1, { signal });
          takeIfCurrent(runProgressed({ completedCandidates: index + 1, totalCandidates: stages.length }));
          if (repaired?.status !== 'feasible') continue;
          const seatBefore = new Map(baseline.map(({ studentId, seatId }) => [studentId, seatId]));
          const changed = repaired.assignments.filter(
            ({ studentId, seatId }) => (seatBefore.get(studentId) ?? seatId) !== seatId,
          );
          takeIfCurrent((present) => ({
            ...candidatesArrived([repaired], stageInput)(present),
            viewingSaved: false,
            selectedSnapshotId: null,
            rotationPreview: null,
            save: { kind: 'idle' },
            touched: true,
            edited: true,
            adjustment: {
              text: `已生成修复草稿：解除 ${movableStudentIds.length} 人的位置固定，实际换座 ${changed.length} 人。检查后点击“保存并应用”才会写入班级座位表。`,
            },
          }));
          return;
        }
        takeIfCurrent(
          refused(`尝试了 ${stages.length} 个逐步扩大的范围仍未找到可行修复；请检查锁座、座位容量或调整冲突规则。`),
        );
      },
      '自动冲突修复失败，请调整规则后重试。',
    );
    sayInstead(REPAIRING);
  }

  return { rearrangeSelection, repairConflicts };
}

const saying =
  (text: string): DraftStep =>
  (draft) => ({ ...draft, selection: NO_SELECTION, adjustment: { text } });

function withFewChanges(input: SeatingSolverInput, studentIds: string[]): SeatingSolverInput {
  const fewChanges: SeatingConstraint = {
    id: 'automatic-conflict-repair:minimize-changes',
    type: 'minimize_changes',
    strength: 'soft',
    weight: 1.5,
    parameters: { studentIds },
    enabled: true,
    source: 'system',
  };
  return { ...input, request: { ...input.request, constraints: [...input.request.constraints, fewChanges] } };
}
