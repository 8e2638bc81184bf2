import pg from 'pg';

const MOST_STATEMENTS = 200;
let clientsMade = 0;

/** Lets the database plan each statement once for a connection: half of what a small query costs. */
export class PlanningClient extends pg.Client {
  /** The connections of the embedded engine share one session, so the names of their prepared statements must differ. */
  readonly #number = ++clientsMade;
  readonly #names = new Map<string, string>();

  // biome-ignore lint/suspicious/noExplicitAny: the driver's own signature has a dozen forms
  override query(statement: any, values?: any, callback?: any): any {
    if (values?.length > 0 && statement.text && !statement.name) {
      const name = this.#nameOf(statement.text);
      return super.query({ ...statement, name }, values, callback);
    }
    return super.query(statement, values, callback);
  }

  #nameOf(text: string) {
    const known = this.#names.get(text);
    if (known || this.#names.size >= MOST_STATEMENTS) return known;
    const name = `s${this.#number}_${this.#names.size}`;
    this.#names.set(text, name);
    return name;
  }
}

/** Whoever uses a connection that breaks gets the error; without these listeners it would end the whole service. */
export function createPool(config: pg.PoolConfig) {
  const pool = new pg.Pool({ Client: PlanningClient, idleTimeoutMillis: 0, ...config });
  pool.on('error', () => {});
  pool.on('connect', (client) => client.on('error', () => {}));
  return pool;
}
