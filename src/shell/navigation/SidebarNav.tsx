/*
 * Draws the navigation from the registered domains and their routes, in a wide form and an icon
 * column. The address decides which domain is current, and the invitation right decides which
 * pages are listed. Each domain then becomes a single link, a flyout or a group, depending on how
 * many pages are left and whether the column is compact. Which groups are open is kept in state
 * here and written out on each toggle.
 */
import { useState } from 'react';
import { useLocation } from 'react-router';
import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import { DomainRegistry, type NavDomain } from '#core/registries/domains.ts';
import { findRouteByPath, listNavigationRoutes, type RouteDescriptor } from '#core/registries/routes.ts';
import { DomainFlyout } from './DomainFlyout.tsx';
import { DomainGroup } from './DomainGroup.tsx';
import { readExpandedDomains, writeExpandedDomains } from './expanded-domains.ts';
import { NavEntryLink } from './NavEntryLink.tsx';
import { NavIcon } from './NavIcon.tsx';

/**
 * Copied first, because `sort` reorders in place and would change the registry's own array.
 */
const domains = [...DomainRegistry.all].sort((a, b) => a.order - b.order);
const domainIds = domains.map((domain) => domain.id);

type Props = {
  /** The icon column of the collapsed sidebar. */
  compact?: boolean;
  canInviteTeachers?: boolean;
  onNavigate?: () => void;
};

export function SidebarNav({ compact = false, canInviteTeachers = false, onNavigate }: Props) {
  const { pathname } = useLocation();
  // An address without a route counts as the workbench, so one domain is still taken as current.
  const currentDomainId = findRouteByPath(pathname)?.domainId ?? 'workbench';
  const [expanded, setExpanded] = useState(() => readExpandedDomains(domainIds, currentDomainId));

  function toggle(id: string): void {
    // A new set, since changing the old one in place would alter state that React still holds.
    const ids = new Set(expanded.ids);
    // `delete` answers false when the id was absent, which is the case where it has to be added.
    if (!ids.delete(id)) ids.add(id);
    setExpanded({ ids, persisted: true });
    writeExpandedDomains(ids);
  }

  return (
    <nav aria-label="功能导航" className="flex flex-col gap-0.5">
      {domains.map((domain) => {
        // Filtering comes before counting: a domain with two pages, one of them needing invitation
        // access, is a group for those who may invite and a plain link for everyone else. If no
        // page is left, the domain is not drawn.
        const routes = listNavigationRoutes(domain.id).filter(
          (route) => canInviteTeachers || !route.requiresInvitationAccess,
        );
        const [first] = routes;
        if (!first) return null;
        const isCurrent = domain.id === currentDomainId;
        if (domain.id === 'workbench' || routes.length === 1) {
          return <DomainLink key={domain.id} domain={domain} route={first} compact={compact} onNavigate={onNavigate} />;
        }
        const shared = { domain, routes, isCurrent, onNavigate };
        if (compact) return <DomainFlyout key={domain.id} {...shared} />;
        // As long as nothing is persisted, the current domain is open even if its id is not in the
        // set, so the open group moves along with the page. After the first toggle only the set
        // counts.
        const open = expanded.ids.has(domain.id) || (!expanded.persisted && isCurrent);
        return <DomainGroup key={domain.id} {...shared} open={open} onToggle={() => toggle(domain.id)} />;
      })}
    </nav>
  );
}

/** A domain with a single page is that page's link. */
function DomainLink({
  domain,
  route,
  compact,
  onNavigate,
}: {
  domain: NavDomain;
  route: RouteDescriptor;
  compact: boolean;
  onNavigate?: () => void;
}) {
  // The compact form shows no text, so the title, which `NavEntryLink` also sets as the
  // aria-label, gives the link its name. In the wide form the visible label does that.
  return (
    <NavEntryLink
      route={route}
      title={compact ? route.label : undefined}
      onNavigate={onNavigate}
      className={classNames(
        'group relative flex items-center rounded-control transition-colors hover:bg-sunken hover:text-ink aria-[current]:bg-primary-soft aria-[current]:font-semibold aria-[current]:text-primary',
        compact ? 'h-11 w-13 justify-center' : 'h-10 gap-2.5 px-2.5 max-lg:h-11',
      )}
    >
      <NavIcon name={domain.icon} size={compact ? 20 : 18} />
      {compact ? null : route.label}
      <Leaf
        className={classNames(
          'hidden size-2.5 group-aria-[current]:block',
          compact ? 'absolute top-1 right-1' : 'ml-auto',
        )}
      />
    </NavEntryLink>
  );
}
