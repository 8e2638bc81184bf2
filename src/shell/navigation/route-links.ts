import { RouteRegistry, routeStatusLabel } from '#core/registries/routes.ts';

/** The path with the class in its query, so that the page opens for this class. */
export function withClassId(path: string, classId: string | null | undefined): string {
  if (!classId) return path;
  const [pathname = ''] = path.split('?', 1);
  const parameters = new URLSearchParams(path.slice(pathname.length));
  parameters.set('classId', classId);
  return `${pathname}?${parameters}`;
}

/** A word for a page that isn't fully open, none for one that is. */
export function routeStatusTag(routeId: string): string | undefined {
  const status = RouteRegistry.get(routeId)?.status ?? 'PLACEHOLDER';
  return status === 'LIVE' ? undefined : routeStatusLabel(status);
}

/** What a lesson needs at hand; the desktop app shows these as its dock. */
export const classroomDockRoutes = [
  'workbench.home',
  'class.roster',
  'tools.timetable',
  'tools.seating',
  'tools.random-picker',
  'tools.timer',
].flatMap((id) => {
  const route = RouteRegistry.get(id);
  const open = route?.status === 'LIVE' || route?.status === 'BETA';
  return route && open && route.navigation !== false && !route.requiresInvitationAccess ? [route] : [];
});
