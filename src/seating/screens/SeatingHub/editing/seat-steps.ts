import { locksFor } from '../../../model/class-settings.ts';
import { isTemporaryLockConstraint } from '../../../model/custom-rules.ts';
import { checkManualAssignment } from '../../../model/hard-rules.ts';
import {
  carryFixedSeats,
  dropSelectionOnSeat,
  type ManualAdjustmentResult,
  moveOrSwapLine,
  swapOrMoveSeat,
} from '../../../model/manual-adjustment.ts';
import { readableTexts } from '../../../model/readable-texts.ts';
import { seatNewcomers } from '../../../model/saved-plan.ts';
import {
  type DraftStep,
  isEditable,
  NO_SELECTION,
  rebuildDraftInput,
  refused,
  type SeatingDraft,
  type SeatSelection,
  seatsEdited,
  versionOpened,
} from '../../../model/seating-draft.ts';
import { eligibleStudentIds, fixedSeatMap, studentNames } from '../../../model/solver-input.ts';
import type { SeatAssignment, SeatLayout } from '../../../model/solver-records.ts';

// What the teacher does with students on the chart. Nothing happens while seats can't be moved.

export type Axis = 'row' | 'column';

const whileEditable =
  (step: DraftStep): DraftStep =>
  (draft) =>
    isEditable(draft) ? step(draft) : draft;

const seatedOn = ({ result }: SeatingDraft, seatId: string): SeatAssignment | undefined =>
  result?.assignments.find((one) => one.seatId === seatId);

const selecting =
  (selection: Partial<SeatSelection>, text?: string): DraftStep =>
  (draft) => ({
    ...draft,
    selection: { ...NO_SELECTION, ...selection },
    adjustment: text ? { text } : null,
    touched: true,
  });

/** Puts an arrangement in place when the rules allow it. Locks go along with their students. */
const moving =
  (arrange: (draft: SeatingDraft, present: readonly SeatAssignment[]) => ManualAdjustmentResult, words: MoveWords) =>
  (draft: SeatingDraft): SeatingDraft => {
    const present = draft.result?.assignments ?? [];
    const outcome = arrange(draft, present);
    if (!outcome.ok) return refused(outcome.message)(draft);
    const fixedSeats = fixedSeatMap(draft.input.request.constraints);
    const input = rebuildDraftInput(draft, { fixedSeats: carryFixedSeats(fixedSeats, present, outcome.assignments) });
    const [conflict] = checkManualAssignment(input, outcome.assignments);
    if (!conflict) return seatsEdited(input, outcome.assignments, `${words[outcome.kind]}，方案尚未保存。`)(draft);
    const readable = readableTexts({ ...input, customRules: draft.customRules });
    return refused(`不符合必须规则：${readable(conflict.reason)}`, '不符合必须规则。')(draft);
  };

type MoveWords = Record<'move' | 'swap', string>;
const ONE: MoveWords = { move: '已移动学生', swap: '已交换两名学生' };
const SEVERAL: MoveWords = { move: '已批量移动学生', swap: '已批量交换学生' };
const LINE: MoveWords = { move: '已整体移动行或列', swap: '已整体互换行或列' };

/**
 * The room with more seats than before: who has none takes one, and nobody else moves. Null when nobody waits for it, when
 * the arrangement could not be saved as it is, or when a rule speaks against it.
 */
export function newcomersSeated(draft: SeatingDraft, layout: SeatLayout): SeatingDraft | null {
  const { result, customRules, algorithmRules } = draft;
  if (!isEditable(draft) || !result || draft.notice !== null) return null;
  const room = { input: rebuildDraftInput(draft, { layout }), result };
  const studentIds = eligibleStudentIds(room.input.students, algorithmRules);
  const next = seatNewcomers(room, studentIds, { customRules, ...locksFor(layout, draft) });
  const { assignments } = next.result;
  const added = assignments.slice(result.assignments.length);
  if (added.length === 0 || checkManualAssignment(next.input, assignments).length > 0) return null;

  const namesOf = (ids: readonly string[]) => studentNames(next.input, ids);
  const left = next.unseated.length > 0 ? `${namesOf(next.unseated)}还没有座位。` : '';
  const text = `${namesOf(added.map(({ studentId }) => studentId))}已安排到空座。${left}`;
  // As if they had sat there from the start: what was moved before can still be taken back.
  const held = fixedSeatMap(next.input.request.constraints);
  const locks = Object.fromEntries(Object.entries(held).filter(([id]) => added.some((one) => one.studentId === id)));
  return {
    ...versionOpened(next.input, next.result, null, text)(draft),
    assignmentsMade: draft.assignmentsMade, // or the page could be left without a question, and they had no seat again
    undoStack: draft.undoStack.map((entry) => ({
      assignments: [...entry.assignments, ...added],
      fixedSeats: { ...entry.fixedSeats, ...locks },
    })),
  };
}

/** Whether a press would switch the seat on or off: nobody sits there, and nobody is picked to sit there. */
export const isRoomPress = (draft: SeatingDraft, seatId: string): boolean =>
  isEditable(draft) && !draft.selection.source && !isCollecting(draft) && !seatedOn(draft, seatId);

const isCollecting = ({ selection }: SeatingDraft) => selection.mode === 'source' || selection.seatIds.length > 0;

