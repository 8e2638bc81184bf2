/*
 * Renders a domain as a button with its list of pages underneath. The open state belongs to the
 * caller: the button only reports a press through `onToggle`, and the chevron and the list follow
 * when `open` comes back changed. Pointing at the button or focusing it already preloads the first
 * page of the domain.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { classNames } from '#core/kit/class-names.ts';
import { Leaf } from '#core/kit/Leaf.tsx';
import type { NavDomain } from '#core/registries/domains.ts';
import type { RouteDescriptor } from '#core/registries/routes.ts';
import { preloadOnPointing } from './NavEntryLink.tsx';
import { NavEntryList } from './NavEntryList.tsx';
import { NavIcon } from './NavIcon.tsx';

/** A domain whose pages open below it, on a stem. */
export function DomainGroup({
  domain,
  routes,
  isCurrent,
  open,
  onToggle,
  onNavigate,
}: {
  domain: NavDomain;
  routes: readonly RouteDescriptor[];
  isCurrent: boolean;
  open: boolean;
  onToggle: () => void;
  onNavigate?: () => void;
}) {
  const Chevron = open ? ChevronDown : ChevronRight;
  // The list is not rendered while closed, so no link inside carries `aria-current` and the button
  // shows the leaf for a current domain. Once open, the active link matches the `group-has`
  // selector and the leaf moves down to that link.
  return (
    <div className="group/domain">
      <button
        type="button"
        aria-expanded={open}
        onClick={onToggle}
        {...preloadOnPointing(routes[0]?.component ?? '')}
        className={classNames(
          'flex h-10 w-full items-center gap-2.5 rounded-control px-2.5 text-left transition-colors hover:bg-sunken hover:text-ink max-lg:h-11',
          isCurrent && 'font-semibold text-ink',
        )}
      >
        <NavIcon name={domain.icon} />
        {domain.label}
        <span className="flex-1" />
        {/* It hangs at the current page's own entry where that is in sight. */}
        {isCurrent ? <Leaf className="size-2.5 group-has-[[aria-current=page]]/domain:hidden" /> : null}
        <Chevron aria-hidden="true" className="text-ink-3" />
      </button>
      {open ? (
        <div className="relative mt-0.5 mb-1.5 pl-7.5 before:absolute before:inset-y-0 before:left-4.5 before:w-px before:bg-line-strong">
          <NavEntryList routes={routes} place="stem" onNavigate={onNavigate} />
        </div>
      ) : null}
    </div>
  );
}
