/*
 * Draws the way to the current page from the path, anew after each navigation. Earlier steps are
 * links, the last is plain text marked as the current page; narrower screens drop the links first,
 * then the whole trail.
 */
import { ChevronRight } from 'lucide-react';
import { Link, useLocation } from 'react-router';
import { breadcrumbItems } from './breadcrumb-items.ts';

export function Breadcrumb({ workspaceName }: { workspaceName: string }) {
  // The texts serve as React keys below, so they must differ within one trail.
  const items = breadcrumbItems(useLocation().pathname, workspaceName);
  return (
    <nav aria-label="当前位置" className="min-w-0 max-sm:hidden">
      <ol className="flex items-center gap-1.5 text-small">
        {items.map((item, index) =>
          index === items.length - 1 ? (
            <li key={item.text} aria-current="page" title={item.text} className="truncate text-ink">
              {item.text}
            </li>
          ) : (
            <li key={item.text} className="flex min-w-8 items-center gap-1.5 max-lg:hidden max-xl:first:hidden">
              <Link to={item.path} title={`前往${item.text}`} className="max-w-40 truncate hover:text-primary">
                {item.text}
              </Link>
              <ChevronRight aria-hidden="true" className="size-3.5 text-ink-3" />
            </li>
          ),
        )}
      </ol>
    </nav>
  );
}
