import { expect, test } from 'vitest';
import { formatStorageSize, usageByCategory } from './storage-usage.ts';

const MIB = 1024 ** 2;

test.each([
  [Number.NaN, '0 MB'],
  [-1, '0 MB'],
  [524_287, '0 MB'],
  [524_288, '1 MB'],
  [1_073_741_823, '1024 MB'],
  [1_610_612_736, '1.5 GB'],
  [10_737_418_240, '10 GB'],
])('%d bytes read %s', (bytes, text) => {
  expect(formatStorageSize(bytes)).toBe(text);
});

test('space that no listed file takes counts among the others', () => {
  const file = (mimeType: string, name: string, size: number) => ({
    id: name,
    mimeType,
    name,
    size,
    createdAt: '',
    expiresAt: '',
    keptFor: null,
  });
  const quota = { usedBytes: 8 * MIB, quotaBytes: 0, uploadUsedBytes: 0, uploadQuotaBytes: 0, remainingBytes: 0 };
  const files = [
    file('image/png', '板书', 2 * MIB),
    file('application/pdf', '讲义', 3 * MIB),
    file('', 'notes.txt', MIB),
  ];
  const sizes = (parts: ReturnType<typeof usageByCategory>) =>
    parts.map(({ category, bytes }) => [category, bytes / MIB]);
  expect(sizes(usageByCategory({ files, quota }))).toEqual([
    ['图片', 2],
    ['文档', 4],
    ['其他附件', 2],
  ]);
  expect(usageByCategory({ files: [], quota: { ...quota, usedBytes: 0 } })).toEqual([]);
});
