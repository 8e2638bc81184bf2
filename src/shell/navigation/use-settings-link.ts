import { type Location, useLocation } from 'react-router';

/** What the history keeps of the open settings. */
export type SettingsRouteState = {
  /** The page under the window, which stays as it was. */
  backgroundLocation?: Location;
  activeGroupId?: string;
  /** A part of the group, for its panel to read. */
  activeSettingId?: string;
  /** The day that the part is asked about, and there for the selected class alone. */
  date?: string;
  teachingPanel?: string;
  openCreateOrganization?: boolean;
};

export function useSettingsState(): SettingsRouteState {
  return useLocation().state ?? {};
}

/**
 * Where a link to the settings leads: `<Link {...useSettingsLink({ activeGroupId: 'lists' })}>`. From a page they open
 * over it; within the window the link changes what it shows, and closing it still takes one press.
 */
export function useSettingsLink(target: Omit<SettingsRouteState, 'backgroundLocation'> = {}) {
  const location = useLocation();
  const isInside = location.pathname === '/settings';
  const backgroundLocation: Location | undefined = isInside ? location.state?.backgroundLocation : location;
  return { to: '/settings', replace: isInside, state: { ...target, backgroundLocation } satisfies SettingsRouteState };
}
