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

export function countBehavior(
  counts: BehaviorCountMap,
  days: readonly string[],
  studentId: string,
  { id, aliases = [] }: Behavior,
): number {
  const ofStudent = days.map((day) => counts[day]?.[studentId] ?? {});
  return [id, ...aliases]
    .flatMap((name) => ofStudent.map((day) => day[name] ?? 0))
    .reduce((sum, count) => sum + count, 0);
}
