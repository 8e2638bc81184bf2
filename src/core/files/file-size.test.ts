import { expect, test } from 'vitest';
import { formatFileSize } from './file-size.ts';

test.each([
  [1023, '1023 B'],
  [1536, '2 KB'],
  [1_572_864, '1.5 MB'],
  [15_728_640, '15 MB'],
  [-1, '0 B'],
  [Number.NaN, '0 B'],
  ['12', '0 B'],
])('%s bytes are written as %s', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});
