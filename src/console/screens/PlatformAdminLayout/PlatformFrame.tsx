/*
 * Fills the shared console frame with what belongs to this console: sidebar, search, names,
 * breadcrumb and the text for a page that fails. The search entries are built once at load, from
 * the routes that don't opt out of navigation.
 */
import { useLayoutEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import { DomainRegistry } from '#core/registries/domains.ts';
import { findRouteByPath, RouteRegistry } from '#core/registries/routes.ts';
import { ConsoleFrame } from '#shell/frame/ConsoleFrame.tsx';
import { FeatureSearch } from '#shell/search/FeatureSearch.tsx';
import { buildFeatureSearchEntries } from '#shell/search/feature-search.ts';
import { ConsoleSidebar } from './ConsoleSidebar.tsx';

export const SUBTITLE = '平台管理后台';

const searchEntries = buildFeatureSearchEntries(
  RouteRegistry.all.filter(({ navigation }) => navigation !== false),
  new Map(DomainRegistry.all.map(({ id, label }) => [id, label])),
  'platform-admin',
);

/**
 * The breadcrumb takes its label from the route that matches the path, with a general name where
 * none does.
 */
export function PlatformFrame() {
  const { pathname } = useLocation();
  useKeptScroll();
  return (
    <ConsoleFrame
      shell="platform-admin"
      navigationName="平台后台导航"
      subtitle={SUBTITLE}
      navigation={(onNavigate) => <ConsoleSidebar onNavigate={onNavigate} />}
      phoneTitle={['Kelvo 平台', SUBTITLE]}
      search={
        <FeatureSearch routes={searchEntries} placeholder="搜索后台功能" className="w-full max-w-112 max-md:hidden" />
      }
      memberNote="后台成员"
      nameless="后台成员"
      trail={
        <>
          平台后台
          <span aria-hidden="true" className="text-ink-3">
            /
          </span>
          <span aria-current="page" className="text-ink">
            {findRouteByPath(pathname)?.label ?? '管理后台'}
          </span>
        </>
      }
      failure={{ title: '平台后台页面出现异常', description: '请重新加载；其他运营模块仍可从左侧导航进入。' }}
    />
  );
}

/** While the frame is hidden the window has nothing to scroll: afterwards it stands where it stood. */
function useKeptScroll() {
  const top = useRef(0);
  // `Activity` runs the cleanup when it hides the frame and the effect again when it shows it,
  // while the ref survives both: left at 640, the page returns to 640. As a layout effect it
  // scrolls before the browser paints. On the first mount it goes to the top.
  useLayoutEffect(() => {
    window.scrollTo(0, top.current);
    return () => {
      top.current = window.scrollY;
    };
  }, []);
}
