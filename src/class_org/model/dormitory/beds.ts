import { type BedAssignments, type DormitoryBedLevel, entryOf, isCapacity, isIndex } from './dormitory-settings.ts';

export const BED_LEVEL_LABELS: Record<DormitoryBedLevel, string> = { 1: '单层床', 2: '双层床', 3: '三层床' };
/** Of the beds of a frame, from the top. */
const BED_LEVEL_SUFFIXES: Record<DormitoryBedLevel, string> = { 1: '', 2: '上下', 3: '上中下' };

export function bedPositionLabel(level: number, bedLevel: DormitoryBedLevel): string {
  const suffix = BED_LEVEL_SUFFIXES[bedLevel][level];
  return suffix ? `${suffix}铺` : '床位';
}

const FRAMES_ON_A_PAGE = 8;

export interface DormitoryBedPage {
  current: number;
  pages: number;
  /** Of the beds in the room. */
  count: number;
  /** Left and right of the aisle in turn, each with its beds from the top; null where the room has none. */
  frames: (number | null)[][];
}

/** Every occupant has a bed, whatever the room is made for. */
export const bedCountOf = (capacity: number, occupantCount: number) =>
  Math.max(isCapacity(capacity) ? capacity : 1, occupantCount);

export function layoutBedPage(
  capacity: number,
  occupantCount: number,
  bedLevel: DormitoryBedLevel,
  page: number,
): DormitoryBedPage {
  const count = bedCountOf(capacity, occupantCount);
  const pageSize = FRAMES_ON_A_PAGE * bedLevel;
  const pages = Math.ceil(count / pageSize);
  const current = Math.min(Math.max(Math.floor(page), 0), pages - 1);
  const first = current * pageSize;
  return { current, pages, count, frames: framesOf(first, Math.min(first + pageSize, count), bedLevel, count) };
}

/** On paper no page is turned: the frames up to the last one in which somebody sleeps. */
export const framesOnPaper = (placement: ReadonlyMap<number, unknown>, bedLevel: DormitoryBedLevel, count: number) =>
  framesOf(0, Math.max(0, ...placement.keys()) + 1, bedLevel, count);

/** In whole rows, so that all beds from `first` up to `end` are there. */
function framesOf(first: number, end: number, bedLevel: DormitoryBedLevel, count: number): DormitoryBedPage['frames'] {
  const rowCount = Math.ceil((end - first) / (2 * bedLevel));
  return Array.from({ length: 2 * rowCount }, (_, frame) =>
    Array.from({ length: bedLevel }, (_, level) => {
      const bed = first + frame * bedLevel + level;
      return bed < count ? bed : null;
    }),
  );
}

/** Who sleeps in which bed: whoever has a saved one keeps it, the others fill the free ones in their order. */
export function placeOccupantsInBeds<Occupant extends { id: string }>(
  occupants: readonly Occupant[],
  saved: BedAssignments,
  bedCount: number,
): Map<number, Occupant> {
  const placement = new Map<number, Occupant>();
  const others: Occupant[] = [];
  for (const occupant of occupants) {
    const bed = entryOf(saved, occupant.id);
    if (isIndex(bed) && bed < bedCount && !placement.has(bed)) placement.set(bed, occupant);
    else others.push(occupant);
  }
  for (const occupant of others) placement.set(firstFreeBed(placement), occupant);
  return placement;
}

export function firstFreeBed(placement: ReadonlyMap<number, unknown>, excluded: readonly number[] = []): number {
  let bed = 0;
  while (placement.has(bed) || excluded.includes(bed)) bed += 1;
  return bed;
}

/** Everybody's bed after a student has moved to another one of the room, whose occupant takes theirs. Null: nothing moves. */
export function swapBedPlacement(
  placement: ReadonlyMap<number, { id: string }>,
  studentId: string,
  target: number,
): BedAssignments | null {
  const beds = [...placement].map(([bed, { id }]) => [id, bed] as const);
  const from = beds.find(([id]) => id === studentId)?.[1];
  if (from === undefined || !isIndex(target)) return null;
  return Object.fromEntries(
    beds.map(([id, bed]) => [id, id === studentId ? target : bed === target ? from : bed] as const),
  );
}

// Numbers of the frames

/** A frame that has a number loses it, another one gets the next. */
export function toggleBedNumber(order: readonly number[], frame: number): number[] {
  if (!isIndex(frame)) return [...order];
  return order.includes(frame) ? order.filter((numbered) => numbered !== frame) : [...order, frame];
}

/** 3号-上: frames without a number of their own follow the others as they stand. */
export function bedNumberLabel(bed: number, bedLevel: DormitoryBedLevel, order: readonly number[]): string {
  const frame = Math.floor(bed / bedLevel);
  const numbered = [...new Set(order.filter(isIndex))];
  const place = numbered.indexOf(frame);
  const before = numbered.filter((other) => other < frame).length;
  const number = place === -1 ? numbered.length + frame - before + 1 : place + 1;
  const suffix = BED_LEVEL_SUFFIXES[bedLevel][bed % bedLevel];
  return suffix ? `${number}号-${suffix}` : `${number}号`;
}

/** ① to ⑳, then plain digits. */
export const circledOrdinal = (number: number): string =>
  number >= 1 && number <= 20 ? String.fromCodePoint(0x2460 + number - 1) : String(number);
