/*
 * Checks the functions that turn sources, places, addresses and user counts into labels, filters
 * and colours. They are called directly with tables of cases, without rendering or requests; the
 * last test also depends on the map's outline data.
 */
import { expect, test } from 'vitest';
import outline from '../china-map/china-outline.json';
import { mapLabel, provinceColour } from '../china-map/province-looks.ts';
import { filterIn, ipSourceLabel, placeDetail, placeLabel, sharedAddresses } from './location-texts.ts';

// The first case needs both trimming and lower-casing. 'constructor' is a name that plain objects
// inherit, so a lookup without the own-property check would find a function instead of falling
// back.
test.each([
  ['AMap ', true, '高德 IP 归属'],
  ['geoip', true, 'GeoIP 近似'],
  ['constructor', true, '服务端 IP（未解析）'],
  [null, false, '—'],
])('the source %s reads %s', (source, hasIp, label) => expect(ipSourceLabel(source, hasIp)).toBe(label));

const nowhere = { regionCategory: null, province: null, city: null };
// The address is only compared with null, so any text will do. Without one, the list says that
// nothing was collected, while the detail speaks of the place alone.
test.each([
  [{ ...nowhere, ip: null }, '未采集', '未识别'],
  [{ ip: '已隐藏 1', regionCategory: 'DOMESTIC' as const, province: '', city: '' }, '未识别', '境内 · 未识别'],
  [
    { ip: '1', regionCategory: 'DOMESTIC' as const, province: '山东省', city: '' },
    '山东省 · 未识别',
    '山东省 · 未识别',
  ],
  [{ ip: '1', regionCategory: 'OVERSEAS' as const, province: '', city: '' }, '境外', '境外'],
  [{ ip: '1', regionCategory: 'UNKNOWN' as const, province: '', city: '' }, '未识别', '未识别'],
])('%o reads %s in the list and %s in the detail', (location, listed, detailed) => {
  expect([placeLabel(location), placeDetail(location)]).toEqual([listed, detailed]);
});

// An unknown region and a city without a province are dropped, an empty province counts as none,
// and a province wins over a region.
test.each([
  ['region=elsewhere&tab=basic', {}],
  ['province=&region=overseas', { region: 'overseas' }],
  ['province=山东省&region=overseas', { province: '山东省' }],
  ['city=青岛市', {}],
  ['province=山东省&city=青岛市', { province: '山东省', city: '青岛市' }],
])('the address %s asks for %o', (address, filter) => {
  expect(filterIn(new URLSearchParams(address))).toEqual(filter);
});

test('only those who have an address share one', () => {
  const counts = sharedAddresses([{ ip: 'a' }, { ip: null }, { ip: 'a' }, { ip: null }, { ip: 'a' }]);
  expect([...counts]).toEqual([['a', 3]]);
});

// The pairs 0 and 1, and 25 and 26, pin the edges between neighbouring colours.
test.each([
  [0, '#e8efed'],
  [1, '#b9ddd4'],
  [25, '#b9ddd4'],
  [26, '#89cbb9'],
  [51, '#53b39c'],
  [100, '#2f8f78'],
])('%i of 100 are %s on the map', (users, colour) => expect(provinceColour(users, 100)).toBe(colour));

test('the map has 34 provinces with short names, and the islands without one', () => {
  const names = outline.features.map(({ properties }) => mapLabel(properties.name));
  expect(names).toHaveLength(35);
  expect(names).toEqual(expect.arrayContaining(['内蒙古', '香港', '台湾', '']));
});
