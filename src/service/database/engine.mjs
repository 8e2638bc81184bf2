// The embedded PostgreSQL engine, run by the service in a process of its own. It ends with the service.
import { randomBytes } from 'node:crypto';
import { existsSync, fsyncSync, mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import { NodeFS } from '@electric-sql/pglite/nodefs';
import { createConnectionServer } from './engine-connections.mjs';
import { lockFolder } from './folder-lock.mjs';

/** The major version that the engine reads and writes; a newer engine gets its own number here. */
const POSTGRES_MAJOR = '19';
const PREVIOUS_OWNER_MS = 3000;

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

/** Made beside its place and moved there when complete: an interrupted first start leaves nothing half. */
async function make() {
  const unfinished = `${folder}.new`;
  rmSync(unfinished, { recursive: true, force: true });
  const db = await open(unfinished);
  await db.close();
  renameSync(unfinished, folder);
}

const refuse = (/** @type {string} */ reason) => process.send?.({ refused: reason }, () => process.exit(1));

/** @type {PGlite | undefined} */
let db;
// Both signals come to the whole process group at Ctrl+C; the service still has answers to finish.
process.on('SIGINT', () => {});
process.on('SIGTERM', () => {});
process.on('disconnect', async () => {
  await db?.close();
  process.exit(0);
});

mkdirSync(dirname(folder), { recursive: true });
const giveUpAt = Date.now() + PREVIOUS_OWNER_MS;
let owned = await lockFolder(dirname(folder));
while (!owned && Date.now() < giveUpAt) {
  await new Promise((resolve) => setTimeout(resolve, 50));
  owned = await lockFolder(dirname(folder));
}
if (!owned) refuse('IN_USE');
else if (existsSync(folder) && readFileSync(join(folder, 'PG_VERSION'), 'utf8').trim() !== POSTGRES_MAJOR)
  refuse('OTHER_VERSION');
else await start();

async function start() {
  if (!existsSync(folder)) await make();
  db = await open(folder);
  const password = randomBytes(24).toString('base64url');
  const server = createConnectionServer(db, password);
  server.listen(0, '127.0.0.1', () => {
    const { port } = /** @type {import('node:net').AddressInfo} */ (server.address());
    process.send?.({ port, password }, () => {}); // the service may be gone by now
  });
}
