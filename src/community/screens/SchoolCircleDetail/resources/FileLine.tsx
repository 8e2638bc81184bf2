import { FileText } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CircleResourceFile } from '../../../contract/circle-resources.ts';
import { resourceSize } from '../../../model/resource-texts.ts';

/** An attachment by name and size, with what can be done with it. */
export function FileLine({
  file: { name, size },
  href,
  children,
}: {
  file: CircleResourceFile;
  /** Makes the name a link that saves the file. */
  href?: string;
  children?: ReactNode;
}) {
  return (
    <li className="flex min-h-9 flex-wrap items-center gap-x-3 max-md:min-h-11">
      <span className="flex min-w-0 flex-1 items-baseline gap-2">
        <FileText aria-hidden="true" className="size-3.5 shrink-0 translate-y-0.5 text-ink-3" />
        {href ? (
          <a href={href} target="_blank" rel="noopener" className="text-primary wrap-anywhere">
            {name}
          </a>
        ) : (
          <span className="text-ink wrap-anywhere">{name}</span>
        )}
        <span className="shrink-0 text-ink-3 text-note">· {resourceSize(size)}</span>
      </span>
      {children}
    </li>
  );
}
