/*
 * Draws a labelled navigation with a link for each page; the caller decides through `isCurrent`
 * which one is marked.
 */
import { Link } from 'react-router';

/** Links that look like tabs; each names what stands behind it in the address. */
export function SubPages({
  label,
  pages,
}: {
  label: string;
  /**
   * `label` is also the React key, so two pages can't share one. `to` has no path, so a link stays
   * on the current one and replaces its whole query.
   */
  pages: readonly { label: string; to: { search: string }; isCurrent: boolean }[];
}) {
  return (
    <nav aria-label={label} className="flex gap-6 overflow-x-auto border-line border-b max-md:px-4">
      {pages.map((page) => (
        <Link
          key={page.label}
          to={page.to}
          aria-current={page.isCurrent ? 'page' : undefined}
          className="flex h-10 shrink-0 items-center border-transparent border-b-2 pt-0.5 text-ink-2 transition-colors hover:text-ink focus-visible:-outline-offset-2 aria-[current]:border-primary aria-[current]:font-semibold aria-[current]:text-ink max-md:h-11"
        >
          {page.label}
        </Link>
      ))}
    </nav>
  );
}
