/*
 * Each operation here turns a change made by hand into a new list of assignments or into a refusal
 * with a code and a message. The checks come first, then a map from old seat to new seat is
 * filled, and `moveAll` applies it to the whole list at once. A group drag takes two stages:
 * `planGroupDrop` shifts the selection to its targets, and `replaceSelection` carries out the
 * exchange. The lists passed in are left unchanged. `carryFixedSeats` stands apart and compares
 * the lists from before and after such a change.
 */
import { seatsById } from './input-lookups.ts';
import { compareCollated } from './seat-geometry.ts';
import type { SeatAssignment, SeatLayout, SeatNode } from './solver-records.ts';

// What the teacher moves by hand. Only seats change: `locked` and `source` stay with the student. Whether the rules allow
// the new arrangement is asked afterwards.

type RefusalCode =
  | 'source-seat-missing'
  | 'target-seat-missing'
  | 'source-inactive'
  | 'target-inactive'
  | 'source-empty'
  | 'duplicate-occupancy'
  | 'selection-empty'
  | 'selection-size-mismatch'
  | 'selection-overlap';

interface Refusal {
  ok: false;
  code: RefusalCode;
  message: string;
}
/**
 * `swap` means that students sat on both sides, `move` that one side was free.
 */
export type ManualAdjustmentResult = Refusal | { ok: true; kind: 'swap' | 'move'; assignments: SeatAssignment[] };
/**
 * The targets keep the order of the selected seats, because `replaceSelection` pairs the two lists
 * by position.
 */
export type GroupDropPlan = Refusal | { ok: true; targetSeatIds: string[] };

const refuse = (code: RefusalCode, message: string): Refusal => ({ ok: false, code, message });
const refuseDuplicates = () =>
  refuse('duplicate-occupancy', '当前方案存在重复占座，无法进行手动调整，请重新生成方案。');

/** The two seats beside the podium stand in no row and no column. */
const isRegular = ({ orientation }: SeatNode) => orientation !== 'left' && orientation !== 'right';

/**
 * A set drops repeats, so a smaller set means a student listed twice or a seat given twice. The
 * moves are keyed by seat: two students on one seat would both travel to the same new seat.
 */
const hasDuplicates = (assignments: readonly SeatAssignment[]) =>
  new Set(assignments.map(({ studentId }) => studentId)).size < assignments.length ||
  new Set(assignments.map(({ seatId }) => seatId)).size < assignments.length;

/** The whole list, with everybody on a seat of `moves` sent to where it leads. */
const moveAll = (
  kind: 'swap' | 'move',
  assignments: readonly SeatAssignment[],
  moves: ReadonlyMap<string, string>,
): ManualAdjustmentResult => ({
  ok: true,
  kind,
  assignments: assignments
    .map((one) => ({ ...one, seatId: moves.get(one.seatId) ?? one.seatId }))
    .sort((a, b) => compareCollated(a.studentId, b.studentId)),
});

/** To a free seat, or in exchange with whoever sits there. */
export function swapOrMoveSeat(
  layout: SeatLayout,
  assignments: readonly SeatAssignment[],
  sourceSeatId: string,
  targetSeatId: string,
): ManualAdjustmentResult {
  const [source, target] = [seatsById(layout).get(sourceSeatId), seatsById(layout).get(targetSeatId)];
  if (!source) return refuse('source-seat-missing', '源座位不在当前布局中，请重新选择。');
  if (!target) return refuse('target-seat-missing', '目标座位不在当前布局中，请重新选择。');
  if (!source.active) return refuse('source-inactive', '不可用座位不能作为源座位。');
  if (!target.active) return refuse('target-inactive', '不可用座位不能作为目标座位。');
  // Without this check an occupied seat dropped on itself would pass as a `swap` that changes
  // nothing.
  if (sourceSeatId === targetSeatId) return refuse('source-empty', '请选择不同的目标座位。');
  if (hasDuplicates(assignments)) return refuseDuplicates();
  const isTaken = (seatId: string) => assignments.some((one) => one.seatId === seatId);
  if (!isTaken(sourceSeatId)) return refuse('source-empty', '源座位没有已安排学生，请先选择已占用的座位。');
  // Both directions are entered even when the target is free; the way back then matches nobody.
  // `moveAll` looks up each student's old seat once, so the exchange needs no spare seat in
  // between.
  const moves = new Map([
    [sourceSeatId, targetSeatId],
    [targetSeatId, sourceSeatId],
  ]);
  return moveAll(isTaken(targetSeatId) ? 'swap' : 'move', assignments, moves);
}

