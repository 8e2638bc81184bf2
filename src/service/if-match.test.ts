import { expect, test } from 'vitest';
import { ifMatchRecord, ifMatchVersion } from './if-match.ts';

const sent = (value?: string) => ({ headers: { 'if-match': value } });

test.each(['"7"', '7', 'W/"7"', ' "7" '])('%s is version 7', (value) => {
  expect(ifMatchVersion(sent(value))).toBe(7);
});

test.each([undefined, '', '*', '"7', '7a', '"-1"', '"9999999999"', '"a1:7"'])('%s is no version', (value) => {
  expect(() => ifMatchVersion(sent(value))).toThrow(expect.objectContaining({ status: 428 }));
});

test('a record that may be missing names itself', () => {
  expect(ifMatchRecord(sent('"4f1c-a:3"'))).toEqual({ id: '4f1c-a', version: 3 });
  expect(ifMatchRecord(sent('"none:0"'))).toEqual({ id: null, version: 0 });
});
