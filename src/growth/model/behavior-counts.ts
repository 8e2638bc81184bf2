import * as z from 'zod/mini';

const recordOf = <Value extends z.core.$ZodType>(value: Value) => z.catch(z.record(z.string(), value), {});

/** How often students showed a behavior: by day, student and behavior. What doesn't fit is left out. */
export const behaviorCountMap = recordOf(recordOf(recordOf(z.catch(z.number(), 0))));
export type BehaviorCountMap = z.infer<typeof behaviorCountMap>;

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
