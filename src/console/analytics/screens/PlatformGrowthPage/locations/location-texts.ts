import type { LocationFilter, ObservedLocation } from '../../../contract/locations.ts';
import { LOCATION_REGIONS, type LocationRegion } from '../../../contract/locations.ts';

const SOURCES: Record<string, string> = {
  edgeone: 'EdgeOne 地理位置',
  amap: '高德 IP 归属',
  taobao: '淘宝 IP 归属',
  ipinfo: 'IPinfo 归属',
  ipapi: 'IP-API 归属',
  ipip: 'IPIP 归属',
  baidu: '百度 IP 归属',
  ip9: 'IP9 归属',
  bilibili: '哔哩哔哩 IP 归属',
  geoip: 'GeoIP 近似',
  'geoip-lite': 'GeoIP 近似',
};

/** Who resolved a place. */
export function ipSourceLabel(source: string | null, hasIp: boolean): string {
  const code = (source ?? '').trim().toLowerCase();
  if (Object.hasOwn(SOURCES, code)) return SOURCES[code] as string;
  return hasIp ? '服务端 IP（未解析）' : '—';
}

type Placed = { [Name in 'regionCategory' | 'province' | 'city']: ObservedLocation[Name] | null };

/** In the list. */
export function placeLabel({ ip, regionCategory, province, city }: Placed & { ip: string | null }): string {
  if (ip === null) return '未采集';
  if (regionCategory === 'OVERSEAS') return '境外';
  return province ? `${province} · ${city || '未识别'}` : '未识别';
}

/** In the detail, which also tells what is surely in China. */
export const placeDetail = (location: Placed): string =>
  location.regionCategory === 'DOMESTIC' && !location.province ? '境内 · 未识别' : placeLabel({ ...location, ip: '' });

/** What the address asks for: a province, perhaps with a city, or else a region. */
export function filterIn(parameters: URLSearchParams): LocationFilter {
  const province = parameters.get('province');
  const city = parameters.get('city');
  if (province) return city ? { province, city } : { province };
  const region = LOCATION_REGIONS.find((one): one is LocationRegion => one === parameters.get('region'));
  return region ? { region } : {};
}

/** How many of the rows have the same address. */
export function sharedAddresses(rows: readonly { ip: string | null }[]) {
  const counts = new Map<string, number>();
  for (const { ip } of rows) if (ip !== null) counts.set(ip, (counts.get(ip) ?? 0) + 1);
  return counts;
}
