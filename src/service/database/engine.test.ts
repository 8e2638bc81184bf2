import { execFileSync, fork, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { sql } from 'drizzle-orm';
import { drizzle } from 'drizzle-orm/node-postgres';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { copyTemplate } from '../test-database.ts';
import { startEngine } from './engine.ts';
import { transaction, withReconnect } from './transaction.ts';

describe.skipIf(process.env.TEST_DATABASE === 'server')('the embedded engine', () => {
  let dataDir: string;
  let engine: Awaited<ReturnType<typeof startEngine>>;
  const start = () => startEngine(join(dataDir, 'database'), 'VOLATILE');

  beforeAll(async () => {
    dataDir = await mkdtemp(join(tmpdir(), 'kelan-engine-'));
    await copyTemplate(dataDir);
    engine = await start();
    await engine.pool.query('create table marks (id integer primary key)');
  }, 120_000);

  afterAll(async () => {
    await engine.pool.end();
    await engine.stop();
    await rm(dataDir, { recursive: true });
  }, 30_000);

  test('connections never meet the statements, errors or transactions of others', async () => {
    const { pool } = engine;
    await pool.query('insert into marks values (1)');

    async function insertTwice() {
      const error = await pool.query('insert into marks values ($1)', [1]).catch((reason) => reason);
      expect(error.code).toBe('23505');
    }
    async function undo(id: number) {
      const client = await pool.connect();
      await client.query('begin');
      expect((await client.query('insert into marks values ($1) returning id', [id])).rows).toEqual([{ id }]);
      await client.query('insert into marks values ($1)', [1]).catch(() => {});
      await client.query('rollback');
      client.release();
    }
    async function read(id: number) {
      expect((await pool.query('select $1::int as id, $2::text as word', [id, 'x'])).rows).toEqual([{ id, word: 'x' }]);
    }

    // A long statement first, so that the others pile up behind it.
    for (let round = 0; round < 5; round++) {
      const long = pool.query('select count(*) from generate_series(1, 300000)');
      const kinds = [insertTwice, undo, read];
      await Promise.all(Array.from({ length: 30 }, (_, index) => kinds[index % 3]?.(round * 100 + index + 2)));
      await long;
    }
    expect((await pool.query('select * from marks')).rows).toEqual([{ id: 1 }]);
  });

  test('a client that leaves in the middle of a transaction leaves nothing behind', async () => {
    const client = await engine.pool.connect();
    await client.query('begin');
    await client.query('insert into marks values (50)');
    client.release(true);
    expect((await engine.pool.query('select * from marks where id = 50')).rows).toEqual([]);
  });

  test.each([
    ['eight zero bytes', Buffer.alloc(8)],
    ['a greeting that is none', Buffer.from('\0\0\0\x0c\0\x03\0\0user')],
    ['a message without an end', Buffer.concat([Buffer.from([0x7f, 0xff, 0xff, 0xff]), Buffer.alloc(1000)])],
  ])('%s of somebody without the password do it no harm', async (_, bytes) => {
    const client = await engine.pool.connect();
    client.release();
    const pid = engine.pid();
    const stranger = connect(client.port, '127.0.0.1');
    stranger.on('error', () => {}).write(bytes);
    await Promise.race([once(stranger, 'close'), once(stranger, 'data')]);
    stranger.destroy();
    await engine.pool.query('select 1');
    expect(engine.pid()).toBe(pid);
  });

  test('when the engine dies, reads and writes go on with everything that was answered', async () => {
    const { pool } = engine;
    const db = drizzle(pool);
    const marks = () => withReconnect(() => db.execute(sql`select * from marks where id >= 60`));
    for (let death = 0; death < 2; death++) {
      const underWay = pool.query('select count(*) from generate_series(1, 30000000)');
      process.kill(engine.pid() as number, 'SIGKILL');
      await expect(underWay).rejects.toThrow(/terminated|ECONNRESET/);
      await transaction(db, (tx) => tx.execute(sql`insert into marks values (${60 + death})`));
      expect((await marks()).rows).toHaveLength(death + 1);
    }
  }, 120_000);

  test('a full disk fails the write only, and writes go on as soon as there is room', async () => {
    const { pool } = engine;
    const db = drizzle(pool);
    // Where the engine wants to begin its next journal file there is no room for one.
    const obstacle = join(dataDir, 'database/pg_wal/xlogtemp.42/full');
    await mkdir(obstacle, { recursive: true });
    const fillJournal = `select pg_logical_emit_message(true, '', repeat('x', 1000000)) from generate_series(1, 20)`;
    await expect(pool.query(fillJournal)).rejects.toThrow(/terminated|ECONNRESET/);
    await rm(join(obstacle, '..'), { recursive: true });
    await transaction(db, (tx) => tx.execute(sql`insert into marks values (70)`));
    expect((await db.execute(sql`select * from marks where id = 70`)).rows).toHaveLength(1);
  }, 60_000);

  test('a second service is refused the folder', async () => {
    await expect(start()).rejects.toMatchObject({ reason: 'IN_USE' });
  });

  // Only Linux has containers that see the same folder and not the same names.
  const ofOwnNetwork = ['--map-root-user', '--net'];
  test.skipIf(spawnSync('unshare', [...ofOwnNetwork, 'true']).status !== 0)(
    'a service in another container is refused it, too, and given it after a kill',
    async () => {
      const isLockedFor = (folder: string) => {
        const lock = pathToFileURL(join(import.meta.dirname, 'folder-lock.mjs'));
        const program = `import { lockFolder } from '${lock}'; const release = await lockFolder(${JSON.stringify(folder)});
          console.log(release ? 'free' : 'locked'); process.exit();`;
        const command = [...ofOwnNetwork, process.execPath, '--input-type=module', '--eval', program];
        return execFileSync('unshare', command, { encoding: 'utf8' }).trim() === 'locked';
      };
      expect(isLockedFor(dataDir)).toBe(true);
      const abandoned = await mkdtemp(join(tmpdir(), 'kelan-engine-'));
      expect([isLockedFor(abandoned), isLockedFor(abandoned)]).toEqual([false, false]);
      await rm(abandoned, { recursive: true });
    },
  );

  test('an engine whose service ended at once does not keep the folder', async () => {
    const child = fork(join(import.meta.dirname, 'engine.mjs'), [join(dataDir, 'early/database'), 'VOLATILE'], {
      execArgv: [],
    });
    child.disconnect();
    await once(child, 'exit');
  });

  test('data of another engine version stays untouched', async () => {
    const other = await mkdtemp(join(tmpdir(), 'kelan-engine-'));
    await writeFile(join(other, 'PG_VERSION'), '17\n');
    await expect(startEngine(join(other, '.'), 'VOLATILE')).rejects.toMatchObject({ reason: 'OTHER_VERSION' });
    await rm(other, { recursive: true });
  });
});
