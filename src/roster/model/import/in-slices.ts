const LONGEST_MS = 10;

/** Maps a long list in short stretches: in between the page answers, and the signal can end it. */
export async function mapInSlices<Item, Result>(
  items: Iterable<Item>,
  map: (item: Item, index: number) => Result,
  signal?: AbortSignal,
): Promise<Result[]> {
  const results: Result[] = [];
  let until = performance.now() + LONGEST_MS;
  for (const item of items) {
    results.push(map(item, results.length));
    if (performance.now() < until) continue;
    await new Promise((resolve) => setTimeout(resolve));
    signal?.throwIfAborted();
    until = performance.now() + LONGEST_MS;
  }
  return results;
}
