import { setTimeout as pause } from 'node:timers/promises';

const STEP_MS = 30;
/** A statement is planned anew each time, which takes as long as the work for two. */
const FEWEST_IN_A_STEP = 2;
const MOST_IN_A_STEP = 20;

/** Does `work` in portions that each take only a moment: the embedded engine serves nobody else meanwhile. */
export async function inShortSteps<Item>(items: Item[], work: (some: Item[]) => Promise<unknown>) {
  let size = FEWEST_IN_A_STEP;
  for (let from = 0; from < items.length; ) {
    const began = performance.now();
    await work(items.slice(from, from + size));
    from += size;
    const took = performance.now() - began;
    // A request asks several things one after the other: without a rest each of them would wait for a step of its own.
    await pause(took);
    const wanted = Math.min(Math.floor((size * STEP_MS) / took), size * 2);
    size = Math.max(FEWEST_IN_A_STEP, Math.min(wanted, MOST_IN_A_STEP));
  }
}
