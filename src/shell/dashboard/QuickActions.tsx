/*
 * Shows the teacher's chosen tools as a grid of links, with a menu of checkboxes to change the
 * choice. The choice is a list of ids held in a preference. The grid resolves these ids to actions
 * and routes, while the menu walks quickActions itself and saves the list that toggleQuickAction
 * returns. No copy is kept in local state, so grid, counter and checkboxes follow the same
 * preference value.
 */
import { SlidersHorizontal } from 'lucide-react';
import { Link } from 'react-router';
import { IconButton } from '#core/kit/Button.tsx';
import { Menu, MenuCheckbox } from '#core/kit/Menu.tsx';
import { RouteRegistry } from '#core/registries/routes.ts';
import { NavIcon } from '../navigation/NavIcon.tsx';
import { routeStatusTag, withClassId } from '../navigation/route-links.ts';
import type { OwnerId } from '../preferences/browser-copies.ts';
import { usePreference } from '../preferences/use-preference.ts';
import { MOST_QUICK_ACTIONS, quickActions, toggleQuickAction } from './quick-actions.ts';

/** The tools that this teacher wants at hand, up to four. */
export function QuickActions({ ownerId, classId }: { ownerId: OwnerId; classId: string | undefined }) {
  const { value: chosen, loading, save } = usePreference(ownerId, 'personal.dashboard.quickActions');
  // Keeps the order of the chosen ids and drops, by an empty array, an id without an action or a
  // registered route. The menu counts chosen but the footer counts shown: with three ids, one of
  // them without a route, the menu says 3 and the footer 2.
  const shown = chosen.flatMap((id) => {
    const action = quickActions.find((one) => one.id === id);
    const route = action && RouteRegistry.get(action.routeId);
    return action && route ? [{ ...action, path: route.path }] : [];
  });
  return (
    <section aria-label="常用操作" className="flex h-full flex-col">
      <header className="flex items-center justify-between text-small">
        常用操作
        <Menu
          trigger={
            <IconButton label="自定义常用操作" size="icon-sm" className="-my-1 -mr-2 max-md:-my-2.5">
              <SlidersHorizontal className="size-3.5" />
            </IconButton>
          }
        >
          <p className="flex justify-between gap-4 px-2.5 py-1.5 text-ink-3 text-note">
            自定义常用操作
            <span>
              {chosen.length}/{MOST_QUICK_ACTIONS}
            </span>
          </p>
          {quickActions.map(({ id, title, icon, routeId }) => {
            // A ticked box stays enabled at the limit, so that one tool can be given up before
            // another is taken; only unticked boxes are locked then. While the preference loads,
            // all are locked, because a toggle is computed from chosen and would start from a list
            // not yet read.
            const isChosen = chosen.includes(id);
            return (
              <MenuCheckbox
                key={id}
                checked={isChosen}
                disabled={loading || (!isChosen && chosen.length >= MOST_QUICK_ACTIONS)}
                onChange={(wanted) => void save(toggleQuickAction(chosen, id, wanted))}
              >
                <span className="flex items-center gap-2">
                  <NavIcon name={icon} />
                  {title}
                  <StatusTag routeId={routeId} />
                </span>
              </MenuCheckbox>
            );
          })}
        </Menu>
      </header>
      {shown.length > 0 ? (
        <ul className="mt-1 grid flex-1 grid-cols-2 gap-1">
          {shown.map(({ id, title, icon, path, routeId }) => (
            <li key={id}>
              <Link
                to={withClassId(path, classId)}
                className="flex flex-col items-center gap-0.5 rounded-control py-1 text-ink text-note transition-colors hover:bg-sunken"
              >
                <NavIcon name={icon} size={20} />
                {title}
                <StatusTag routeId={routeId} />
              </Link>
            </li>
          ))}
        </ul>
      ) : (
        <p className="mt-2 flex-1 text-ink-3 text-note">可自定义快捷功能</p>
      )}
      <footer className="mt-1 flex justify-between text-ink-3 text-note">
        快捷直达通道<span>{shown.length} 项</span>
      </footer>
    </section>
  );
}

function StatusTag({ routeId }: { routeId: string }) {
  // A route without a status adds no element, so neither the menu row nor the link keeps room for
  // one.
  const status = routeStatusTag(routeId);
  return status ? <span className="text-ink-3 text-note">{status}</span> : null;
}
