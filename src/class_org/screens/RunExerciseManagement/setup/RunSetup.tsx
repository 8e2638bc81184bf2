/*
 * Lays out the four settings cards in two columns on large screens and one below that, handing
 * each the same run object, so a change made in one card reaches the others through it.
 */
import type { RunExercise } from '../use-run-exercise.ts';
import { RunExemptions } from './RunExemptions.tsx';
import { RunLeaders } from './RunLeaders.tsx';
import { RunSchedule } from './RunSchedule.tsx';
import { RunScoreItems } from './RunScoreItems.tsx';

/** Every change is kept at once. */
export function RunSetup({ run }: { run: RunExercise }) {
  return (
    <section aria-label="跑操设置" className="grid items-start gap-4 max-md:gap-2 lg:grid-cols-2">
      <div className="flex flex-col gap-4 max-md:gap-2">
        <RunSchedule run={run} />
        <RunLeaders run={run} />
      </div>
      <div className="flex flex-col gap-4 max-md:gap-2">
        <RunExemptions run={run} />
        <RunScoreItems run={run} />
      </div>
    </section>
  );
}
