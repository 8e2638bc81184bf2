import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTab } from '#core/testing.ts';
import { importPart } from './bring-files.ts';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab();
  vi.stubGlobal('document', { querySelector: (name: string) => (name.includes('/react.js') ? {} : null) });
});
afterEach(() => vi.unstubAllGlobals());

test('a part runs once all its files are here; each is fetched once, and those of the page itself never', async () => {
  const load = vi.fn(async () => 'part');
  const coming = importPart(load, ['react.js', 'roster.js', 'table.js']);
  (await tab.request('/table.js')).answer('…');
  expect(load).not.toHaveBeenCalled();
  (await tab.request('/roster.js')).answer('…');
  expect(await coming).toBe('part');
  expect(await importPart(load, ['table.js'])).toBe('part');
  expect(tab.sent).toEqual([]);
});

test.each([
  { file: 'gone.js', isGone: true },
  { file: 'unreachable.js', isGone: false },
])('$file is asked for twice, and anew at the next attempt', async ({ file, isGone }) => {
  const load = vi.fn(async () => 'part');
  const fail = async () => {
    const request = await tab.request(`/${file}`);
    if (isGone) request.answer(null, { status: 404 });
    else request.breakOff();
  };
  const failing = expect(importPart(load, [file])).rejects.toMatchObject({ name: 'MissingFileError', isGone });
  await fail();
  await fail();
  await failing;
  expect(load).not.toHaveBeenCalled();
  const next = importPart(load, [file]);
  (await tab.request(`/${file}`)).answer('…');
  expect(await next).toBe('part');
});
