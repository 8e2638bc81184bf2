import { isFunctionalRoomLayout, PODIUM_SEAT_IDS } from './seat-grid.ts';
import type { SeatAssignment, SeatLayout, SeatNode } from './solver-records.ts';

// Which seats are near each other, where a seat lies in the room, and the orders that settle every tie.

const clampUnit = (value: number) => Math.min(Math.max(value, 0), 1);

/** Steps on the grid; one across a corner counts as one. */
const seatDistance = (a: SeatNode, b: SeatNode) => Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y));

/** Between seats beside an aisle lies more than one step. */
const areSideBySide = (a: SeatNode, b: SeatNode) =>
  a.row === b.row && Math.abs(a.column - b.column) === 1 && Math.abs(a.x - b.x) <= 1;

/** This is what "adjacent" means everywhere: side by side, and in a functional room also around one desk. */
export const areDeskMates = (a: SeatNode, b: SeatNode, room: Pick<SeatLayout, 'layoutVersionId'>): boolean =>
  a.seatId !== b.seatId &&
  (areSideBySide(a, b) || (a.groupId !== null && a.groupId === b.groupId && isFunctionalRoomLayout(room)));

export const withinSeatDistance = (a: SeatNode, b: SeatNode, distance = 1): boolean =>
  a.seatId !== b.seatId && Number.isFinite(distance) && seatDistance(a, b) <= distance;

/** The columns beside the podium, over which its two seats are drawn. */
function podiumSideColumns(width: number): { left: number; right: number } {
  const podium = width > 3 ? 2 : 1;
  const left = Math.max(1, Math.floor((width - podium - 2) / 2) + 1);
  return { left, right: Math.min(left + podium + 1, width) };
}

const podiumSide = ({ seatId }: SeatNode) =>
  seatId === PODIUM_SEAT_IDS.left ? 'left' : seatId === PODIUM_SEAT_IDS.right ? 'right' : undefined;

/**
 * The seats beside the podium are stored behind the last column. This puts them where the students sit: in front of the
 * first row.
 */
export function seatAsDrawn(seat: SeatNode, { seats, width }: SeatLayout): SeatNode {
  const side = podiumSide(seat);
  if (!side) return seat;
  const column = podiumSideColumns(width)[side];
  const below = seats.find((other) => other.column === column && !podiumSide(other));
  return { ...seat, x: below?.x ?? column - 1, y: -1 };
}

interface SeatPositionFeatures {
  frontness: number;
  backness: number;
  edgeProximity: number;
}

/** Each from 0 to 1. */
export function seatPositionFeatures(
  { row, column }: Pick<SeatNode, 'row' | 'column'>,
  { width, height }: Pick<SeatLayout, 'width' | 'height'>,
): SeatPositionFeatures {
  const back = clampUnit((row - 1) / Math.max(1, height - 1));
  const right = clampUnit((column - 1) / Math.max(1, width - 1));
  const toNearestEdge = Math.min(back, 1 - back, right, 1 - right);
  return { frontness: 1 - back, backness: back, edgeProximity: clampUnit(1 - 2 * toNearestEdge) };
}

export const rowBand = ({ frontness, backness }: SeatPositionFeatures) =>
  frontness >= 2 / 3 ? 'front' : backness >= 2 / 3 ? 'back' : 'middle';

export const edgeBand = ({ edgeProximity }: SeatPositionFeatures) => (edgeProximity >= 2 / 3 ? 'edge' : 'center');

export function describeSeatPosition(seat: SeatNode, layout: SeatLayout): string {
  const features = seatPositionFeatures(seat, layout);
  const inRows = { front: '前排', middle: '中排', back: '后排' }[rowBand(features)];
  const isCentral = features.edgeProximity < 1 / 3 + 1e-9; // 1 − 2 × ⅓ comes out a little above ⅓
  const beside = edgeBand(features) === 'edge' ? '靠边' : isCentral ? '居中' : '中间区域';
  return `${inRows} · ${beside}`;
}

/** 0 in the middle of the room, 1 in its outer rows and columns. */
export const seatPeripherality = (seat: SeatNode, layout: SeatLayout): number =>
  seatPositionFeatures(seat, layout).edgeProximity;

// Orders

const collator = new Intl.Collator('zh-CN');

/** One language for all: a plan must not depend on the teacher's computer. */
export const compareCollated = (a: string, b: string): number => collator.compare(a, b);
export const compareCodeUnits = (a: string, b: string): number => (a < b ? -1 : Number(a > b));

export const compareSeatsByGrid = (a: SeatNode, b: SeatNode): number =>
  a.row - b.row || a.column - b.column || compareCodeUnits(a.seatId, b.seatId);

/** The order within desks that stand together. */
export const compareSeatsByPosition = (a: SeatNode, b: SeatNode): number =>
  a.y - b.y || a.x - b.x || a.row - b.row || a.column - b.column || compareCollated(a.seatId, b.seatId);

/** As the search tries them: the seat of the first arrangement, then by lot. */
export function orderCandidateSeats(
  studentId: string,
  seats: readonly SeatNode[],
  greedyChoice: ReadonlyMap<string, string>,
  seatRank: ReadonlyMap<string, number>,
): SeatNode[] {
  const first = greedyChoice.get(studentId);
  const rank = ({ seatId }: SeatNode) => (seatId === first ? -1 : (seatRank.get(seatId) ?? 0));
  return [...seats].sort((a, b) => rank(a) - rank(b) || compareSeatsByGrid(a, b));
}

// Keys

export const unorderedPairKey = (a: string, b: string): string => (a < b ? `${a}::${b}` : `${b}::${a}`);

/** The same text for the same plan, however its list is ordered. */
export const assignmentKey = (assignments: readonly Pick<SeatAssignment, 'studentId' | 'seatId'>[]): string =>
  [...assignments]
    .sort((a, b) => compareCodeUnits(a.studentId, b.studentId))
    .map(({ studentId, seatId }) => `${studentId}:${seatId}`)
    .join('|');
