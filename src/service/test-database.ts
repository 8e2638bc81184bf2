import { createHash, randomUUID } from 'node:crypto';
import { cpSync, existsSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, rename, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import pg from 'pg';
import { lockFolder } from './database/folder-lock.mjs';
import { migrations } from './database/migrate.ts';
import { type Database, openDatabase } from './database/open.ts';

const TEMPLATES = join(tmpdir(), 'kelan-test-database');
const HOUR_MS = 3_600_000;

/** A migrated database for one test file: a copy of one made before, in `dataDir` or on the server of the run. */
export async function openTestDatabase(dataDir: string): Promise<Database> {
  const server = process.env.TEST_DATABASE_SERVER;
  if (server) return copyOnServer(server);
  await copyTemplate(dataDir);
  return openDatabase({ dataDir, databaseUrl: undefined }, 'VOLATILE');
}

export async function copyTemplate(dataDir: string) {
  // The engine that made it may be gone before it could take its lock away.
  const filter = (path: string) => !basename(path).startsWith('lock-');
  cpSync(await template(), dataDir, { recursive: true, filter });
}

async function copyOnServer(server: string): Promise<Database> {
  const name = `test_${randomUUID().replaceAll('-', '')}`;
  const client = new pg.Client({ connectionString: server });
  await client.connect();
  await client.query(`create database ${name} template template_kelan`);
  await client.end();
  return openDatabase({ dataDir: '', databaseUrl: server.replace(/[^/]+$/, name) });
}

/** The first test that needs it makes the template, others wait; a changed migration asks for a new one. */
async function template(): Promise<string> {
  const folder = join(TEMPLATES, createHash('sha1').update(JSON.stringify(migrations)).digest('hex'));
  await mkdir(TEMPLATES, { recursive: true });
  while (!existsSync(folder)) {
    const release = await lockFolder(TEMPLATES);
    if (!release) {
      await pause(100);
      continue;
    }
    try {
      if (!existsSync(folder)) await makeTemplate(folder);
    } finally {
      release();
    }
  }
  return folder;
}

async function makeTemplate(folder: string) {
  const unfinished = await mkdtemp(`${folder}-`);
  const database = await openDatabase({ dataDir: unfinished, databaseUrl: undefined }, 'VOLATILE');
  await database.close();
  await rename(unfinished, folder);
  const others = (await readdir(TEMPLATES)).filter((name) => name !== basename(folder) && !name.startsWith('lock-'));
  for (const path of others.map((name) => join(TEMPLATES, name))) {
    if (await isOlderThan(path, HOUR_MS)) await rm(path, { recursive: true, force: true });
  }
}

async function isOlderThan(path: string, ageMs: number) {
  const found = await stat(path).catch(() => null);
  return found !== null && Date.now() - found.mtimeMs > ageMs;
}
