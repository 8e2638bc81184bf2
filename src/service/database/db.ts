import type { NodePgQueryResultHKT } from 'drizzle-orm/node-postgres';
import type { PgDatabase } from 'drizzle-orm/pg-core';

/** A database or a transaction: the first parameter of every function that speaks SQL. */
export type Db = PgDatabase<NodePgQueryResultHKT>;
