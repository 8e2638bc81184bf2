import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { areas } from './areas.ts';
import { createServer } from './server.ts';
import { openTestDatabase } from './test-database.ts';

/** A running service with a database of its own, and all areas or those given. */
export async function startTestService(served = areas) {
  const dataDir = await mkdtemp(join(tmpdir(), 'kelan-test-'));
  const database = await openTestDatabase(dataDir);
  const server = await createServer(database.db, { dataDir }, served);
  const origin = await server.listen({ port: 0, host: '127.0.0.1' });
  return {
    origin,
    dataDir,
    db: database.db,
    async stop() {
      await server.close();
      await database.close();
      await rm(dataDir, { recursive: true, force: true });
    },
  };
}

/** The smallest picture. */
export const PIXEL = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
