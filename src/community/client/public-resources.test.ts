/*
 * Checks how public resources treat a return from authorization, the naming of downloads and
 * malformed lists. Each test gets a fresh tab whose requests are answered by hand. A call is
 * therefore started without awaiting it, its request is answered, and only then is it awaited.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { saveFile } from '#core/files/save-file.ts';
import { openTab } from '#core/testing.ts';
import { confirmResourceAuthReturn, downloadPublicResourceFile, fetchMyPublicResources } from './public-resources.ts';

// Replaces saving with a spy, so the tests can read the name without writing a file.
vi.mock('#core/files/save-file.ts', () => ({ saveFile: vi.fn() }));

const API = '/api/kelvo/v1/public-resources';
const FILE = '0b1c2d3e-0000-4000-8000-00000000000f';
const PROMPT = 'kelvoResourceAuthPrompt';

let tab: ReturnType<typeof openTab>;
beforeEach(() => {
  tab = openTab('/workbench/resources');
});
afterEach(() => vi.unstubAllGlobals());

const keepPrompt = (fileId: string) =>
  tab.window.sessionStorage.setItem(PROMPT, JSON.stringify({ promptEventId: FILE, fileId }));

// Success and 404 both clear the stored prompt; after a 500 it stays.
test.each([
  [200, null],
  [404, null],
  [500, expect.any(String)],
])('a return answered with %i leaves %j', async (status, left) => {
  keepPrompt(FILE);
  const told = confirmResourceAuthReturn(FILE);
  (await tab.request(`${API}/auth-return`)).answer({}, { status });
  await told;
  expect(tab.window.sessionStorage.getItem(PROMPT)).toEqual(left);
});

test('a prompt for another file is forgotten, and nobody hears of it', async () => {
  // The id holds a single 'f', its last character, so this gives a different id that ends in 'e'.
  keepPrompt(FILE.replace('f', 'e'));
  await confirmResourceAuthReturn(FILE);
  expect(tab.sent).toEqual([]);
  expect(tab.window.sessionStorage.getItem(PROMPT)).toBeNull();
});

// The extended name is found in any letter case and percent-decoded. A plain `filename` is not
// used, and the default name takes its place.
test.each([
  ["attachment; FILENAME*=utf-8''%E5%80%BC%E6%97%A5.xlsx; x=1", '值日.xlsx'],
  ['attachment; filename="table.xlsx"', '班主任资源'],
])('a file sent as %s is saved as %s', async (disposition, name) => {
  const download = downloadPublicResourceFile(FILE);
  const headers = { 'content-disposition': disposition };
  (await tab.request(`${API}/files/${FILE}/content`)).answer({}, { headers });
  await download;
  expect(saveFile).toHaveBeenLastCalledWith(expect.anything(), name);
});

const entry = {
  resource: { id: FILE, slug: `r-${'0a'.repeat(16)}`, revision: { title: '值日表', summary: '', revisionNo: 1 } },
  bookmarked: true,
  following: false,
  updateAvailable: false,
  lastDeliveredAt: null,
};

test('one odd entry refuses all', async () => {
  const ask = async (saved: unknown[]) => {
    const asked = fetchMyPublicResources();
    (await tab.request(`${API}/mine`)).succeed({ saved, recent: [] });
    return asked;
  };
  expect(await ask([entry])).toEqual({ saved: [entry], recent: [] });
  // The field is now absent and not null. Null is accepted, as the entry above shows, but a
  // missing field refuses the whole list, the good entry included.
  const { lastDeliveredAt: _, ...incomplete } = entry;
  await expect(ask([entry, incomplete])).rejects.toThrow('我的资源返回格式无效，请稍后重试。');
});
