import * as z from 'zod/mini';
import { isRecord } from '#core/is-record.ts';

/** How often students showed a behavior: by day, student and behavior. */
export type BehaviorCountMap = Record<string, Record<string, Record<string, number>>>;

/** Reads such a map wherever it comes from: what is no day, and no whole number, is left out. */
export const behaviorCountMap = z.pipe(
  z.unknown(),
  z.transform(
    (value): BehaviorCountMap =>
      readParts(value, (ofDay, day) =>
        /^\d{4}-\d{2}-\d{2}$/.test(day)
          ? readParts(ofDay, (ofStudent) => readParts(ofStudent, (count) => (isCount(count) ? count : undefined)))
          : undefined,
      ),
  ),
);

const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0;

function readParts<Part>(value: unknown, read: (part: unknown, name: string) => Part | undefined) {
  const parts = Object.entries(isRecord(value) ? value : {}).map(([name, part]) => [name, read(part, name)] as const);
  return Object.fromEntries(parts.filter((entry): entry is [string, Part & {}] => entry[1] !== undefined));
}

export interface Behavior {
  id: string;
  name: string;
  /** Further ids under which it was counted. */
  aliases?: readonly string[];
}

/** The one that roll calls count too. */
export const LATENESS: Behavior = { id: 'attendance-late', name: '迟到' };

/** Every class counts these; its own come after them. */
export const defaultBehaviors: readonly Behavior[] = [
  LATENESS,
  { id: 'late-study-restroom', name: '晚修上厕所/打水', aliases: ['late-study-water'] },
  { id: 'talking', name: '讲话' },
  { id: 'discipline', name: '趴桌' },
  { id: 'leaving-seat', name: '离开座位走动' },
];

const countOf = (ofStudent: Record<string, number> | undefined, behaviorId: string): number =>
  (ofStudent && Object.hasOwn(ofStudent, behaviorId) && ofStudent[behaviorId]) || 0;

export function countBehavior(
  counts: BehaviorCountMap,
  days: readonly string[],
  studentId: string,
  { id, aliases = [] }: Behavior,
): number {
  return [id, ...aliases]
    .flatMap((name) => days.map((day) => countOf(counts[day]?.[studentId], name)))
    .reduce((sum, count) => sum + count, 0);
}

/** The same map with `count` more. */
export function withCount(
  counts: BehaviorCountMap,
  day: string,
  studentId: string,
  behaviorId: string,
  count: number,
): BehaviorCountMap {
  const ofStudent = counts[day]?.[studentId];
  const sum = countOf(ofStudent, behaviorId) + count;
  return { ...counts, [day]: { ...counts[day], [studentId]: { ...ofStudent, [behaviorId]: sum } } };
}