/** Two whole rows or columns change places, seat by seat. Seats correspond by number: aisles play no part. */
export function moveOrSwapLine(
  layout: SeatLayout,
  assignments: readonly SeatAssignment[],
  axis: 'row' | 'column',
  sourceIndex: number,
  targetIndex: number,
): ManualAdjustmentResult {
  // Seats of two rows correspond by column, seats of two columns by row.
  const across = axis === 'row' ? 'column' : 'row';
  // Inactive seats stay in the line, so that a missing counterpart and an unusable one can be
  // refused with different codes.
  const lineOf = (index: number) =>
    new Map(layout.seats.filter((seat) => isRegular(seat) && seat[axis] === index).map((seat) => [seat[across], seat]));
  const [source, target] = [lineOf(sourceIndex), lineOf(targetIndex)];
  if (source.size === 0) return refuse('source-seat-missing', '源行或列不在当前布局中，请重新选择。');
  if (target.size === 0) return refuse('target-seat-missing', '目标行或列不在当前布局中，请重新选择。');
  if (sourceIndex === targetIndex) return refuse('source-empty', '请选择不同的目标行或列。');
  if (hasDuplicates(assignments)) return refuseDuplicates();

  const taken = new Set(assignments.map(({ seatId }) => seatId));
  const seatedIn = (line: ReadonlyMap<number, SeatNode>) =>
    [...line.values()].filter(({ seatId }) => taken.has(seatId));
  const [fromSource, fromTarget] = [seatedIn(source), seatedIn(target)];
  // One occupied line is enough. If only the target line has students, they move into the source
  // line.
  if (fromSource.length + fromTarget.length === 0) {
    return refuse('source-empty', '源行和目标行或列都没有已安排学生，请选择已占用的行或列。');
  }
  const moves = new Map<string, string>();
  // Only occupied seats need a counterpart. If row 1 has columns 1 to 3 and row 2 only 1 and 2,
  // the exchange works as long as the seat in row 1, column 3 is empty.
  for (const [seats, line, side, name] of [
    [fromSource, target, 'target', '目标'],
    [fromTarget, source, 'source', '源'],
  ] as const) {
    for (const seat of seats) {
      const counterpart = line.get(seat[across]);
      if (!counterpart) return refuse(`${side}-seat-missing`, `${name}行或列缺少对应座位，无法整体调整。`);
      if (!counterpart.active) return refuse(`${side}-inactive`, `${name}行或列的对应座位不可用，无法整体调整。`);
      moves.set(seat.seatId, counterpart.seatId);
    }
  }
  return moveAll(fromSource.length > 0 && fromTarget.length > 0 ? 'swap' : 'move', assignments, moves);
}

/** One after the other: whoever sits on a target takes the seat that is left for it. */
export function replaceSelection(
  layout: SeatLayout,
  assignments: readonly SeatAssignment[],
  sourceSeatIds: readonly string[],
  targetSeatIds: readonly string[],
): ManualAdjustmentResult {
  // Repeats go before the lists are compared and paired: sources a, a, b with targets c, d give a
  // to c and b to d.
  const [sources, targets] = [[...new Set(sourceSeatIds)], [...new Set(targetSeatIds)]];
  if (sources.length === 0 || targets.length === 0) {
    return refuse('selection-empty', '请先框选需要替换的学生和目标座位。');
  }
  if (sources.length !== targets.length) {
    return refuse('selection-size-mismatch', '源学生和目标座位数量必须一致，请重新框选。');
  }
  // A seat on both sides would get two entries, and the later one wins. Sources a, b with targets
  // b, c would end as a to b, b to c and c to b, which puts the students of a and c on one seat.
  if (targets.some((seatId) => sources.includes(seatId))) {
    return refuse('selection-overlap', '源学生和目标座位不能重叠，请重新框选。');
  }
  if (hasDuplicates(assignments)) return refuseDuplicates();
  const taken = new Set(assignments.map(({ seatId }) => seatId));
  if (!sources.every((seatId) => taken.has(seatId))) {
    return refuse('source-empty', '框选范围内存在空座位，请只选择已安排学生。');
  }
  // Sources are checked too, since an assignment can name a seat that the layout lacks or has
  // switched off. Both sides report the target codes.
  for (const seatId of [...sources, ...targets]) {
    const seat = seatsById(layout).get(seatId);
    if (!seat) return refuse('target-seat-missing', '选中的座位不在当前布局中，请重新框选。');
    if (!seat.active) return refuse('target-inactive', '选区包含不可用座位，请重新框选。');
  }
  const moves = new Map<string, string>();
  for (const [index, source] of sources.entries()) {
    // The lengths are equal by now, so the fallback only satisfies the type of an indexed read.
    const target = targets[index] ?? source;
    moves.set(source, target).set(target, source);
  }
  return moveAll(targets.some((seatId) => taken.has(seatId)) ? 'swap' : 'move', assignments, moves);
}

