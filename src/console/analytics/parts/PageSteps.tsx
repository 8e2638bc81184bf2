/*
 * Steps through a list by offset. It holds no state: each press hands the new offset to the
 * caller, who passes it back in.
 */
import type { ReactNode } from 'react';
import { Button } from '#core/kit/Button.tsx';

/** The pages beside this one, with its number or what `children` say between them. */
export function PageSteps({
  label,
  offset,
  limit,
  total,
  onChange,
  children = `第 ${Math.floor(offset / limit) + 1} 页`,
}: {
  label: string;
  /**
   * Must be above 0, because the page number divides by it.
   */
  offset: number;
  limit: number;
  total: number;
  onChange: (offset: number) => void;
  /**
   * When left out, offset 40 with limit 20 reads as page 3. That default uses `offset` and
   * `limit`, so it has to come after them in the destructuring.
   */
  children?: ReactNode;
}) {
  return (
    <nav aria-label={label} className="flex items-center justify-between gap-2">
      <Button
        variant="secondary"
        size="sm"
        disabled={offset === 0}
        onClick={() => onChange(Math.max(0, offset - limit))}
      >
        上一页
      </Button>
      <span aria-live="polite" className="text-ink-3 text-small">
        {children}
      </span>
      <Button variant="secondary" size="sm" disabled={offset + limit >= total} onClick={() => onChange(offset + limit)}>
        下一页
      </Button>
    </nav>
  );
}
