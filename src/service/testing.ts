import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll } from 'vitest';
import { areas } from '#start/service/areas.ts';
import { createServer } from '#start/service/server.ts';
import { keepSecrets } from './sealed.ts';
import { openTestDatabase } from './test-database.ts';

/** A service with a database of its own, and all areas or those given, that runs as long as the tests of a file. */
export function runTestService(served = areas) {
  const service = {} as Awaited<ReturnType<typeof start>>;
  beforeAll(async () => {
    Object.assign(service, await start(served));
  }, 60_000);
  afterAll(() => service.stop(), 60_000);
  return service;
}

async function start(served: typeof areas) {
  const dataDir = await mkdtemp(join(tmpdir(), 'kelan-test-'));
  await keepSecrets({ dataDir });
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
