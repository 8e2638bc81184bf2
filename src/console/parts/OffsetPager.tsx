/*
 * Shows a total and two buttons that move an offset kept by the parent.
 */
import { Button } from '#core/kit/Button.tsx';

/** How many there are, and the way to the pages beside this one. */
export function OffsetPager({
  total,
  unit = '条',
  offset,
  onChange,
  size = 25,
}: {
  total: number;
  unit?: string;
  /**
   * Counts entries, not pages. With 60 entries and a size of 25, offset 50 is the last page, as 75
   * >= 60; going back from 10 stops at 0.
   */
  offset: number;
  onChange: (offset: number) => void;
  size?: number;
}) {
  return (
    <div className="flex items-center gap-2 text-ink-3 text-small">
      <span className="mr-auto">
        共 {total} {unit}
      </span>
      <Button
        variant="secondary"
        size="sm"
        disabled={offset === 0}
        onClick={() => onChange(Math.max(0, offset - size))}
      >
        上一页
      </Button>
      <Button variant="secondary" size="sm" disabled={offset + size >= total} onClick={() => onChange(offset + size)}>
        下一页
      </Button>
    </div>
  );
}
