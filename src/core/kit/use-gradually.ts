import { usePainted } from './use-painted.ts';

/** As many rows as fit under the head of a page. */
const FIRST = 12;

/** A long list: first what the screen shows, and the rest in short steps while the page already answers. */
export function useGradually<Item>(items: readonly Item[]): readonly Item[] {
  return usePainted() ? items : items.slice(0, FIRST);
}
