/*
 * Drives `importPart` with a stubbed document and network, and checks which files are linked,
 * which are fetched as plain data and which error comes out. Files once loaded stay known to the
 * module across tests, so each test needs file names that no earlier one has loaded.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { noteAnswer } from '#core/request/connection.ts';
import { openTab } from '#core/testing.ts';
import { importPart } from './bring-files.ts';

let tab: ReturnType<typeof openTab>;
let links: string[] = [];
beforeEach(() => {
  tab = openTab();
  links = [];
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('document', {
    // Only `react.js` counts as named in the page's head.
    querySelector: (name: string) => (name.includes('/react.js') ? {} : null),
    // A bare object is enough for scripts, whose `onload` nobody awaits. A `.css` file would wait
    // for it without end.
    createElement: () => ({}),
    head: { append: ({ href }: HTMLLinkElement) => links.push(href) },
  });
  noteAnswer();
});
afterEach(() => vi.unstubAllGlobals());

const unreachable = () => Promise.reject(new TypeError('Importing a module script failed.'));

test('the files of a part come side by side, each once, and those of the page itself never', async () => {
  const load = async () => 'part';
  expect(await importPart(load, ['react.js', 'roster.js', 'table.js'])).toBe('part');
  expect(links).toEqual(['/roster.js', '/table.js']);
  // `table.js` is known from the first call, so no third link is added.
  await importPart(load, ['table.js']);
  expect([links.length, tab.sent.length]).toEqual([2, 0]);
});

test.each([
  { file: 'gone.js', isGone: true },
  { file: 'unreachable.js', isGone: false },
])(
  'without a connection no script is asked for: $file is fetched twice, and anew at the next attempt',
  async ({ file, isGone }) => {
    vi.stubGlobal('navigator', { onLine: false });
    const load = vi.fn(async () => 'part');
    // The expectation is attached before the requests are answered, so the rejection finds a
    // handler when it comes.
    const failing = expect(importPart(load, [file])).rejects.toMatchObject({ name: 'MissingFileError', isGone });
    // `importPart` asks once more after a failed fetch; only the second failure rejects.
    for (let attempt = 0; attempt < 2; attempt += 1) {
      const request = await tab.request(`/${file}`);
      if (isGone) request.answer(null, { status: 404 });
      else request.breakOff();
    }
    await failing;
    expect([load.mock.calls, links]).toEqual([[], []]);
    // A file that failed isn't noted as loaded, so this call fetches it again, and one good answer
    // is enough.
    const next = importPart(load, [file]);
    (await tab.request(`/${file}`)).answer('…');
    expect(await next).toBe('part');
  },
);

// The first error has a known load phrase: the file is fetched, the import fails again, and so
// only a new page helps. The second has none and passes through unchanged.
test('scripts that the browser has given up are there for another page; a broken one says itself what it lacks', async () => {
  const failing = expect(importPart(unreachable, ['lost.js'])).rejects.toMatchObject({ isGone: true });
  (await tab.request('/lost.js')).answer('…');
  await failing;
  const broken = () => Promise.reject(new TypeError('x is not a function'));
  await expect(importPart(broken, ['broken.js'])).rejects.toThrow('x is not a function');
});
