import { classNames } from '#core/kit/class-names.ts';
import { NavEntryLink } from './NavEntryLink.tsx';
import { NavIcon } from './NavIcon.tsx';
import { classroomDockRoutes } from './route-links.ts';

/** Hidden in the browser. The desktop app shows it at the edge of the screen and styles it by these class names. */
export function ClassroomDock() {
  return (
    <nav aria-label="课堂快捷入口" data-desktop-classroom-dock hidden>
      <span className="desktop-dock-label">课堂工具</span>
      <div className="desktop-dock-items">
        {classroomDockRoutes.map((route) => (
          <NavEntryLink
            key={route.id}
            route={route}
            title={route.label}
            className={({ isActive }) => classNames('desktop-dock-item', isActive && 'is-active')}
          >
            <span className="desktop-dock-icon">
              <NavIcon name={route.icon} />
            </span>
            <span>{route.label.replace('课堂', '')}</span>
          </NavEntryLink>
        ))}
      </div>
    </nav>
  );
}
