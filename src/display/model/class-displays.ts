import type { DisplayDevice, ViewerToken } from '../contract/displays.ts';

/** What may show a class. */
export interface ClassDisplays {
  devices: DisplayDevice[];
  links: ViewerToken[];
}

export const NO_DISPLAYS: ClassDisplays = { devices: [], links: [] };

const oncePerId = <Row extends ViewerToken>(rows: readonly Row[]) => [
  ...new Map(rows.map((row) => [row.id, row])).values(),
];

/** The two lists of the service as one: a paired display stands in both, and shows as a display. */
export function splitDisplays(
  classId: string,
  tokens: readonly ViewerToken[],
  devices: readonly DisplayDevice[],
): ClassDisplays {
  const paired = oncePerId(
    devices.filter((device) => device.classGroupId === classId && device.sessionKind === 'DISPLAY_DEVICE'),
  );
  const links = tokens.filter(
    ({ id, classGroupId, sessionKind }) =>
      classGroupId === classId && sessionKind !== 'DISPLAY_DEVICE' && !paired.some((device) => device.id === id),
  );
  return { devices: paired, links: oncePerId(links) };
}

/** `now` is the service's. */
export const isInForce = ({ status, expiresAt }: Pick<ViewerToken, 'status' | 'expiresAt'>, now: number): boolean =>
  status === 'ACTIVE' && Date.parse(expiresAt) > now;
