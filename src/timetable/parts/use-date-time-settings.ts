import { useLocation } from 'react-router';
import { pages } from '#shell/pages.ts';

/** Where days and times are set: over the page shown. Null as long as the settings are not open. */
export function useDateTimeSettings(activeSettingId?: 'datetime.timetable-display') {
  const backgroundLocation = useLocation();
  const state = { backgroundLocation, activeGroupId: 'datetime', ...(activeSettingId && { activeSettingId }) };
  return 'settings' in pages ? { to: '/settings', state } : null;
}
