import { lt } from 'drizzle-orm';
import { removeOldFiles } from './files.ts';
import type { Job } from './jobs.ts';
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
  },
});
