import { startTransition, useEffect, useState } from 'react';

/** As many rows as a large screen shows. */
const FIRST = 16;

/** A long list: first what the screen shows, and the rest in short steps while the page already answers. */
export function useGradually<Item>(items: readonly Item[]): readonly Item[] {
  const [isWhole, setWhole] = useState(false);
  useEffect(() => startTransition(() => setWhole(true)), []);
  return isWhole ? items : items.slice(0, FIRST);
}
