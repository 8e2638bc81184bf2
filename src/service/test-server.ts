import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, chownSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import pg from 'pg';
import { postgresPrograms } from '../../scripts/postgres-programs.mjs';
import { openDatabase } from './database/open.ts';

const NOBODY = 65534;

/** With TEST_DATABASE=server, the tests of this run use a PostgreSQL server of their own. */
export default async function startTestServer() {
  if (process.env.TEST_DATABASE !== 'server') return;
  const programs = postgresPrograms();
  if (!programs) throw new Error('TEST_DATABASE=server needs the programs of PostgreSQL on this machine');

  const folder = mkdtempSync(join(tmpdir(), 'kelan-test-server-'));
  // The server refuses to run as root.
  const user = process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : {};
  if (user.uid) {
    chownSync(folder, NOBODY, NOBODY);
    chmodSync(folder, 0o700);
  }
  const port = 20_000 + (process.pid % 10_000);
  execFileSync(
    join(programs, 'initdb'),
    ['-D', folder, '-U', 'postgres', '-E', 'UTF8', '--locale=C', '-A', 'trust', '-N'],
    {
      ...user,
      cwd: folder,
      stdio: 'ignore',
    },
  );
  const options = ['-D', folder, '-p', String(port), '-h', '127.0.0.1', '-k', '', '-F', '-c', 'max_connections=300'];
  const server = spawn(join(programs, 'postgres'), options, { ...user, cwd: folder, stdio: 'ignore' });

  const url = `postgres://postgres@127.0.0.1:${port}/postgres`;
  await createWhenReady(url);
  const template = await openDatabase({ dataDir: '', databaseUrl: url.replace(/postgres$/, 'template_kelan') });
  await template.close();
  process.env.TEST_DATABASE_SERVER = url;

  return async () => {
    server.kill('SIGINT');
    await once(server, 'exit');
    rmSync(folder, { recursive: true, force: true });
  };
}

async function createWhenReady(url: string, attempts = 100): Promise<void> {
  const client = new pg.Client({ connectionString: url });
  try {
    await client.connect();
    await client.query('create database template_kelan');
  } catch (error) {
    if (attempts === 0) throw error;
    await pause(100);
    return createWhenReady(url, attempts - 1);
  } finally {
    await client.end().catch(() => {});
  }
}
