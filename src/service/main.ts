import { drizzle } from 'drizzle-orm/node-postgres';
import pg from 'pg';
import { startEmbeddedEngine } from './database/embedded.ts';
import { migrate } from './database/migrate.ts';
import { createServer } from './server.ts';
import { readSettings } from './settings.ts';

const settings = readSettings();
const url = settings.databaseUrl ?? (await startEmbeddedEngine(settings.dataDir)).url;
const db = drizzle(new pg.Pool({ connectionString: url, max: 10 }));
await migrate(db);
const server = await createServer(db);
await server.listen({ port: settings.port, host: settings.host });
console.log(`http://${settings.host}:${settings.port}/workbench/`);
