/*
 * Checks how long an upload keeps its key: through repeated requests and a new set of keys, until
 * it is forgotten, and for the page's life without storage. The first test keeps hold of the map
 * behind its stubbed `sessionStorage`, so it can see exactly what was written and removed.
 */
import { expect, test, vi } from 'vitest';
import { createUploadKeys, uploadIdentity } from './upload-keys.ts';

function stubStorage() {
  const stored = new Map<string, string>();
  vi.stubGlobal('sessionStorage', {
    getItem: (name: string) => stored.get(name) ?? null,
    setItem: (name: string, value: string) => stored.set(name, value),
    removeItem: (name: string) => stored.delete(name),
  });
  return stored;
}

test('a file is the same upload until it has arrived, after a reload too', () => {
  const stored = stubStorage();
  const identity = uploadIdentity('c', 'r', new File(['x'], '练习.pdf', { lastModified: 5 }));
  const keys = createUploadKeys();
  const key = keys.keyFor(identity);
  expect(key).toMatch(/^circle-resource-[0-9a-f-]{36}$/);
  expect([...stored]).toEqual([['kelvo-circle-resource-upload:c:r:练习.pdf:1:5', key]]);
  // A fresh set starts with an empty map, so an equal key can only have come from the storage.
  expect(createUploadKeys().keyFor(identity)).toBe(key);

  keys.forget(identity);
  expect(stored.size).toBe(0);
  expect(keys.keyFor(identity)).not.toBe(key);
});

test('without a storage a key lasts as long as the page', () => {
  vi.stubGlobal('sessionStorage', undefined);
  const keys = createUploadKeys();
  expect(keys.keyFor('x')).toBe(keys.keyFor('x'));
});