/** Where every selected seat lands when one of them is dragged onto another seat. */
export function planGroupDrop(
  layout: SeatLayout,
  selectedSeatIds: readonly string[],
  draggedSeatId: string,
  dropSeatId: string,
): GroupDropPlan {
  const [dragged, drop] = [seatsById(layout).get(draggedSeatId), seatsById(layout).get(dropSeatId)];
  // The shift is measured from the dragged seat, so that seat has to belong to the selection. This
  // also refuses an empty selection.
  if (!dragged || !drop || !selectedSeatIds.includes(draggedSeatId)) {
    return refuse('target-seat-missing', '请从高亮学生拖到有效目标座位。');
  }
  if (!drop.active || !isRegular(drop)) {
    return refuse('target-inactive', '批量交换目标不能是不可用座位或讲台侧座位。');
  }
  // Every seat is shifted by the same rows and columns. Dragging row 2, column 2 onto row 3,
  // column 5 adds 1 and 3, so row 2, column 3 lands on row 3, column 6. Only the seat dropped on
  // has been checked for being active; `replaceSelection` checks the others.
  const targets = selectedSeatIds.map((seatId) => {
    const seat = seatsById(layout).get(seatId);
    if (!seat || !isRegular(seat)) return undefined;
    const [row, column] = [seat.row + drop.row - dragged.row, seat.column + drop.column - dragged.column];
    return layout.seats.find((other) => isRegular(other) && other.row === row && other.column === column)?.seatId;
  });
  // A single seat without a landing place shortens this list, and the whole drop is refused.
  const targetSeatIds = targets.filter((seatId) => seatId !== undefined);
  return targetSeatIds.length === targets.length
    ? { ok: true, targetSeatIds }
    : refuse('target-seat-missing', '整组选区超出可用排布，请拖到能容纳全部选中学生的位置。');
}

/** A drag of one seat is a selection of one. */
export function dropSelectionOnSeat(
  layout: SeatLayout,
  assignments: readonly SeatAssignment[],
  selectedSeatIds: readonly string[],
  draggedSeatId: string,
  dropSeatId: string,
): ManualAdjustmentResult {
  const plan = planGroupDrop(layout, selectedSeatIds, draggedSeatId, dropSeatId);
  return plan.ok ? replaceSelection(layout, assignments, selectedSeatIds, plan.targetSeatIds) : plan;
}

/** Fixed seats, by student, as they stand after students were moved from them. */
export function carryFixedSeats(
  fixedSeats: Readonly<Record<string, string>>,
  before: readonly SeatAssignment[],
  after: readonly SeatAssignment[],
): Record<string, string> {
  const [seatBefore, seatAfter] = [before, after].map(
    (assignments) => new Map(assignments.map(({ studentId, seatId }) => [studentId, seatId])),
  );
  return Object.fromEntries(
    Object.entries(fixedSeats).map(([studentId, seatId]) => {
      // Only a student who sat on the fixed seat takes the lock along: fixed on R1C1, there before
      // and on R1C3 after gives R1C3. Anyone who sat elsewhere, or is absent from `after`, keeps
      // the old entry.
      const satThere = seatBefore?.get(studentId) === seatId;
      return [studentId, (satThere && seatAfter?.get(studentId)) || seatId];
    }),
  );
}
