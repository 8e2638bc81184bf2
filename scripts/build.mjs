// Builds the workbench, the classroom timer and the service into dist/, but only when a source has changed since.
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { prepare } from './prepare.mjs';

const SOURCES = ['src', 'hush-grove', 'public', 'index.html', 'site/assets/old-browser.js', 'package-lock.json'];
const CONFIGS = ['vite.config.ts', 'vite.service.config.ts', 'hush-grove/vite.config.ts'];
const STAMP = 'dist/built-from';
/** The stamp of the version that was last started. Pages of it may still be open, and ask for its files: they are kept. */
const STARTED = 'dist/started-from';
const EARLIER = 'dist/earlier-workbench';
const COMPRESSIBLE = /\.(js|css|html|svg|json|txt|xml)$/;

async function filesBelow(path) {
  if (!existsSync(path)) return [];
  const entries = await readdir(path, { recursive: true, withFileTypes: true }).catch(() => null);
  return entries
    ? entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name))
    : [path];
}

async function fingerprint() {
  const hash = createHash('sha1');
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'));
  hash.update(JSON.stringify(settings.sort()));
  const files = (await Promise.all([...SOURCES, ...CONFIGS].map(filesBelow))).flat();
  const shipped = files.filter((file) => !/\.test\.tsx?$/.test(file)).sort();
  const contents = await Promise.all(shipped.map(async (file) => [file, '\0', await readFile(file)]));
  for (const part of contents.flat()) hash.update(part);
  return hash.digest('hex');
}

/** The service sends these instead of compressing at every request. */
async function compress(folder) {
  const brotli = (text) => promisify(brotliCompress)(text, { params: { [constants.BROTLI_PARAM_QUALITY]: 11 } });
  const files = (await filesBelow(folder)).filter((file) => COMPRESSIBLE.test(file));
  await Promise.all(
    files.map(async (file) => {
      const text = await readFile(file);
      if (text.length < 1000) return;
      await writeFile(`${file}.br`, await brotli(text));
      await writeFile(`${file}.gz`, await promisify(gzip)(text, { level: 9 }));
    }),
  );
}

const readStamp = (file) => readFile(file, 'utf8').catch(() => undefined);

async function keepStartedVersion(built) {
  // Older versions noted no start: what they had built was about to be served, too.
  if (!built || ((await readStamp(STARTED)) ?? built) !== built) return;
  await rm(EARLIER, { recursive: true, force: true });
  await mkdir(EARLIER, { recursive: true });
  await rename('dist/workbench/assets', join(EARLIER, 'assets'));
}

/** What is built now is about to be served. Where the folder is somebody else's, open pages do without the note. */
export const noteStart = () => copyFile(STAMP, STARTED).catch(() => {});

async function buildFrom(sources) {
  const built = await readStamp(STAMP);
  if (built === sources) return;
  // First of all: a build that is broken off from here on fits no sources, not even those of the last one.
  await rm(STAMP, { force: true });
  await keepStartedVersion(built);
  if (process.stdout.isTTY) process.env.CI ??= 'true'; // Vite's own progress would wipe ours off the terminal
  const { build } = await import('vite');
  await Promise.all(CONFIGS.map((configFile) => build({ configFile, logLevel: 'error' })));
  await Promise.all(['dist/workbench', 'dist/hush-grove'].map(compress));
  await writeFile(STAMP, sources);
}

export async function buildIfChanged() {
  const sources = await fingerprint();
  if ((await readStamp(STAMP)) !== sources) await prepare('正在构建', () => buildFrom(sources));
}

if (process.argv[1] === import.meta.filename) await buildIfChanged();
