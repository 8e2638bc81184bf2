import { useLocation, useSearchParams } from 'react-router';
import { OrganizationConsole } from '../OrganizationConsole/OrganizationConsole.tsx';
import type { ConsoleSection } from '../OrganizationConsole/sections.ts';
import { SchoolDirectoryPage } from './SchoolDirectoryPage.tsx';

const schoolOrganizationSections = new Map<string, ConsoleSection>([
  ['/school/overview', 'overview'],
  ['/school/directory/departments', 'departments'],
  ['/school/academic/classes', 'classes'],
  ['/school/access/roles', 'permissions'],
]);

/** The pages of a school's console that show its own records. */
export default function SchoolOrganizationPage() {
  const { pathname, key } = useLocation();
  const query = useSearchParams()[0].get('q') ?? '';
  // Whoever searches for the same name once more is shown it again.
  if (pathname === '/school/directory/members') return <SchoolDirectoryPage key={key} initialQuery={query} />;
  return <OrganizationConsole section={schoolOrganizationSections.get(pathname) ?? 'overview'} embedded />;
}
