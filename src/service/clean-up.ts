import { lt, sql } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import { isEmbedded } from './database/engine.ts';
import { removeOldFiles } from './files.ts';
import { forEachAlone, type Job } from './jobs.ts';
import { grants, idempotencyKeys, outbox } from './tables.ts';

/** A browser may send a write again from its offline queue as long as this. */
const KEPT_MS = 30 * 86_400_000;

export const cleanUp = (filesFolder: string): Job => ({
  kind: 'CLEAN_UP',
  everyMinutes: 60,
  async run(db) {
    const longAgo = new Date(Date.now() - KEPT_MS);
    await db.delete(idempotencyKeys).where(lt(idempotencyKeys.createdAt, longAgo));
    await db.delete(grants).where(lt(grants.expiresAt, longAgo));
    await db.delete(outbox).where(lt(outbox.at, longAgo));
    await removeOldFiles(db, filesFolder);
    await reuseRoom(db);
  },
});

/** Removed rows keep their room until somebody clears it. A server has a process for that, the embedded engine none. */
async function reuseRoom(db: Db) {
  const { rows } = await db.execute<{ name: string }>(sql`
    select quote_ident(relname) as name from pg_stat_user_tables
    where n_dead_tup > 1000 + n_live_tup / 5 and ${isEmbedded}`);
  await forEachAlone(rows, ({ name }) => db.execute(sql.raw(`vacuum (analyze) ${name}`)));
}
