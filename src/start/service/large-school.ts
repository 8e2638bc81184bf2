import { join } from 'node:path';
import { sql } from 'drizzle-orm';
import { cleanUp } from '#service/clean-up.ts';
import { openDatabase } from '#service/database/open.ts';
import { keepSecrets } from '#service/sealed.ts';
import type { Settings } from '#service/settings.ts';
import { jobs } from './areas.ts';
import statements from './large-school.sql?raw';
import { fillEmptyDatabase } from './sample.ts';
import { createServer } from './server.ts';

export { readSettings } from '#service/settings.ts';

/** For benches: the sample's school with 2,000 students, after three years. */
export async function fillWithLargeSchool(settings: Settings) {
  if (!(await fillEmptyDatabase(settings))) return;
  const { db, close } = await openDatabase(settings);
  try {
    await db.execute(sql.raw(statements));
    if (settings.databaseUrl) await db.execute(sql`vacuum (analyze)`); // as a server does by itself, in its time
  } finally {
    await close();
  }
}

/** The service without its timer: benches start its jobs themselves. */
export async function openService(settings: Settings) {
  await keepSecrets(settings);
  const { db, close } = await openDatabase(settings);
  const server = await createServer(db, settings);
  return {
    db,
    jobs: [...jobs, cleanUp(join(settings.dataDir, 'files'))],
    origin: await server.listen({ port: 0, host: '127.0.0.1' }),
    async stop() {
      await server.close();
      await close();
    },
  };
}
