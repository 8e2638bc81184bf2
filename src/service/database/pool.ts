import pg from 'pg';

/** Whoever uses a connection that breaks gets the error; without these listeners it would end the whole service. */
export function createPool(config: pg.PoolConfig) {
  const pool = new pg.Pool(config);
  pool.on('error', () => {});
  pool.on('connect', (client) => client.on('error', () => {}));
  return pool;
}
