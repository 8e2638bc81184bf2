import { and, asc, eq, lte, sql } from 'drizzle-orm';
import type { Db } from './database/db.ts';
import { logError } from './log.ts';
import { jobs } from './tables.ts';

/** Work that the service does by itself. All of it is listed in areas.ts. */
export interface Job {
  kind: string;
  /** How often it runs by itself. Without it, when somebody schedules it. */
  everyMinutes?: number;
  /** May run again after a failure or a crash, so it must do no harm the second time. */
  run(db: Db, payload: unknown): unknown;
}

const TICK_MS = 10_000;
const MOST_TRIES = 10;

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
    try {
      await job?.run(db, payload);
      if (job?.everyMinutes) {
        const runAt = new Date(Date.now() + job.everyMinutes * 60_000);
        await db.update(jobs).set({ runAt, tries: 0 }).where(thisOne);
      } else await db.delete(jobs).where(thisOne);
    } catch (error) {
      logError(error);
      if (tries >= MOST_TRIES && !job?.everyMinutes) await db.delete(jobs).where(thisOne);
    }
  }
}

/** Puts the next try off before it begins: so a job is neither done twice at once nor lost when the service dies. */
async function takeDueJob(db: Db) {
  const next = db
    .select({ key: jobs.key })
    .from(jobs)
    .where(lte(jobs.runAt, sql`now()`))
    .orderBy(asc(jobs.runAt))
    .limit(1)
    .for('update', { skipLocked: true });
  const [taken] = await db
    .update(jobs)
    .set({
      tries: sql`${jobs.tries} + 1`,
      runAt: sql`now() + least(power(2, ${jobs.tries}), 60) * interval '1 minute'`,
    })
    .where(and(eq(jobs.key, sql`(${next})`)))
    .returning();
  return taken;
}

/** Looks for due work every few seconds until the returned function is called. */
export async function startJobs(db: Db, known: Job[]) {
  for (const { kind, everyMinutes } of known) {
    if (everyMinutes) await db.insert(jobs).values({ key: kind, kind, runAt: new Date() }).onConflictDoNothing();
  }
  let running = Promise.resolve();
  let stopped = false;
  const tick = async () => {
    running = runDueJobs(db, known).catch(logError);
    await running;
    if (!stopped) timer = setTimeout(tick, TICK_MS);
  };
  let timer = setTimeout(tick, TICK_MS);
  return async () => {
    stopped = true;
    clearTimeout(timer);
    await running;
  };
}
