import { useVirtualizer } from '@tanstack/react-virtual';
import { useCallback, useRef } from 'react';
import { chainWheel } from './chain-wheel-scroll.ts';
import { usePrinting } from './use-printing.ts';

/**
 * Of the rows of a box that scrolls only those in view are drawn: a school has thousands. Paper gets them all. Rows of
 * different heights take `measure` as their ref, and their index as `data-index`.
 */
export function useRowsInView(count: number, rowHeight: number) {
  const scroller = useRef<HTMLDivElement>(null);
  const attachScroller = useCallback((element: HTMLDivElement | null) => {
    scroller.current = element;
    return chainWheel(element);
  }, []);
  const virtualizer = useVirtualizer({
    count,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight,
    overscan: 8,
  });
  const isPrinting = usePrinting();
  const items = virtualizer.getVirtualItems();
  const shared = { attachScroller, measure: virtualizer.measureElement };
  if (isPrinting) return { ...shared, indexes: Array.from({ length: count }, (_, index) => index), above: 0, below: 0 };
  return {
    ...shared,
    indexes: items.map(({ index }) => index),
    above: items[0]?.start ?? 0,
    below: virtualizer.getTotalSize() - (items.at(-1)?.end ?? 0),
  };
}

/** Stands in a table for the rows `above` or `below`. */
export function RowGap({ height, columns }: { height: number; columns: number }) {
  if (height <= 0) return null;
  return (
    <tr>
      <td colSpan={columns} className="border-0! p-0!" style={{ height }} />
    </tr>
  );
}
