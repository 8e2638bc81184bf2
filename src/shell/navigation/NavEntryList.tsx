import { Leaf } from '#core/kit/Leaf.tsx';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { NavEntryLink } from './NavEntryLink.tsx';
import { NavIcon } from './NavIcon.tsx';

type Props = {
  routes: readonly RouteDescriptor[];
  /** On a domain's stem the leaf of the current page hangs there, in a flyout it stands at the right end. */
  place: 'stem' | 'flyout';
  onNavigate?: () => void;
};

/** The pages of one domain, those of a subgroup together under its name. */
export function NavEntryList({ routes, place, onNavigate }: Props) {
  const subgroups = [...new Set(routes.map((route) => route.subgroup))];
  return subgroups.map((subgroup) => (
    <ul key={subgroup ?? ''} aria-label={subgroup}>
      {subgroup ? (
        <li aria-hidden="true" className="px-2.5 pt-2 pb-1 text-ink-3 text-note">
          {subgroup}
        </li>
      ) : null}
      {routes
        .filter((route) => route.subgroup === subgroup)
        .map((route) => (
          <li key={route.id}>
            <NavEntryLink
              route={route}
              onNavigate={onNavigate}
              className="group relative flex h-8.5 items-center gap-2.5 rounded-control px-2.5 transition-colors hover:bg-sunken hover:text-ink aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary max-lg:h-11"
            >
              <NavIcon name={route.icon} size={place === 'stem' ? 18 : 16} />
              {route.label}
              <Leaf
                className={
                  place === 'stem'
                    ? 'absolute -left-[17.5px] hidden size-3 group-aria-[current]:block'
                    : 'ml-auto hidden size-2.5 group-aria-[current]:block'
                }
              />
            </NavEntryLink>
          </li>
        ))}
    </ul>
  ));
}
