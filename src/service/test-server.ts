import pg from 'pg';
import { startPostgres } from '../../scripts/postgres-programs.mjs';
import { openDatabase } from './database/open.ts';

/** With TEST_DATABASE=server, the tests of this run use a PostgreSQL server of their own. */
export default async function startTestServer() {
  if (process.env.TEST_DATABASE !== 'server') return;
  const server = await startPostgres('-F', '-c', 'max_connections=300');
  if (!server) throw new Error('TEST_DATABASE=server needs the programs of PostgreSQL on this machine');
  const client = new pg.Client({ connectionString: server.url });
  await client.connect();
  await client.query('create database template_kelan');
  await client.end();
  const template = await openDatabase({ dataDir: '', databaseUrl: server.url.replace(/postgres$/, 'template_kelan') });
  await template.close();
  process.env.TEST_DATABASE_SERVER = server.url;
  return server.stop;
}
