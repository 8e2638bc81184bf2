import type { Db } from './db.ts';

/**
 * For what nearly every request asks: the SQL of such a query is built once, and not each time. What changes in it are
 * `sql.placeholder`s. Within a transaction it is built like any other.
 */
export function prepared<Query>(build: (db: Db) => { prepare(name: string): Query }): (db: Db) => Query {
  const built = new WeakMap<Db, Query>();
  return (db) => {
    const known = built.get(db);
    if (known) return known;
    const query = build(db).prepare(''); // the connection has a name of its own for each text
    built.set(db, query);
    return query;
  };
}
