import { sql } from 'drizzle-orm';
import { forEachAlone } from '../jobs.ts';
import type { Db } from './db.ts';
import { isEmbedded } from './engine.ts';

/** A table up to this size is done in a moment. */
const QUICKLY_DONE = 32 * 1024 * 1024;

/** During the day, when everybody waits for the engine meanwhile. */
export const vacuumSmall = (db: Db) => vacuum(db, { mostBytes: QUICKLY_DONE });

/** Also tables of which a stop has forgotten that they changed; where nothing did, it is done at once. */
export const vacuumAll = (db: Db) => vacuum(db, { isAll: true });

/**
 * Makes the room of removed rows usable again and tells the planner how large the tables are. A server has a process
 * for that, the embedded engine none. It forgets at each stop which tables have changed, but not how many pages they had
 * at the last vacuum; long texts lie in a table of their own.
 */
export async function vacuum(db: Db, { mostBytes = Number.MAX_SAFE_INTEGER, isAll = false } = {}) {
  const { rows } = await db.execute<{ name: string; hasChanged: boolean }>(sql`
    select quote_ident(known.relname) as name, bool_or(
      pg_relation_size(part.oid) > 8192 * part.relpages * (case when part.relpages < 100 then 1 else 1.2 end)
      or coalesce(n_dead_tup > 1000 + n_live_tup / 5 or n_mod_since_analyze > 100 + n_live_tup / 5, false)
    ) as "hasChanged"
    from pg_class known
    join pg_class part on part.oid in (known.oid, known.reltoastrelid)
    left join pg_stat_all_tables changes on changes.relid = part.oid
    where known.relnamespace = 'public'::regnamespace and known.relkind = 'r' and ${isEmbedded}
      and pg_relation_size(known.oid) <= ${mostBytes}
    group by known.oid, known.relname`);
  await forEachAlone(
    rows.filter(({ hasChanged }) => hasChanged || isAll),
    ({ name, hasChanged }) => db.execute(sql.raw(`vacuum ${hasChanged ? '(analyze)' : ''} ${name}`)),
  );
}
