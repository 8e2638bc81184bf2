import { Link } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';
import { ComingPill, isPageOpen } from '../RegistryRows.tsx';

/** Leads to a page of the workbench, once that is there. */
export function PageLink({ to, children }: { to: string; children: string }) {
  if (isPageOpen(to)) {
    return (
      <Link to={to} className={buttonLook('secondary', 'sm')}>
        {children}
      </Link>
    );
  }
  return (
    <span className="inline-flex items-center gap-2 text-ink-3 text-small">
      {children}
      <ComingPill />
    </span>
  );
}
