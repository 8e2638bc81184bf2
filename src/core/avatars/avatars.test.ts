/*
 * Pins down which face and which initial belong to a person, and how picture addresses are
 * rewritten. The expected hashes and file names are fixed values, so a change to the hash or to
 * the number of faces shows up here as people getting other faces.
 */
import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { avatarFileName, avatarInitial, avatarSeedHash, normalizeAvatarGender } from './avatar-choice.ts';

// The hash ignores gender; only the remainder differs. For "abc", 440920331 % 37 is 26, past the
// 18 female faces, so male 26 - 18 + 1 = 09. With 18 faces the remainder 17 gives female 18, with
// 19 the remainder 4 gives male 05.
test.each([
  ['abc', '', 440920331, 'doru-mixed-male-09.svg'],
  ['abc', ' women', 440920331, 'doru-mixed-female-18.svg'],
  ['abc', '男', 440920331, 'doru-mixed-male-05.svg'],
  ['', null, 2166136261, 'doru-mixed-female-11.svg'],
  ['老师', 'M', 2780311244, 'doru-mixed-female-06.svg'],
])('seed "%s" of gender %s has its own face', (seed, gender, hash, file) => {
  expect(avatarSeedHash(seed)).toBe(hash);
  expect(avatarFileName(seed, gender)).toBe(file);
});

// 400 seeds for each of three hints reach far more often than there are faces; the set then looks
// up each file once. The path is relative, so the tests must run from the directory that holds
// `public`.
test('every face that can be chosen is shipped', () => {
  const files = ['女', '男', ''].flatMap((gender) =>
    Array.from({ length: 400 }, (_, seed) => avatarFileName(seed, gender)),
  );
  for (const file of new Set(files)) expect(existsSync(`public/avatars/${file}`), file).toBe(true);
});

test.each([
  [' lin', 'L'],
  ['𠮷田', '𠮷'],
  ['  ', '演'],
  [undefined, '演'],
])('the initial of "%s" is %s', (name, initial) => {
  expect(avatarInitial(name)).toBe(initial);
});

test('addresses of the avatar service follow it to where it is', async () => {
  vi.stubEnv('VITE_SITE_ORIGIN', 'https://site.example/');
  // Imported only now, because the module reads the environment once, while it loads.
  const { avatarServiceUrl, faceAddress, localAvatarUrl } = await import('./avatar-addresses.ts');
  expect(avatarServiceUrl('林 知夏', '女')).toBe(
    'https://site.example/avatar/api/doru?seed=%E6%9E%97+%E7%9F%A5%E5%A4%8F&collection=mixed-v3&gender=female',
  );
  expect(localAvatarUrl('abc')).toBe('https://site.example/workbench/avatars/doru-mixed-male-09.svg');
  const old = 'http://old.example:81/avatar/api/';
  expect(faceAddress(`${old}doru?seed=a`, '女')).toBe('https://site.example/avatar/api/doru?seed=a&gender=female');
  expect(faceAddress(`${old}doru?gender=male`, '女')).toBe('https://site.example/avatar/api/doru?gender=male');
  expect(faceAddress(`${old}other?seed=a`, '女')).toBe('https://site.example/avatar/api/other?seed=a');
  expect(faceAddress('/avatar/api/doru?seed=a')).toBe('/avatar/api/doru?seed=a');
  for (const own of ['https://site.example/face.png', 'data:image/png;base64,AA']) expect(faceAddress(own)).toBe(own);
  // Browsers read a backslash here like a slash, so the third address leads to another server just
  // as the second does.
  for (const foreign of ['https://evil.example/a.png', '//evil.example/a.png', '/\\evil.example/a.png', 'a.png'])
    expect(faceAddress(foreign), foreign).toBeNull();
  expect(normalizeAvatarGender('M')).toBe('neutral');
});
