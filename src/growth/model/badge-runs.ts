/**
 * What a badge is measured by: how long each unbroken row was, the present one last. A plain total is a single row. null:
 * there is nothing to judge by yet.
 */
export type BadgeRuns = readonly number[] | null;

/** The rows of days or weeks, one mark for each, the oldest first. After a miss the present row is 0. */
export function runsOf(marks: readonly boolean[]): number[] {
  const runs = [0];
  for (const isKept of marks) {
    if (isKept) runs.push((runs.pop() ?? 0) + 1);
    else if (runs.at(-1) !== 0) runs.push(0);
  }
  return runs;
}

export const timesReached = (runs: BadgeRuns, target: number) => runs?.filter((length) => length >= target).length ?? 0;
