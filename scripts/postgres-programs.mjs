// PostgreSQL's own programs (initdb, postgres), when the machine has them: a server that lives as long as a run.
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import pg from 'pg';

const NOBODY = 65534;

/** The folder in which they lie. */
export function postgresPrograms() {
  const debian = '/usr/lib/postgresql';
  const versions = existsSync(debian) ? readdirSync(debian).map((version) => join(debian, version, 'bin')) : [];
  return [...versions, ...(process.env.PATH ?? '').split(delimiter)].find((folder) =>
    existsSync(join(folder, 'initdb')),
  );
}

/**
 * Starts a server with an empty database; undefined without the programs.
 * @param {string[]} options of `postgres`
 */
export async function startPostgres(...options) {
  const programs = postgresPrograms();
  if (!programs) return undefined;
  const folder = mkdtempSync(join(tmpdir(), 'kelan-postgres-'));
  // The server refuses to run as root.
  const user = process.getuid?.() === 0 ? { uid: NOBODY, gid: NOBODY } : {};
  if (user.uid) {
    chownSync(folder, NOBODY, NOBODY);
    chmodSync(folder, 0o700);
  }
  const port = 20_000 + (process.pid % 10_000);
  const quietly = { ...user, cwd: folder, stdio: /** @type {'ignore'} */ ('ignore') };
  const making = ['-D', folder, '-U', 'postgres', '-E', 'UTF8', '--locale=C', '-A', 'trust', '-N'];
  execFileSync(join(programs, 'initdb'), making, quietly);
  const place = ['-D', folder, '-p', String(port), '-h', '127.0.0.1', '-k', ''];
  const server = spawn(join(programs, 'postgres'), [...place, ...options], quietly);
  const url = `postgres://postgres@127.0.0.1:${port}/postgres`;
  await untilReady(url);
  return {
    url,
    async stop() {
      server.kill('SIGINT');
      await once(server, 'exit');
      rmSync(folder, { recursive: true });
    },
  };
}

/** @param {string} url */
async function untilReady(url, attempts = 100) {
  const client = new pg.Client({ connectionString: url });
  try {
    await client.connect();
  } catch (error) {
    if (attempts === 0) throw error;
    await pause(100);
    await untilReady(url, attempts - 1);
  } finally {
    await client.end().catch(() => {});
  }
}
