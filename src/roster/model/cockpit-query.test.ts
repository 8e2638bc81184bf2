import { expect, test } from 'vitest';
import { DEFAULT_COCKPIT_QUERY, readCockpitQuery, writeCockpitQuery } from './cockpit-query.ts';

test.each([
  ['', {}],
  [
    'view=ARCHIVED&sort=NAME&order=DESC&homework=COMPLETE',
    { view: 'ARCHIVED', sort: 'NAME', order: 'DESC', homework: 'COMPLETE' },
  ],
  ['view=archived&order=UP&attendance=x&classId=1', {}],
  ['homework=ACTIONABLE', { homework: 'BELOW_60' }],
  ['page=2&pageSize=100', { page: 2 }],
  ['page=0&pageSize=0', {}],
  ['page=2.5&pageSize=101', {}],
  ['page=abc&pageSize=', {}],
  [`q=${'长'.repeat(150)}`, { q: '长'.repeat(100) }],
])('the address %s is read without surprises', (address, expected) => {
  expect(readCockpitQuery(new URLSearchParams(address))).toEqual({ ...DEFAULT_COCKPIT_QUERY, ...expected });
});

test('the address carries only what differs from the defaults, and what belongs to others', () => {
  const address = new URLSearchParams('classId=c&guardian=UNBOUND&page=3&q=li');
  expect(`${writeCockpitQuery(address, { page: 1, q: '', view: 'ATTENTION' })}`).toBe('classId=c&view=ATTENTION');
  expect(`${writeCockpitQuery(address, {})}`).toBe('classId=c&page=3&q=li');
});
