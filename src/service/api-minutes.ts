/*
 * Counts API answers by endpoint in memory and writes the sums down minute by minute. The hooks of
 * `measureAnswers` fill a map, which `keepApiMinutes` takes at the end of each minute, queues and
 * passes to `storeMinute`. Taking empties the map, so one measurer can serve only one keeper. In
 * one transaction the minute's total and its endpoints are stored and added to the hour.
 */
import { randomUUID } from 'node:crypto';
import { sql } from 'drizzle-orm';
import { boolean, doublePrecision, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import type { FastifyInstance, FastifyRequest } from 'fastify';
import { instant } from './columns.ts';
import type { Db } from './database/db.ts';
import { transaction } from './database/transaction.ts';
import { logError } from './log.ts';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const SLOW_MS = 1000;
/** A timer that fires later than this was held up because the machine slept. */
const LATE_MS = 10_000;
/**
 * While the database can't be written, up to 60 minutes wait in memory, an hour's worth; after
 * that the oldest is dropped.
 */
const MOST_PENDING = 60;

const figures = {
  requests: integer('requests').notNull(),
  /** Answers of 500 and more. */
  errors: integer('errors').notNull(),
  durationSamples: integer('duration_samples').notNull(),
  durationMs: doublePrecision('duration_ms').notNull(),
  maxDurationMs: doublePrecision('max_duration_ms'),
  slowRequests: integer('slow_requests').notNull(),
};

export const apiMinutes = pgTable('api_minutes', {
  at: instant('at').notNull(),
  process: uuid('process').notNull(),
  isComplete: boolean('is_complete').notNull(),
  ...figures,
});

export const apiEndpointMinutes = pgTable('api_endpoint_minutes', {
  at: instant('at').notNull(),
  process: uuid('process').notNull(),
  endpoint: text('endpoint').notNull(),
  ...figures,
});

/**
 * Has no `process`, unlike the minutes: all processes add to the same row of an hour and endpoint.
 */
export const apiEndpointHours = pgTable('api_endpoint_hours', {
  at: instant('at').notNull(),
  endpoint: text('endpoint').notNull(),
  ...figures,
});

type Figures = Pick<typeof apiMinutes.$inferInsert, keyof typeof figures>;

/**
 * The maximum begins as null, which tells "nothing was timed" from an answer that took 0 ms.
 */
const none = (): Figures => ({
  requests: 0,
  errors: 0,
  durationSamples: 0,
  durationMs: 0,
  maxDurationMs: null,
  slowRequests: 0,
});

/** Answers since they were last taken, by endpoint. */
export interface MeasuredAnswers {
  take(): Map<string, Figures>;
}

const isUpload = ({ method, headers }: FastifyRequest) =>
  method !== 'GET' && Boolean(headers['content-type']) && !/json/i.test(String(headers['content-type']));

/** Adds up the answers of all endpoints. How long a file takes tells of the line it comes over, not of the service. */
export function measureAnswers(server: FastifyInstance): MeasuredAnswers {
  let answered = new Map<string, Figures>();
  // Requests answered with content that was ready as a whole. A stream is left out, as its time
  // depends on how fast the other side reads. Being weak, the set keeps no request alive.
  const sentAtOnce = new WeakSet<FastifyRequest>();

  server.addHook('onSend', async (request, _reply, content) => {
    if (content == null || typeof content === 'string' || Buffer.isBuffer(content)) sentAtOnce.add(request);
  });
  server.addHook('onResponse', async (request, reply) => {
    const { url } = request.routeOptions;
    if (!url?.startsWith('/api/')) return;
    // `url` is the route's pattern and not the address asked for, so all classes under `/:classId`
    // share one entry and the map stays small.
    const endpoint = `${request.method} ${url.replace('::', ':')}`; // a colon that begins no parameter is doubled
    const sum = answered.get(endpoint) ?? none();
    answered.set(endpoint, sum);
    sum.requests += 1;
    if (reply.statusCode >= 500) sum.errors += 1;
    // The request and its error are counted by now; only the timing is skipped. An average must
    // therefore divide `durationMs` by `durationSamples`, not by `requests`.
    if (!sentAtOnce.has(request) || isUpload(request)) return;
    const took = reply.elapsedTime;
    sum.durationSamples += 1;
    sum.durationMs += took;
    sum.maxDurationMs = Math.max(sum.maxDurationMs ?? 0, took);
    if (took >= SLOW_MS) sum.slowRequests += 1;
  });
  return {
    take() {
      // Swapped without an await between, so no answer falls between two maps, and the one handed
      // out is not changed by later answers.
      const taken = answered;
      answered = new Map();
      return taken;
    },
  };
}

interface Minute {
  at: Date;
  process: string;
  isComplete: boolean;
  endpoints: Map<string, Figures>;
}

function added(all: Iterable<Figures>): Figures {
  const sum = none();
  for (const one of all) {
    sum.requests += one.requests;
    sum.errors += one.errors;
    sum.durationSamples += one.durationSamples;
    sum.durationMs += one.durationMs;
    sum.slowRequests += one.slowRequests;
    if (one.maxDurationMs != null) sum.maxDurationMs = Math.max(sum.maxDurationMs ?? 0, one.maxDurationMs);
  }
  return sum;
}

/** Stores a minute once, however often it is tried. */
export const storeMinute = (db: Db, { at, process, isComplete, endpoints }: Minute) =>
  transaction(db, async (tx) => {
    // A minute that is already there returns no row, and the function ends before anything is
    // added to the hour. Without this, a second try after a commit whose reply was lost would
    // count the hour twice.
    const [stored] = await tx
      .insert(apiMinutes)
      .values({ at, process, isComplete, ...added(endpoints.values()) })
      .onConflictDoNothing()
      .returning({ at: apiMinutes.at });
    if (!stored || endpoints.size === 0) return;
    // In one order, or two processes could wait for each other.
    const rows = [...endpoints].sort(([a], [b]) => (a < b ? -1 : 1)).map(([endpoint, sum]) => ({ endpoint, ...sum }));
    await tx.insert(apiEndpointMinutes).values(rows.map((row) => ({ at, process, ...row })));
    // Cuts back to the full hour in UTC: 10:37 loses 37 minutes and becomes 10:00.
    const hour = new Date(at.getTime() - (at.getTime() % HOUR_MS));
    const more = (column: string) => sql.raw(`api_endpoint_hours.${column} + excluded.${column}`);
    await tx
      .insert(apiEndpointHours)
      .values(rows.map((row) => ({ at: hour, ...row })))
      .onConflictDoUpdate({
        target: [apiEndpointHours.at, apiEndpointHours.endpoint],
        set: {
          requests: more('requests'),
          errors: more('errors'),
          durationSamples: more('duration_samples'),
          durationMs: more('duration_ms'),
          maxDurationMs: sql`greatest(api_endpoint_hours.max_duration_ms, excluded.max_duration_ms)`,
          slowRequests: more('slow_requests'),
        },
      });
  });

/**
 * The next full minute, never the given time itself: 12:00:30 gives 12:01:00, and 12:01:00 gives
 * 12:02:00.
 */
const minuteAfter = (time: number) => time - (time % MINUTE_MS) + MINUTE_MS;

/** Writes each minute down as soon as it is over, until the returned function is called. */
export function keepApiMinutes(db: Db, answers: MeasuredAnswers) {
  const process = randomUUID();
  const pending: Minute[] = [];
  let writing = Promise.resolve();
  let end = minuteAfter(Date.now());
  // The first minute began before the counting did, so it is stored as incomplete.
  let isWhole = false;
  let timer: NodeJS.Timeout;

  async function write() {
    // A minute leaves the queue only after it was stored. When storing fails it stays in front and
    // is tried again with the next one.
    for (let next = pending[0]; next; next = pending[0]) {
      await storeMinute(db, next);
      pending.shift();
    }
  }

  function finish(isComplete: boolean) {
    pending.push({ at: new Date(end - MINUTE_MS), process, isComplete, endpoints: answers.take() });
    if (pending.length > MOST_PENDING) pending.shift();
    // Chained, so that two writes never run at once. The catch keeps the chain alive: a rejected
    // promise would skip every later write.
    writing = writing.then(write).catch(logError);
    return writing;
  }

  function wait() {
    timer = setTimeout(() => {
      // `abs` also notices a clock that was set back. After such a gap both the minute that ends
      // and the one just entered are incomplete, since neither was watched from start to end.
      const wasAway = Math.abs(Date.now() - end) > LATE_MS;
      finish(isWhole && !wasAway);
      isWhole = !wasAway;
      // Counted from the planned end, not from now, so that small delays of the timer don't add
      // up.
      end = minuteAfter(wasAway ? Date.now() : end);
      wait();
    }, end - Date.now());
  }
  wait();
  // Stores the minute that has begun as incomplete. The promise settles once the queue was tried,
  // so await it before closing the database.
  return () => {
    clearTimeout(timer);
    return finish(false);
  };
}
