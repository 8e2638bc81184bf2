const STEP_MS = 50;
const MOST_IN_A_STEP = 20;

/** Does `work` in portions that each take only a moment: the embedded engine serves nobody else meanwhile. */
export async function inShortSteps<Item>(items: Item[], work: (some: Item[]) => Promise<unknown>) {
  let size = 1;
  for (let from = 0; from < items.length; ) {
    const began = performance.now();
    await work(items.slice(from, from + size));
    from += size;
    const wanted = (size * STEP_MS) / (performance.now() - began);
    size = Math.max(1, Math.min(Math.floor(wanted), size * 2, MOST_IN_A_STEP));
  }
}
