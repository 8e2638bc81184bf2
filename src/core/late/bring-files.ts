import { isSurelyConnected, noteAnswer } from '#core/request/connection.ts';

/** What browsers say when a script can't be had: after a release, an old page asks for files that no longer exist. */
export const LOAD_PHRASES = [
  'Failed to fetch dynamically imported module',
  'Importing a module script failed',
  'error loading dynamically imported module',
  'Loading chunk',
  'ChunkLoadError',
];

export const namesLoadFailure = (text: string): boolean =>
  LOAD_PHRASES.some((phrase) => text.toLowerCase().includes(phrase.toLowerCase()));

/** A file of the workbench that could not be had. */
export class MissingFileError extends Error {
  override readonly name = 'MissingFileError';
  /** Only a page that loads anew can have it, as after a release; else the connection failed. */
  readonly isGone: boolean;

  constructor(address: string, isGone: boolean) {
    super(`${LOAD_PHRASES[0]}: ${address}`);
    this.isGone = isGone;
  }
}

/** Files that this page has loaded. */
const here = new Set<string>();

function isHere(address: string): boolean {
  // The files named in the page's own head were loaded with it.
  return here.has(address) || document.querySelector(`link[href="${address}"], script[src="${address}"]`) !== null;
}

async function fetchFile(address: string): Promise<void> {
  const answer = await fetch(address).catch(() => null);
  const content = answer?.ok && (await answer.arrayBuffer().catch(() => null));
  if (!content) throw new MissingFileError(address, answer?.status === 404);
  noteAnswer();
}

/** Has the browser fetch a file beside the others. Styles have to be there before what they are for. */
function begin(address: string): Promise<unknown> | undefined {
  const isStyles = address.endsWith('.css');
  const link = document.createElement('link');
  link.rel = isStyles ? 'stylesheet' : 'modulepreload';
  link.crossOrigin = '';
  link.href = address;
  const done = new Promise<void>((resolve) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      resolve();
    };
  });
  document.head.append(link);
  return isStyles ? done : undefined;
}

/**
 * The build puts this around every `import()` of the workbench, with the files that the part needs. To Chromium up to
 * version 149 a script that failed to come once is missing for good, whatever else needs it: so where the connection may
 * have been lost, one file is fetched first as plain data.
 */
export async function importPart<Part>(load: () => Promise<Part>, files: readonly string[] = []): Promise<Part> {
  const addresses = files.map((file) => import.meta.env.BASE_URL + file).filter((address) => !isHere(address));
  const [first] = addresses;
  if (!first) return load();
  if (!isSurelyConnected()) await fetchFile(first).catch(() => fetchFile(first));
  await Promise.all(addresses.map(begin));
  const part = await load().catch(async (error: Error) => {
    if (!namesLoadFailure(error.message)) throw error;
    await Promise.all(addresses.map(fetchFile));
    // The files can be fetched. If the import still fails, the browser has remembered the first failure, and only a
    // reload helps.
    return load().catch(() => {
      throw new MissingFileError(first, true);
    });
  });
  for (const address of addresses) here.add(address);
  return part;
}
