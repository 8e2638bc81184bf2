import { expect, test } from 'vitest';
import { isPublicAddress, postOutside, readOutside } from './outside-request.ts';

test.each([
  ['223.5.5.5', true],
  ['2400:3200::1', true],
  ['127.0.0.1', false],
  ['0.0.0.0', false],
  ['10.1.2.3', false],
  ['172.16.0.1', false],
  ['192.168.1.1', false],
  ['100.64.0.1', false],
  ['169.254.169.254', false],
  ['::1', false],
  ['::ffff:127.0.0.1', false],
  ['64:ff9b::7f00:1', false],
  ['fe80::1', false],
  ['fd00::1', false],
])('%s is public: %s', (address, isPublic) => {
  expect(isPublicAddress(address)).toBe(isPublic);
});

test.each([
  'http://223.5.5.5/a.ics',
  'https://user:key@223.5.5.5/a.ics',
  'https://127.0.0.1/a.ics',
  'https://2130706433/a.ics', // 127.0.0.1 as one number
  'https://[::1]/a.ics',
  'https://localhost/a.ics', // found to be loopback only when it is looked up
  'file:///etc/passwd',
])('%s is never connected to', async (address) => {
  await expect(readOutside(address)).rejects.toThrow(/not public|plain https/);
  await expect(postOutside(address, {})).rejects.toThrow(/not public|plain https/);
});
