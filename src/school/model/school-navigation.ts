/*
 * Holds the console's navigation as a fixed list of groups and reduces it to what one person finds
 * there. The list knows routes only by id; shownNavGroups resolves them through RouteRegistry, or
 * through a lookup that the caller passes, and pairs each route found with its icon. The result is
 * built anew, so the shared list stays as it is.
 */
import type { NavIconName } from '#core/registries/domains.ts';
import { type RouteDescriptor, RouteRegistry } from '#core/registries/routes.ts';

interface NavItem {
  routeId: string;
  icon: NavIconName;
  /**
   * Left out means that everybody sees the item; the type allows no explicit false.
   */
  managerOnly?: true;
}

interface NavGroup {
  label: string;
  items: NavItem[];
}

export const schoolAdminNavGroups: readonly NavGroup[] = [
  { label: '学校', items: [{ routeId: 'school.overview', icon: 'building' }] },
  {
    label: '通讯录',
    items: [
      { routeId: 'school.directory.members', icon: 'users' },
      { routeId: 'school.directory.departments', icon: 'folder-kanban' },
      { routeId: 'school.directory.invitations', icon: 'user-plus', managerOnly: true },
      { routeId: 'school.directory.sso', icon: 'shield', managerOnly: true },
      { routeId: 'school.directory.sync', icon: 'file-stack', managerOnly: true },
    ],
  },
  {
    label: '校务结构',
    items: [
      { routeId: 'school.academic.classes', icon: 'graduation-cap' },
      { routeId: 'school.academic.catalog', icon: 'book-open', managerOnly: true },
    ],
  },
  {
    label: '权限管理',
    items: [
      { routeId: 'school.access.admins', icon: 'contact-round', managerOnly: true },
      { routeId: 'school.access.roles', icon: 'list-todo', managerOnly: true },
    ],
  },
  {
    label: '管理',
    items: [
      { routeId: 'school.approvals', icon: 'clipboard', managerOnly: true },
      { routeId: 'school.security.audit', icon: 'scan-line', managerOnly: true },
      { routeId: 'school.reports', icon: 'chart', managerOnly: true },
      { routeId: 'school.settings', icon: 'settings', managerOnly: true },
    ],
  },
];

interface ShownGroup {
  label: string;
  items: { route: RouteDescriptor; icon: NavIconName }[];
}

/** What somebody finds in the console's navigation. A group without anything for her is left out. */
export function shownNavGroups(
  canManage: boolean,
  groups: readonly NavGroup[] = schoolAdminNavGroups,
  findRoute = (id: string) => RouteRegistry.get(id),
): ShownGroup[] {
  // Groups can be judged empty only after their items are resolved, so the filter comes last.
  return groups
    .map(({ label, items }) => ({
      label,
      items: items.flatMap(({ routeId, icon, managerOnly }) => {
        // An item kept from the user and an id without a route both become undefined, which
        // flatMap turns into no entry.
        const route = canManage || !managerOnly ? findRoute(routeId) : undefined;
        return route ? [{ route, icon }] : [];
      }),
    }))
    .filter(({ items }) => items.length > 0);
}
