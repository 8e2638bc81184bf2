/*
 * Builds the console's navigation from the route registry. The sections are put together once,
 * when the module loads, and `ConsoleSidebar` only renders them, so a route registered after that
 * doesn't appear. The first section names its routes by id, while the others collect theirs by
 * subgroup.
 */
import { ChartColumn, Gauge, Shield } from 'lucide-react';
import type { ReactNode } from 'react';
import { type RouteDescriptor, RouteRegistry } from '#core/registries/routes.ts';
import { ConsoleNavLink } from '#shell/navigation/ConsoleNavLink.tsx';
import { NavIcon } from '#shell/navigation/NavIcon.tsx';

/**
 * Leaves out retired routes and those that opt out of navigation. `filter` returns a new array, so
 * that `sort` doesn't reorder the registry.
 */
const routesOf = (subgroup: string) =>
  RouteRegistry.all
    .filter((route) => route.shell === 'platform-admin' && route.subgroup === subgroup)
    .filter(({ navigation, status }) => navigation !== false && status !== 'RETIRED')
    .sort((a, b) => a.order - b.order);

/**
 * Keeps the order written here. An id that the registry doesn't know is dropped, but `navigation`
 * and `status` are not looked at, unlike in `routesOf`.
 */
const operation = ['platform.data.dashboard', 'platform.coupons', 'platform.content']
  .map((id) => RouteRegistry.get(id))
  .filter((route) => route !== undefined);

const sections: { label: string; icon?: ReactNode; routes: RouteDescriptor[]; withIcons?: true }[] = [
  { label: '运营管理', routes: operation, withIcons: true },
  { label: '数据分析', icon: <ChartColumn />, routes: routesOf('数据分析') },
  { label: '性能质量', icon: <Gauge />, routes: routesOf('性能质量') },
  { label: '平台管理', icon: <Shield />, routes: routesOf('平台管理') },
];

export function ConsoleSidebar({ onNavigate }: { onNavigate?: () => void }) {
  return (
    <nav aria-label="平台后台导航" className="text-ink-2">
      {sections.map(({ label, icon, routes, withIcons }) => (
        <section key={label} aria-label={label}>
          <h2 className="flex items-center gap-1.5 px-2.5 pt-3 pb-1 font-normal text-ink-3 text-note [&>svg]:size-3.5">
            {icon}
            {label}
          </h2>
          <ul>
            {routes.map((route) => (
              <li key={route.id}>
                <ConsoleNavLink
                  route={route}
                  icon={withIcons && <NavIcon name={route.icon} />}
                  badge={route.status === 'PLACEHOLDER' ? '待接入' : undefined}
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
