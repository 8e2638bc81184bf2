import { and, asc, eq, lte, sql } from 'drizzle-orm';
import { addCalendarDays, shanghaiToday } from '#core/time/school-dates.ts';
import type { Db } from './database/db.ts';
import { isDatabaseLost, withReconnect } from './database/transaction.ts';
import { logError } from './log.ts';
import { jobs } from './tables.ts';

/** Work that the service does by itself. All of it is listed in areas.ts. */
export interface Job {
  kind: string;
  /** How often it runs by itself. Without this and `daily`, when somebody schedules it. */
  everyMinutes?: number;
  /** true: each night at three o'clock in China, or at the next start when the service was off. */
  daily?: true;
  /** How often it is tried when it fails: 10 times, if nothing else is said. Work that comes round never ends. */
  mostTries?: number;
  /** May run again after a failure or a crash, so it must do no harm the second time. */
  run(db: Db, payload: unknown): unknown;
  /** After the last failure. */
  giveUp?(db: Db, payload: unknown): Promise<unknown>;
}

const TICK_MS = 10_000;
const MOST_TRIES = 10;
const MINUTE_MS = 60_000;
/** After this time a job that was begun is taken for lost, with the service that ran it. */
const LOST_AFTER_MS = 10 * MINUTE_MS;
const inFuture = (ms: number) => new Date(Date.now() + ms);
const NIGHT = 'T03:00:00+08:00';

function nextRound({ everyMinutes, daily }: Job): Date | null {
  if (everyMinutes) return inFuture(everyMinutes * MINUTE_MS);
  if (!daily) return null;
  const tonight = new Date(shanghaiToday() + NIGHT);
  return tonight.getTime() > Date.now() ? tonight : new Date(addCalendarDays(shanghaiToday(), 1) + NIGHT);
}

/** For a job that does something for many: where it fails for one, the others have theirs all the same. */
export async function forEachAlone<Item>(items: Iterable<Item>, work: (item: Item) => unknown) {
  for (const item of items) {
    try {
      await work(item);
    } catch (error) {
      if (isDatabaseLost(error)) throw error;
      logError(error);
    }
  }
}

/** Schedules work in the transaction that asks for it. The same key again moves it to the new time. */
export async function schedule(db: Db, job: { kind: string; key: string; runAt?: Date; payload?: unknown }) {
  const row = { runAt: new Date(), payload: null, ...job, tries: 0 };
  await db.insert(jobs).values(row).onConflictDoUpdate({ target: jobs.key, set: row });
}

/** Does everything that is due, one after the other; several services on one database share the work. */
export async function runDueJobs(db: Db, known: Job[]) {
  for (let due = await takeDueJob(db); due; due = await takeDueJob(db)) {
    const { key, kind, payload, tries } = due;
    const job = known.find((candidate) => candidate.kind === kind);
    // Scheduled anew while it ran, it counts its tries from 0 again and stays.
    const thisOne = and(eq(jobs.key, key), eq(jobs.tries, tries));
    const runAt = job && nextRound(job);
    let next = runAt ? { runAt, tries: 0 } : null;
    try {
      await job?.run(db, payload);
    } catch (error) {
      logError(error);
      if (next || tries < (job?.mostTries ?? MOST_TRIES)) {
        next = { runAt: inFuture(Math.min(2 ** tries, 60) * MINUTE_MS), tries };
      } else await job?.giveUp?.(db, payload).catch(logError);
    }
    await withReconnect(() => (next ? db.update(jobs).set(next).where(thisOne) : db.delete(jobs).where(thisOne)));
  }
}

/** Puts the job off before it begins: so it is neither done twice at once nor lost when the service dies. */
async function takeDueJob(db: Db) {
  const next = db
    .select({ key: jobs.key })
    .from(jobs)
    .where(lte(jobs.runAt, new Date()))
    .orderBy(asc(jobs.runAt))
    .limit(1)
    .for('update', { skipLocked: true });
  const [taken] = await db
    .update(jobs)
    .set({ tries: sql`${jobs.tries} + 1`, runAt: inFuture(LOST_AFTER_MS) })
    .where(eq(jobs.key, sql`(${next})`))
    .returning();
  return taken;
}

/** Looks for due work every few seconds until the returned function is called. */
export async function startJobs(db: Db, known: Job[]) {
  for (const job of known) {
    const next = nextRound(job);
    if (!next) continue;
    // A clock that was ahead for a while must not keep it waiting for as long.
    const runAt = sql`least(${jobs.runAt}, ${next})`;
    const row = { key: job.kind, kind: job.kind, runAt: new Date() };
    await db.insert(jobs).values(row).onConflictDoUpdate({ target: jobs.key, set: { runAt } });
  }
  // Each look takes what no earlier one has begun, so that a slow job holds up no other.
  const looks = new Set<Promise<void>>();
  const timer = setInterval(() => {
    const look = runDueJobs(db, known).catch(logError);
    looks.add(look);
    look.finally(() => looks.delete(look));
  }, TICK_MS);
  return async () => {
    clearInterval(timer);
    await Promise.all(looks);
  };
}
