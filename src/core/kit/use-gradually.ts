import { usePainted } from './use-painted.ts';
import { usePrinting } from './use-printing.ts';

/** As many rows as fit under the head of a page. */
const FIRST = 12;

/** A long list: first what the screen shows, and the rest in short steps while the page already answers. Paper gets it all. */
export function useGradually<Item>(items: readonly Item[]): readonly Item[] {
  const isPainted = usePainted();
  return usePrinting() || isPainted ? items : items.slice(0, FIRST);
}
