import { createRequire } from 'node:module';
import type IP2Region from 'ip2region';
import { listRegions } from '#school/service/regions.ts';
import type { RegionCategory } from '../../contract/locations.ts';

export interface Place {
  regionCategory: RegionCategory;
  /** By their full names, or empty. */
  province: string;
  city: string;
}

const provinces = listRegions({ level: 'province' }).map(({ code, name }) => {
  const cities = listRegions({ level: 'city', parent: code }).map((city) => city.name);
  return { name, cities, isCity: cities.length === 1 && cities[0] === name };
});

/** A part of the world to which China belongs, too. */
const VAGUE = ['', '亚太地区'];

let database: IP2Region | undefined;

/** Its data lie beside it, so it is found while the service runs and not built into it. */
function openDatabase() {
  const packages = createRequire(import.meta.url);
  const { default: Database } = packages('ip2region') as { default: typeof IP2Region };
  return new Database();
}

/** Where a public address belongs, by a database on this machine: no address leaves it. */
export function placeOf(address: string): Place {
  database ??= openDatabase();
  const { country = '', province = '', city = '' } = database.search(address) ?? {};
  if (country !== '中国') {
    return { regionCategory: VAGUE.includes(country) ? 'UNKNOWN' : 'OVERSEAS', province: '', city: '' };
  }
  const known = province && provinces.find(({ name }) => name.startsWith(province));
  if (!known) return { regionCategory: 'DOMESTIC', province: '', city: '' };
  return { regionCategory: 'DOMESTIC', province: known.name, city: known.isCity ? known.name : fullName(city, known) };
}

/** 襄阳 and 襄阳市, 阿坝 and 阿坝州 are the same; of 内蒙古自治区 the last character sometimes stands before the city. */
function fullName(city: string, { name, cities }: { name: string; cities: string[] }) {
  const written = name.endsWith('自治区') ? city.replace(/^区/, '') : city;
  const short = written.replace(/[市州]$/, '');
  return (short && cities.find((full) => full.startsWith(short) || written.startsWith(full))) || written;
}
