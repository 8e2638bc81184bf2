/*
 * Builds the table that tells which page stands at each place of the data sections. The elements
 * are made once, when this module loads, but the code of a page is fetched only when its element
 * is first rendered. Until then the shared loading notice stands in. Pages that need a title or a
 * starting view get it here as fixed properties.
 */
import type { ComponentType, ReactElement } from 'react';
import { useNavigate } from 'react-router';
import { Spinner } from '#core/kit/Spinner.tsx';
import { lazy } from '#core/lazy.tsx';
import { pathOfView } from './sections.ts';

const loading = (
  <p role="status" className="flex items-center justify-center gap-2 p-12 text-ink-3 text-small">
    <Spinner />
    正在加载栏目…
  </p>
);

/** A page of its own module, fetched when it is first shown. */
export function panel<Properties extends object>(
  load: () => Promise<{ default: ComponentType<Properties> }>,
  properties: Properties,
): ReactElement {
  // Each call makes a new component type, so panel belongs at module level. Called during a
  // render, it would give React another type each time, and the page would be mounted again and
  // lose its state.
  const Panel = lazy<Properties>(async () => (await load()).default, loading);
  // The properties are fixed from here on; whatever changes later must come from hooks inside the
  // page.
  return <Panel {...properties} />;
}

/**
 * One element for three tabs of the platform section. They stay apart on screen because the frame
 * keys its content by place.
 */
const traffic = panel(() => import('../../analytics/screens/PlatformTrafficPage/PlatformTrafficPage.tsx'), {
  embedded: true,
});

/**
 * Shared by the retention tab of the platform section and the retention model of the behavior
 * section.
 */
const retention = panel(
  () => import('../../analytics/screens/PlatformBehaviorRetentionPage/PlatformBehaviorRetentionPage.tsx'),
  {},
);

/**
 * A function, because the two places that show this page differ in title. Each call makes its own
 * panel, while the module behind the import is loaded just once.
 */
const revenue = (title: string) =>
  panel(() => import('../../analytics/screens/PlatformRevenuePage/PlatformRevenuePage.tsx'), { title });

/** One view of the growth page; its link to the other one leads to the section that holds it. */
const growth = (properties: { title: string; initialView: 'overview' | 'locations' }) =>
  panel(async () => {
    // The page needs a callback that navigates, and useNavigate may only be called while a
    // component renders. So the loader wraps the page in a small component, and returns it in the
    // shape of a module with a default export, as panel expects.
    const { default: Page } = await import('../../analytics/screens/PlatformGrowthPage/PlatformGrowthPage.tsx');
    return {
      default: function GrowthPanel(shown: typeof properties) {
        const navigate = useNavigate();
        // The view locations leads to /admin/audience, any other to /admin/platform-data. These
        // addresses name no tab, so the links rely on basic and core being the first tabs of their
        // sections: those are the places that hold the two growth views.
        return <Page {...shown} sectionOnly onNavigateView={(view) => navigate(pathOfView(view))} />;
      },
    };
  }, properties);

/**
 * What each place of the data sections shows: a whole section by its name, as `dashboard`; a tab as `platform/directory`;
 * a model as `behavior/models-path`. A place without a line says that it opens soon.
 */
export const panels: Record<string, ReactElement> = {
  dashboard: panel(() => import('../../analytics/screens/PlatformTrafficPage/PlatformTrafficPage.tsx'), {}),
  'platform/realtime': traffic,
  'platform/visits': traffic,
  'platform/pages': traffic,
  'platform/core': growth({ title: '平台规模与趋势', initialView: 'overview' }),
  'platform/transactions': revenue('交易统计'),
  'platform/directory': panel(() => import('../PlatformUsersPage/PlatformUsersPage.tsx'), { title: '用户目录' }),
  business: revenue('经营分析'),
  'audience/basic': growth({ title: '用户地域与账号明细', initialView: 'locations' }),
  'audience/segments': panel(() => import('../PlatformUsersPage/PlatformUsersPage.tsx'), { title: '人群分析' }),
  'audience/tags': panel(() => import('../PlatformTagsPanel/PlatformTagsPanel.tsx'), {}),
  performance: panel(() => import('../../analytics/screens/PlatformPerformancePage/PlatformPerformancePage.tsx'), {}),
  experience: panel(() => import('../../analytics/screens/PlatformExperiencePage/PlatformExperiencePage.tsx'), {}),
  interfaces: panel(() => import('../../analytics/screens/PlatformInterfacesPage/PlatformInterfacesPage.tsx'), {}),
  javascript: panel(() => import('../../analytics/screens/PlatformErrorsPage/PlatformErrorsPage.tsx'), {
    title: 'JS 分析',
  }),
  logs: panel(() => import('../../analytics/screens/PlatformErrorLogsPage/PlatformErrorLogsPage.tsx'), {}),
  'behavior/models-events': panel(
    () => import('../../analytics/screens/PlatformFeatureUsagePage/PlatformFeatureUsagePage.tsx'),
    { title: '已接入功能事件' },
  ),
  'behavior/models-funnel': panel(
    () => import('../../analytics/screens/PlatformFunnelAnalysisPage/PlatformFunnelAnalysisPage.tsx'),
    {},
  ),
  'behavior/models-path': panel(
    () => import('../../analytics/screens/PlatformBehaviorPathsPage/PlatformBehaviorPathsPage.tsx'),
    {},
  ),
  'behavior/models-retention': retention,
  'behavior/presets': panel(
    () => import('../../analytics/screens/PlatformBehaviorPresets/PlatformBehaviorPresets.tsx'),
    {},
  ),
  'platform/retention': retention,
  topics: panel(() => import('../../analytics/screens/PlatformTopicsPage/PlatformTopicsPage.tsx'), {}),
};
