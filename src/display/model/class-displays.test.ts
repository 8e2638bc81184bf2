/*
 * Checks how the two lists of a class are merged and when a credential still counts. The builders
 * make valid records, so each case shows only the fields that matter to it.
 */
import { expect, test } from 'vitest';
import type { DisplayDevice, ViewerToken } from '../contract/displays.ts';
import { isInForce, splitDisplays } from './class-displays.ts';

const token = (id: string, fields: Partial<ViewerToken> = {}): ViewerToken => ({
  id,
  classGroupId: 'c1',
  label: '',
  status: 'ACTIVE',
  sessionKind: 'COMPATIBILITY_LINK',
  expiresAt: '2027-09-01T00:00:00Z',
  createdAt: '',
  lastSeenAt: null,
  version: 1,
  ...fields,
});
const device = (id: string, fields: Partial<DisplayDevice> = {}): DisplayDevice => ({
  ...token(id, { sessionKind: 'DISPLAY_DEVICE' }),
  remark: null,
  ...fields,
});

test('two lists become one row for each display, and a paired one is no link', () => {
  // The later row of an id wins, so the link has version 2. The token `paired` gives way to the
  // device of that id.
  const tokens = [
    token('link'),
    token('link', { version: 2 }),
    token('paired'),
    token('other', { classGroupId: 'c2' }),
  ];
  // Its kind alone keeps it from the links, though no device has its id.
  tokens.push(token('unlisted', { sessionKind: 'DISPLAY_DEVICE' }));
  // The last `paired` brings the remark but keeps the place of the first, before `second`.
  const devices = [device('paired'), device('second'), device('paired', { remark: '前屏' })];
  const { devices: shown, links } = splitDisplays('c1', tokens, devices);
  expect(shown.map(({ id, remark }) => [id, remark])).toEqual([
    ['paired', '前屏'],
    ['second', null],
  ]);
  expect(links.map(({ id, version }) => [id, version])).toEqual([['link', 2]]);
});

test.each([
  [{}, true],
  [{ status: 'REVOKED' }, false],
  [{ expiresAt: '2026-08-31T00:00:00Z' }, false],
  [{ expiresAt: 'soon' }, false],
])('a display with %o is shown: %s', (fields, isShown) => {
  // An unreadable date such as 'soon' becomes NaN, which is never later than `now`.
  expect(isInForce(token('a', fields), Date.parse('2026-09-01T00:00:00Z'))).toBe(isShown);
});
