/*
 * Turns the present address into one data section. An address of the old form is redirected, a
 * section with tabs goes to DataSectionFrame, and any other shows its single panel or a notice
 * that it opens soon.
 */
import { Link, Navigate, useLocation, useSearchParams } from 'react-router';
import { PageShell } from '#core/kit/PageShell.tsx';
import { StatusPanel } from '#core/kit/StatusPanel.tsx';
import { findRouteByPath } from '#core/registries/routes.ts';
import { DataSectionFrame } from './DataSectionFrame.tsx';
import { panels } from './panels.tsx';
import { SECTION_TABS, sectionAt } from './sections.ts';

/** Every data section of the console: which one is meant, and its page. */
export default function PlatformDataManagementPage() {
  const { pathname, hash } = useLocation();
  const [parameters] = useSearchParams();
  const target = sectionAt(findRouteByPath(pathname)?.id, parameters);
  // Happens when the registry knows neither the named section nor the dashboard.
  if (!target) return null;

  const { section, route, isOld } = target;
  if (isOld) {
    // The section moves from the query into the path, and the rest stays:
    // section=behavior&tab=models becomes /admin/behavior?tab=models. Replacing the history entry
    // keeps the back button from running into the redirect again.
    const rest = new URLSearchParams(parameters);
    rest.delete('section');
    return <Navigate to={{ pathname: route.path, search: rest.toString(), hash }} replace />;
  }
  // Sections with tabs must be caught first, since their panels are listed by place and not under
  // the bare section name.
  if (section in SECTION_TABS) {
    return <DataSectionFrame key={section} section={section} title={route.label} panels={panels} />;
  }
  return (
    <div key={section}>
      {panels[section] ?? (
        <PageShell title={route.label}>
          <StatusPanel title="即将开放" description="这一栏目正在建设中，开放后在这里查看。" />
        </PageShell>
      )}
      {section === 'business' ? (
        <Link to="/admin/coupons" className="mt-4 inline-block text-primary max-md:px-4">
          进入活动运营
        </Link>
      ) : null}
    </div>
  );
}
