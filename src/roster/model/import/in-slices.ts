const LONGEST_MS = 10;

/** Takes the steps of long work in short stretches: in between the page answers, and the signal can end it. */
export async function runInSlices<Result>(steps: Iterator<unknown, Result>, signal?: AbortSignal): Promise<Result> {
  let until = performance.now() + LONGEST_MS;
  let step = steps.next();
  while (!step.done) {
    if (performance.now() >= until) {
      await new Promise((resolve) => setTimeout(resolve));
      signal?.throwIfAborted();
      until = performance.now() + LONGEST_MS;
    }
    step = steps.next();
  }
  return step.value;
}

function* mapping<Item, Result>(items: Iterable<Item>, map: (item: Item, index: number) => Result) {
  const results: Result[] = [];
  for (const item of items) {
    results.push(map(item, results.length));
    yield;
  }
  return results;
}

/** Maps a long list so that the page stays usable. */
export const mapInSlices = <Item, Result>(
  items: Iterable<Item>,
  map: (item: Item, index: number) => Result,
  signal?: AbortSignal,
): Promise<Result[]> => runInSlices(mapping(items, map), signal);
