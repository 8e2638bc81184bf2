import { ArrowRight, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';

/** Holds cards side by side. Each draws the line above and behind it; those at the edge lie under the sheet's own. */
export const cardGrid = 'grid grid-cols-[repeat(auto-fill,minmax(min(16rem,100%),1fr))]';
export const gridCell =
  '-mr-px flex min-w-0 flex-col border-line-strong border-t border-r border-dashed px-5 py-4 max-md:px-4';

/** Something to use, with its action at the foot. */
export function ResourceCard({
  icon: Icon,
  title,
  description,
  children,
}: {
  icon: LucideIcon;
  title: string;
  description: string;
  children?: ReactNode;
}) {
  return (
    <article aria-label={title} className={gridCell}>
      <h3 className="flex items-center gap-2 font-semibold text-ink">
        <Icon className="text-ink-3" />
        {title}
      </h3>
      <p className="mt-1 mb-3 text-small">{description}</p>
      {children ? <div className="mt-auto">{children}</div> : null}
    </article>
  );
}

/** Leads to another page of the workbench. */
export function ResourceLinkButton({ to, children }: { to: string; children: ReactNode }) {
  return (
    <Link to={to} className={buttonLook('secondary', 'sm')}>
      {children}
      <ArrowRight />
    </Link>
  );
}
