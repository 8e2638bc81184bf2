/*
 * Turns an address and a workspace name into the trail of links that leads to the page.
 */
import { DomainRegistry } from '#core/registries/domains.ts';
import { findRouteByPath, listNavigationRoutes } from '#core/registries/routes.ts';

type BreadcrumbItem = { text: string; path: string };

/** Workspace, section, page; what repeats its neighbour is left out. */
export function breadcrumbItems(pathname: string, workspaceName: string): BreadcrumbItem[] {
  const route = findRouteByPath(pathname);
  const section = route && DomainRegistry.get(route.domainId)?.label;
  const sectionPath = (route && listNavigationRoutes(route.domainId)[0]?.path) ?? '/';
  // Empty texts go first, so that the comparison sees true neighbours. The last step points
  // whichever item then leads to '/': with a blank workspace name and an unknown path, that is
  // 当前页面.
  return [
    { text: workspaceName.trim(), path: '/' },
    { text: section ?? '', path: sectionPath },
    { text: route?.label ?? '当前页面', path: pathname },
  ]
    .filter((item) => item.text)
    .filter((item, index, items) => item.text !== items[index - 1]?.text)
    .map((item, index) => (index === 0 ? { ...item, path: '/' } : item));
}
