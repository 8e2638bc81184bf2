import { Leaf } from '#core/kit/Leaf.tsx';
import { StatusBadge } from '#core/kit/StatusBadge.tsx';
import { NavEntryLink } from '#shell/navigation/NavEntryLink.tsx';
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
            {items.map(({ route, icon }) => {
              const badge = searchStatusChip(route.status);
              return (
                <li key={route.id}>
                  <NavEntryLink
                    route={route}
                    onNavigate={onNavigate}
                    className="group flex h-9 items-center gap-2.5 rounded-control px-2.5 transition-colors hover:bg-sunken hover:text-ink aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary max-lg:h-11"
                  >
                    <NavIcon name={icon} />
                    {route.label}
                    {badge ? <StatusBadge className="ml-auto">{badge}</StatusBadge> : null}
                    <Leaf className="ml-auto hidden size-2.5 group-aria-[current]:block" />
                  </NavEntryLink>
                </li>
              );
            })}
          </ul>
        </section>
      ))}
    </nav>
  );
}
