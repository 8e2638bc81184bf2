import { randomUUID } from 'node:crypto';
import { closeSync, openSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { connect, createServer } from 'node:net';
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
  if (process.platform === 'win32') return listenAt(`\\\\.\\pipe\\${name}`);
  if (process.platform === 'linux') {
    // The name is known within one container, the socket in the folder to all that share it. Some file systems take no
    // sockets: there the name guards alone.
    const releaseName = await listenAt(`\0${name}`);
    const releaseFolder = releaseName && (await settleIn(folder));
    if (releaseFolder) {
      return () => {
        releaseFolder();
        releaseName();
      };
    }
    releaseName?.();
    return undefined;
  }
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
    const listener = createServer((visitor) => visitor.destroy());
    listener.once('error', () => resolve(undefined));
    listener.listen(path, () => resolve(() => listener.close()));
    listener.unref();
  });
}

const PREFIX = 'lock-';

/**
 * Puts a socket into the folder and then looks for others that answer. Of two who come at once the later one sees the
 * earlier, or both see each other and step back: never do both stay.
 * @param {string} folder
 * @returns {Promise<(() => void) | undefined>}
 */
async function settleIn(folder) {
  // By this way the address stays short: no socket's may have more than 107 characters.
  const opened = openSync(folder, 'r');
  const place = `/proc/self/fd/${opened}`;
  const name = PREFIX + randomUUID();
  try {
    const close = await listenAt(`${place}/${name}.new`);
    if (!close) return () => {};
    const release = () => {
      rmSync(join(folder, name), { force: true });
      close();
    };
    try {
      renameSync(join(folder, `${name}.new`), join(folder, name)); // whoever finds it under this name gets an answer
    } catch {
      release(); // taken for a dead one by somebody who is starting, too
      return undefined;
    }
    for (const other of readdirSync(folder)) {
      if (!other.startsWith(PREFIX) || other === name) continue;
      if (await isAnswering(`${place}/${other}`)) {
        release();
        return undefined;
      }
      rmSync(join(folder, other), { force: true });
    }
    return release;
  } finally {
    closeSync(opened);
  }
}

/** @param {string} path @returns {Promise<boolean>} */
function isAnswering(path) {
  return new Promise((resolve) => {
    const visit = connect(path, () => {
      visit.destroy();
      resolve(true);
    });
    // Any other refusal, as for want of permission, comes from somebody who is there.
    visit.once('error', (/** @type {NodeJS.ErrnoException} */ { code }) =>
      resolve(code !== 'ECONNREFUSED' && code !== 'ENOENT'),
    );
  });
}
