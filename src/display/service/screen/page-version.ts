import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PROJECT_FOLDER } from '#service/settings.ts';

const PAGES = join(PROJECT_FOLDER, 'site/student');

async function readVersion(): Promise<string> {
  const hash = createHash('sha1');
  const scripts = (await readdir(join(PAGES, 'display'))).sort().map((name) => join('display', name));
  for (const file of ['screen.html', ...scripts]) hash.update(await readFile(join(PAGES, file)));
  return hash.digest('hex');
}

let version: Promise<string> | undefined;

/** Another one after an update that concerns the page of the displays: by this an open one notices it. */
export function pageVersion(): Promise<string> {
  version ??= readVersion();
  return version;
}
