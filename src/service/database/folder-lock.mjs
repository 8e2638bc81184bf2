import { closeSync, openSync, statSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';

const [READ_WRITE, CREATE, EXCLUSIVE_LOCK, NO_WAIT] = [0x2, 0x200, 0x20, 0x4]; // macOS

/**
 * Makes this process the only owner of a folder and answers how to give it back, or nothing when it has an owner. The
 * system itself takes the lock back when the process ends, however it ends, so there is never a stale one.
 * @param {string} folder
 * @returns {Promise<(() => void) | undefined>}
 */
export async function lockFolder(folder) {
  const { dev, ino } = statSync(folder, { bigint: true });
  const name = `kelan-data-${dev}-${ino}`;
  if (process.platform === 'linux') return listenAt(`\0${name}`);
  if (process.platform === 'win32') return listenAt(`\\\\.\\pipe\\${name}`);
  try {
    const file = openSync(join(folder, 'lock'), READ_WRITE | CREATE | EXCLUSIVE_LOCK | NO_WAIT);
    return () => closeSync(file);
  } catch {
    return undefined;
  }
}

/** @param {string} path a name that exists as long as its listener @returns {Promise<(() => void) | undefined>} */
function listenAt(path) {
  return new Promise((resolve) => {
    const listener = createServer();
    listener.once('error', () => resolve(undefined));
    listener.listen(path, () => resolve(() => listener.close()));
    listener.unref();
  });
}
