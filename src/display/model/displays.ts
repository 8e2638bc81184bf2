import { DEVICE_ONLINE_WINDOW_MS } from '../contract/displays.ts';

/** `now` is the service's: see `serviceNow`. A time ahead of it counts as online. */
export function isDeviceOnline(lastSeenAt: string | null | undefined, now = Date.now()): boolean {
  return now - Date.parse(lastSeenAt ?? '') < DEVICE_ONLINE_WINDOW_MS;
}

/** The label that a pairing gives; `deviceDisplayName` finds the name in it again. */
export const pairedLabel = (deviceName: string) => (deviceName ? `班级大屏（${deviceName}）` : '班级大屏');

/** The end of the id tells displays of the same name apart. */
export function deviceDisplayName(label: string, id: string): string {
  const trimmed = label.trim();
  const named = /^班级大屏\s*[（(](.*)[）)]$/s.exec(trimmed)?.[1]?.trim();
  const name = named || (trimmed === '班级大屏' || trimmed === '' ? '设备名称未记录' : trimmed);
  return `${name} · ${id.slice(-6).toUpperCase()}`;
}
