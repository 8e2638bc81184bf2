/*
 * Checks how `pastedFiles` merges the two lists of a clipboard and names what is nameless.
 */
import { expect, test } from 'vitest';
import { pastedFiles } from './pasted-files.ts';

test('what a clipboard offers twice is taken once, and what has no name gets one', () => {
  const file = (name: string, type: string, lastModified: number, content = 'x') =>
    new File([content], name, { type, lastModified });
  const taken = pastedFiles(
    [file('image.png', 'image/png', 1), file('', 'image/jpeg', 2), file('image.png', 'image/png', 5)],
    [file('image.png', 'image/png', 4), file(' ', '', 3, 'other')],
    77,
  );
  // The item with time 4 resembles an offered file and goes; times 1 and 5 are both files and
  // stay. Names count positions across both lists: 2 and 5.
  expect(taken.map(({ name, type, lastModified }) => [name, type, lastModified])).toEqual([
    ['image.png', 'image/png', 1],
    ['粘贴图片-77-2.jpg', 'image/jpeg', 2],
    ['image.png', 'image/png', 5],
    ['粘贴文件-77-5.bin', 'application/octet-stream', 3],
  ]);
});
