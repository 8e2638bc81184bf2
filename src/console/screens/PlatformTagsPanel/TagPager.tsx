/*
 * Steps through a list by offset and keeps no state: the parent owns the offset, and the buttons
 * propose another one through `onPage`.
 */
import { Button } from '#core/kit/Button.tsx';

/** No page begins further behind. */
const LAST_OFFSET = 1_000_000;

export function TagPager({
  label,
  offset,
  limit,
  hasMore,
  onPage,
}: {
  label: string;
  offset: number;
  limit: number;
  hasMore: boolean;
  onPage: (offset: number) => void;
}) {
  // With a limit of 20, offset 40 is page 3 and going back asks for 20; from offset 10 it asks for
  // 0, not -10.
  return (
    <nav aria-label={`${label}分页`} className="flex items-center justify-end gap-3 text-small">
      <Button
        variant="ghost"
        size="sm"
        aria-label={`${label}上一页`}
        disabled={offset === 0}
        onClick={() => onPage(Math.max(0, offset - limit))}
      >
        上一页
      </Button>
      第 {Math.floor(offset / limit) + 1} 页
      <Button
        variant="ghost"
        size="sm"
        aria-label={`${label}下一页`}
        disabled={!hasMore || offset + limit > LAST_OFFSET}
        onClick={() => onPage(offset + limit)}
      >
        下一页
      </Button>
    </nav>
  );
}
