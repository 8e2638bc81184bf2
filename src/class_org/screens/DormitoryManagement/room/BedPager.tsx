/*
 * Draws a previous and a next button around the page count and reports the wanted page through
 * `onChange`. It keeps no state: the caller holds the index and passes the resulting page back in.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { IconButton } from '#core/kit/Button.tsx';
import type { DormitoryBedPage } from '../../../model/dormitory/beds.ts';

/** Large rooms show eight frames at a time. `label` says whose beds: 301上一页床位. */
export function BedPager({
  page: { current, pages },
  labels,
  onChange,
}: {
  page: DormitoryBedPage;
  labels: [previous: string, next: string];
  /**
   * Gets an index counted from 0, though the text shows it from 1: on "2 / 3" the next button
   * sends 2. The disabled ends keep it between 0 and `pages` - 1.
   */
  onChange: (page: number) => void;
}) {
  // Callers can render it for a room of any size, as a single page needs no buttons.
  if (pages < 2) return null;
  const [previous, next] = labels;
  return (
    <span className="inline-flex items-center gap-1 text-ink-3 text-note print:hidden">
      <IconButton size="icon-sm" label={previous} disabled={current === 0} onClick={() => onChange(current - 1)}>
        <ChevronLeft />
      </IconButton>
      {current + 1} / {pages}
      <IconButton size="icon-sm" label={next} disabled={current === pages - 1} onClick={() => onChange(current + 1)}>
        <ChevronRight />
      </IconButton>
    </span>
  );
}