export const seatPressed = (seatId: string): DraftStep =>
  whileEditable((draft) => {
    const { source, seatIds } = draft.selection;
    const seated = seatedOn(draft, seatId);
    if (isCollecting(draft)) {
      if (!seated) return draft;
      const isSelected = seatIds.includes(seatId);
      const next = isSelected ? seatIds.filter((one) => one !== seatId) : [...seatIds, seatId];
      return selecting({ seatIds: next, mode: 'source' })(draft);
    }
    if (source?.seatId === seatId) return selecting({}, '已取消源座位选择。')(draft);
    if (source) {
      return moving(({ input }, present) => swapOrMoveSeat(input.layout, present, source.seatId, seatId), ONE)(draft);
    }
    if (!seated) return draft;
    const { studentId } = seated;
    const name = draft.input.students.find(({ id }) => id === studentId)?.displayName ?? '未知学生';
    return selecting({ source: { studentId, seatId } }, `已选择 ${name}，请点击目标座位。`)(draft);
  });

/** What a box was drawn around. */
export const seatsBoxed = (boxed: readonly string[]): DraftStep =>
  whileEditable((draft) => {
    const seatIds = boxed.filter((seatId) => seatedOn(draft, seatId));
    const text =
      seatIds.length > 0
        ? `已选中 ${seatIds.length} 名学生，拖动任意高亮学生到目标位置，即可整批交换。`
        : '框选范围内没有已安排学生。';
    return selecting({ seatIds, mode: 'source' }, text)(draft);
  });

export const collectingBegun: DraftStep = whileEditable(selecting({ mode: 'source' }));

/** A second line of the same kind changes places with the first. */
export const linePressed = (axis: Axis, index: number): DraftStep =>
  whileEditable((draft) => {
    const { line } = draft.selection;
    const [word, number] = axis === 'row' ? ['排', '行号'] : ['列', '列号'];
    if (line?.axis === axis && line.index !== index) return lineDropped(axis, line.index, index)(draft);
    if (line?.axis === axis) return selecting({}, `已取消整${word}选择。`)(draft);
    const seatIds = draft.input.layout.seats
      .filter((seat) => seat[axis] === index && seat.orientation !== 'left' && seat.orientation !== 'right')
      .map(({ seatId }) => seatId)
      .filter((seatId) => seatedOn(draft, seatId));
    const text = `已批量选中第 ${index} ${word}的 ${seatIds.length} 名学生，拖动高亮学生可整批交换，或点击另一个${number}整行列互换。`;
    return selecting({ line: { axis, index }, seatIds, mode: 'source' }, text)(draft);
  });

export const lineDropped = (axis: Axis, from: number, to: number): DraftStep =>
  whileEditable(moving(({ input }, present) => moveOrSwapLine(input.layout, present, axis, from, to), LINE));

/** The seats that are dragged are remembered here: what a drag carries can't be read before it is dropped. */
export const dragStarted = (seatId: string, group?: readonly string[]): DraftStep =>
  whileEditable((draft) => {
    const { selection } = draft;
    if (!seatedOn(draft, seatId)) return draft;
    const dragged = selection.seatIds.includes(seatId) ? (group ?? selection.seatIds) : [seatId];
    return { ...draft, selection: { ...selection, drag: { seatId, group: dragged } }, touched: true };
  });

export const dragEnded: DraftStep = (draft) =>
  draft.selection.drag ? { ...draft, selection: { ...draft.selection, drag: null } } : draft;

/** Without a drag of this page nothing happens: another tab has an R1C1 too. */
export const seatsDropped =
  (seatId: string): DraftStep =>
  (draft) => {
    const { drag } = draft.selection;
    const released = dragEnded(draft);
    if (!drag || drag.seatId === seatId) return released;
    const words = drag.group.length > 1 ? SEVERAL : ONE;
    return whileEditable(
      moving(
        ({ input }, present) => dropSelectionOnSeat(input.layout, present, drag.group, drag.seatId, seatId),
        words,
      ),
    )(released);
  };

/** The lock counts from the next plan on; nobody moves now. */
export const lockToggled = (seatId: string): DraftStep =>
  whileEditable((draft) => {
    const seated = seatedOn(draft, seatId);
    if (!seated || !draft.result) return draft;
    const { studentId, locked, source } = seated;
    // A temporary lock may have ended since.
    const { constraints, profileSnapshotId } = rebuildDraftInput(draft).request;
    const { [studentId]: fixedSeat, ...others } = fixedSeatMap(constraints);
    const isLocked = fixedSeat !== undefined || locked || source === 'fixed-seat';
    const isTemporary = constraints.some(
      (rule) =>
        isTemporaryLockConstraint(rule) && rule.type === 'fixed_seat' && rule.parameters.studentId === studentId,
    );
    if (isLocked && isTemporary) return refused('该学生由临时座位锁固定，请在“规则与策略”中解除。')(draft);

    const change: Pick<SeatAssignment, 'locked' | 'source'> = isLocked
      ? { locked: false, source: profileSnapshotId ? 'profile-aware-generator' : 'seeded-generator' }
      : { locked: true, source: 'fixed-seat' };
    const input = rebuildDraftInput(draft, { fixedSeats: isLocked ? others : { ...others, [studentId]: seatId } });
    const assignments = draft.result.assignments.map((one) => (one === seated ? { ...one, ...change } : one));
    const text = isLocked
      ? '已解除锁定，下一次生成会重新参与随机排座。'
      : '已锁定当前座位，下一次生成会保留该学生的位置。';
    return seatsEdited(input, assignments, text)(draft);
  });
