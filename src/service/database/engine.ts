import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { sql } from 'drizzle-orm';
import { PROJECT_FOLDER } from '../settings.ts';
import { createPool, PlanningClient } from './pool.ts';

/** Whether the embedded engine answers and no server, in SQL. */
export const isEmbedded = sql`exists (
  select from pg_stat_activity where pid = pg_backend_pid() and backend_type = 'standalone backend')`;

const PROGRAM = join(PROJECT_FOLDER, 'src/service/database/engine.mjs');
const RESTART_PAUSE_MS = 200;
const LONGEST_WAIT_MS = 10_000;

export type EngineRefusal = 'IN_USE' | 'OTHER_VERSION' | 'NOT_WRITABLE' | 'DIED';
/** The engine did not start, and starting it again would not help. */
export class EngineRefused extends Error {
  readonly reason: EngineRefusal;

  constructor(reason: EngineRefusal) {
    super(`The database engine did not start: ${reason}`);
    this.reason = reason;
  }
}

interface Address {
  port: number;
  password: string;
}

/** VOLATILE, for tests: quicker, and lost or damaged when the machine loses power. */
export type Durability = 'DURABLE' | 'VOLATILE';

/** Runs the embedded engine beside the service and starts it again when it dies; new connections wait for it. */
export async function startEngine(folder: string, durability: Durability = 'DURABLE') {
  let child: ChildProcess;
  let stopped = false;

  function launch(): Promise<Address> {
    child = fork(PROGRAM, [folder, durability], { execArgv: [], stdio: ['ignore', 'ignore', 'inherit', 'ipc'] });
    return new Promise((resolve, reject) => {
      child.once('message', (message: Address | { refused: EngineRefusal }) =>
        'refused' in message ? reject(new EngineRefused(message.refused)) : resolve(message),
      );
      child.once('exit', () => reject(new EngineRefused('DIED')));
    });
  }

  const isRunning = () => child.exitCode === null && child.signalCode === null;

  async function relaunchOnDeath() {
    while (!stopped) {
      if (isRunning()) await once(child, 'exit');
      address = pause(RESTART_PAUSE_MS).then(() => (stopped ? Promise.reject(new EngineRefused('DIED')) : launch()));
      await address.catch(() => {});
    }
  }

  let address = launch();
  await address;
  relaunchOnDeath();

  class EngineClient extends PlanningClient {
    // biome-ignore lint/suspicious/noExplicitAny: the pool calls it with a callback, others await it
    override connect(callback?: any): any {
      const tooLong = pause(LONGEST_WAIT_MS, undefined, { ref: false }).then(() => {
        throw new EngineRefused('DIED');
      });
      const connected = Promise.race([address, tooLong]).then((place) => {
        Object.assign(this, place);
        return super.connect();
      });
      return callback ? connected.then(() => callback(), callback) : connected;
    }
  }

  return {
    pool: createPool({ Client: EngineClient, host: '127.0.0.1', user: 'postgres', database: 'postgres', max: 4 }),
    pid: () => child.pid,
    async stop() {
      stopped = true;
      if (!isRunning()) return;
      child.disconnect();
      await once(child, 'exit');
    },
  };
}
