/*
 * Draws the navigation of the school console from the groups that shownNavGroups picks for
 * canManage. Each group becomes a section headed by its label, and each route in it a link with
 * its icon and a chip worked out from the route's status. Group labels serve as React keys, so
 * they must differ.
 */
import { ConsoleNavLink } from '#shell/navigation/ConsoleNavLink.tsx';
import { NavIcon } from '#shell/navigation/NavIcon.tsx';
import { searchStatusChip } from '#shell/search/feature-search.ts';
import { shownNavGroups } from '../../model/school-navigation.ts';

export function SchoolAdminNav({ canManage, onNavigate }: { canManage: boolean; onNavigate?: () => void }) {
  return (
    <nav aria-label="学校管理导航" className="text-ink-2">
      {shownNavGroups(canManage).map(({ label, items }) => (
        <section key={label} aria-label={label}>
          <h2 className="px-2.5 pt-3 pb-1 font-normal text-ink-3 text-note">{label}</h2>
          <ul>
            {items.map(({ route, icon }) => (
              <li key={route.id}>
                <ConsoleNavLink
                  route={route}
                  icon={<NavIcon name={icon} />}
                  badge={searchStatusChip(route.status)}
                  onNavigate={onNavigate}
                />
              </li>
            ))}
          </ul>
        </section>
      ))}
    </nav>
  );
}
