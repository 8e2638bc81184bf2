/*
 * Pins the rounding and the borders of both size formats, along with what counts as no size.
 */
import { expect, test } from 'vitest';
import { formatFileSize, transferSize } from './file-size.ts';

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

// Whole megabytes keep their decimal here, and 300,000 / 1024 = 292.97 rounds to 293.
test.each([
  [0, '0 KB'],
  [300_000, '293 KB'],
  [1_048_576, '1.0 MB'],
  [209_715_200, '200.0 MB'],
])('%s bytes that travel are written as %s', (bytes, text) => expect(transferSize(bytes)).toBe(text));
