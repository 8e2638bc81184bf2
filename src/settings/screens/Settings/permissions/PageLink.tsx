import { Link } from 'react-router';
import { buttonLook } from '#core/kit/Button.tsx';

/** Leads to a page of the workbench. */
export const PageLink = ({ to, children }: { to: string; children: string }) => (
  <Link to={to} className={buttonLook('secondary', 'sm')}>
    {children}
  </Link>
);
