/** A file of the workbench that could not be had. Its message is the one that browsers give. */
export class MissingFileError extends Error {
  override readonly name = 'MissingFileError';
  /** The service answered that there is no such file: a release has taken it away. Else the connection failed. */
  readonly isGone: boolean;

  constructor(address: string, isGone: boolean) {
    super(`Failed to fetch dynamically imported module: ${address}`);
    this.isGone = isGone;
  }
}

/** Files that are here, or on their way. */
const brought = new Map<string, Promise<unknown>>();

async function fetchFile(address: string): Promise<void> {
  const answer = await fetch(address).catch(() => null);
  const content = answer?.ok && (await answer.arrayBuffer().catch(() => null));
  if (!content) throw new MissingFileError(address, answer?.status === 404);
}

function addStyles(address: string): Promise<unknown> {
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = address;
  return new Promise((resolve) => {
    link.onload = link.onerror = resolve;
    document.head.append(link);
  });
}

function bring(address: string): Promise<unknown> {
  const known = brought.get(address);
  if (known) return known;
  // The page itself has brought what its head names.
  const isNamed = document.querySelector(`link[href="${address}"], script[src="${address}"]`);
  const coming = isNamed
    ? Promise.resolve()
    : fetchFile(address)
        .catch(() => fetchFile(address))
        .then(() => (address.endsWith('.css') ? addStyles(address) : undefined));
  brought.set(address, coming);
  coming.catch(() => brought.delete(address));
  return coming;
}

/**
 * The build puts this around every `import()` of the workbench, with the files that the part needs. They are in the
 * browser's cache before it is asked to run them: a script that once failed to come is missing for good in browsers up to
 * two years old, whatever else needs it.
 */
export async function importPart<Part>(load: () => Promise<Part>, files: readonly string[] = []): Promise<Part> {
  await Promise.all(files.map((file) => bring(import.meta.env.BASE_URL + file)));
  return load();
}
