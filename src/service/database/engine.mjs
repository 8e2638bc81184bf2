// The embedded PostgreSQL engine, run by the service in a process of its own. It ends with the service.
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import {
  accessSync,
  closeSync,
  constants,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statfsSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { PGlite } from '@electric-sql/pglite';
import { NodeFS } from '@electric-sql/pglite/nodefs';
import { createConnectionServer } from './engine-connections.mjs';
import { lockFolder } from './folder-lock.mjs';

/** The major version that the engine reads and writes; a newer engine gets its own number here. */
const POSTGRES_MAJOR = '19';
const PREVIOUS_OWNER_MS = 3000;
const JOURNAL_FILE_BYTES = 16 * 1024 * 1024;

/** A folder whose data survives a power cut: the engine's file layer ignores the requests to write through. */
class DurableFolder extends NodeFS {
  /** @override @param {PGlite} db @param {any} options */
  async init(db, options) {
    const { emscriptenOpts } = await super.init(db, options);
    emscriptenOpts.preRun?.push((/** @type {any} */ module) => {
      module.NODEFS.stream_ops.fsync = (/** @type {{ nfd?: number }} */ { nfd }) => {
        if (nfd) fsyncSync(nfd);
      };
    });
    return { emscriptenOpts };
  }
}

const [folder = '', durability] = process.argv.slice(2);

/** @param {string} place */
function open(place) {
  const settings = ['-c', 'shared_buffers=32MB', '-c', 'wal_sync_method=fsync'];
  const startParams = PGlite.defaultStartParams.filter((parameter) => parameter !== '-F');
  if (durability === 'VOLATILE') startParams.push('-F');
  return PGlite.create({ fs: new DurableFolder(place), startParams: [...startParams, ...settings] });
}

/** Made beside its place and moved there when complete and on the disk: an interrupted first start leaves nothing half. */
async function make() {
  const unfinished = `${folder}.new`;
  rmSync(unfinished, { recursive: true, force: true });
  const made = await open(unfinished);
  await made.close();
  for (const entry of readdirSync(unfinished, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = openSync(join(entry.parentPath, entry.name), 'r+');
    fsyncSync(file);
    closeSync(file);
  }
  renameSync(unfinished, folder);
}

async function becomeOwner() {
  mkdirSync(dirname(folder), { recursive: true });
  accessSync(dirname(folder), constants.W_OK);
  let waitedMs = 0;
  for (;;) {
    const release = await lockFolder(dirname(folder));
    if (release) {
      process.once('exit', release);
      return true;
    }
    if (waitedMs > PREVIOUS_OWNER_MS) return false;
    // A random pause: two engines that start at once would otherwise keep blocking each other.
    const pauseMs = 25 + Math.random() * 50;
    await pause(pauseMs);
    // Time only counts once there is a database: while one is being made, its engine can't react to the end of its service.
    if (existsSync(folder)) waitedMs += pauseMs;
  }
}

/** @type {PGlite | undefined} */
let db;

/** @returns {Promise<{ port: number, password: string } | { refused: string }>} */
async function start() {
  if (!(await becomeOwner())) return { refused: 'IN_USE' };
  if (!existsSync(folder)) await make();
  else if (readFileSync(join(folder, 'PG_VERSION'), 'utf8').trim() !== POSTGRES_MAJOR)
    return { refused: 'OTHER_VERSION' };
  db = await open(folder);
  const password = randomBytes(24).toString('base64url');
  const server = createConnectionServer(db, password).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address());
  return { port, password };
}

/** The engine doesn't say why it can't start. One reason is a disk without room for its next journal file. */
function hasRoom() {
  const { bavail, bsize } = statfsSync(dirname(folder));
  return bavail * bsize > JOURNAL_FILE_BYTES;
}

// Both signals come to the whole process group at Ctrl+C; the service still has answers to finish.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => {});
process.on('disconnect', async () => {
  await db?.close();
  process.exit(0);
});
// A service that ended while this program was still loading has told nobody.
if (!process.connected) process.exit(0);

const answer = await start().catch((error) => {
  if ('errno' in error || !hasRoom()) return { refused: 'NOT_WRITABLE' };
  console.error(error.stack);
  return { refused: 'DIED' };
});
// The service may be gone by now.
process.send?.(answer, () => 'refused' in answer && process.exit(1));
