import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { isDemoBuild } from '#core/request/transport.ts';
import { markPathnameChanged } from './initial-page.ts';

/** Notes, before anybody is let in, that the page shown is no longer the one the browser loaded. */
export function InitialPathTracker() {
  const { pathname } = useLocation();
  useEffect(() => {
    if (!isDemoBuild) markPathnameChanged(pathname, '/workbench/');
  }, [pathname]);
  return null;
}
