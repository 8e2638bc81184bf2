import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { drizzle } from 'drizzle-orm/node-postgres';
import pg from 'pg';
import { startEmbeddedEngine } from './database/embedded.ts';
import { migrate } from './database/migrate.ts';
import { createServer } from './server.ts';

/** A running service with a database of its own. */
export async function startTestService() {
  const dataDir = await mkdtemp(join(tmpdir(), 'kelan-test-'));
  const engine = await startEmbeddedEngine(dataDir);
  const pool = new pg.Pool({ connectionString: engine.url });
  const db = drizzle(pool);
  await migrate(db);
  const server = await createServer(db);
  const origin = await server.listen({ port: 0, host: '127.0.0.1' });
  return {
    origin,
    db,
    async stop() {
      await server.close();
      await pool.end();
      engine.stop();
      await rm(dataDir, { recursive: true, force: true });
    },
  };
}
