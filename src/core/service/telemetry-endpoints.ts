/*
 * Takes in what browsers report: usage events, errors, page views, performance samples, clicks and
 * scrolling, and how a new user arrived. The schemas do most of the work, cutting, cleaning and
 * redacting values before a handler sees them. The five public handlers then check the daily
 * allowance, add what the session or envelope knows and insert. Where the client supplies an id, a
 * repeated report is ignored. Attribution alone needs a session and keeps up to two rows per user,
 * the first touch and the latest.
 */
import { eq, sql } from 'drizzle-orm';
import { z } from 'zod';
import { findRouteByPath } from '#core/registries/routes.ts';
import { hasDailyRoom } from '#service/daily-room.ts';
import type { Api, Call } from '#service/endpoint.ts';
import { fail } from '#service/fail.ts';
import { announcedLength } from '#service/request-body.ts';
import { acquisitionChannel } from './acquisition-channel.ts';
import { redact } from './redaction.ts';
import { users } from './tables.ts';
import {
  acquisitionTouches,
  clientErrors,
  pageViews,
  performanceSamples,
  usageEvents,
  visualObservations,
} from './telemetry-tables.ts';

const KIB = 1024;
/**
 * One day: 24 × 60 × 60 × 1000 milliseconds.
 */
const FIRST_TOUCH_MS = 86_400_000;
/** Enough for some hundred teachers behind one address: at work, and when an error hits all of them at once. */
const SCHOOL_AT_WORK = { max: 3000, timeWindow: '1 minute' };
const SCHOOL_IN_TROUBLE = { max: 600, timeWindow: '1 minute' };

/** Without NUL and halves of emojis, which cutting may leave: the database refuses both. */
const text = (max: number) => z.string().transform((value) => value.slice(0, max).replace(/[\0\p{Surrogate}]/gu, ''));
/**
 * A value of the wrong type becomes null instead of failing the object around it.
 */
const optional = (max: number) => text(max).nullish().catch(null);

/** The page's path below the workbench's base, without the query, which may hold tokens, and without the id of a pupil. */
const route = text(1000)
  .transform((address) => {
    // '/workbench/class/roster?token=secret' becomes '/class/roster', and '/workbench' alone
    // becomes '/'. The lookahead leaves a path such as '/workbenches' whole.
    const path = address.replace(/[?#].*$/s, '').replace(/^\/workbench(?=\/|$)/, '') || '/';
    // A registered route is stored as its pattern, so '/class/roster/7f3a/notes' ends up as
    // '/class/roster/:id'. Other paths are kept as they are, up to 200 characters.
    return findRouteByPath(path)?.path ?? path.slice(0, 200);
  })
  .nullish()
  .catch(null);

/**
 * Accepts 'class.student' but not 'Class' or 'a..b'. There is no fallback, so a bad id fails the
 * whole request.
 */
const pageId = z
  .string()
  .max(100)
  .regex(/^[a-z][a-z0-9]*([.-][a-z0-9]+)*$/);

/** A batch keeps what it has of valid events: one odd event must not cost the others. */
function batch<Event extends z.ZodType>(event: Event, max: number) {
  // The envelope itself must be right: without an array of events the request is refused. The cut
  // comes before the check, so invalid events use up places too, and with a maximum of 100 the
  // 101st is dropped even if the first was odd.
  return z.object({ events: z.array(z.unknown()) }).transform(({ events }) =>
    events.slice(0, max).flatMap((value) => {
      const read = event.safeParse(value);
      return read.success ? [read.data] : [];
    }),
  );
}

/**
 * Only a bad eventId or eventName costs the event; the other fields fall back to null. Keys not
 * listed are stripped, so a userId sent by the client does not get through.
 */
const UsageEvents = batch(
  z.object({
    eventId: z.string().regex(/^[\w-]{8,64}$/),
    eventName: z.string().regex(/^[a-z][a-z0-9_]{0,63}$/),
    result: z.enum(['SUCCESS', 'FAILURE']).nullish().catch(null),
    route,
    clientSurface: optional(40),
    attemptId: optional(64),
    clientOccurredAt: z.iso
      .datetime({ offset: true })
      .transform((at) => new Date(at))
      .nullish()
      .catch(null),
  }),
  100,
);

/**
 * Null, undefined and the empty string pass by redact, which gets only real text.
 */
const redacted = (max: number) => optional(max).transform((value) => value && redact(value));

/**
 * An event without a text message is dropped. Line breaks go before redaction, so redact sees the
 * message as it will be stored.
 */
const ClientErrors = batch(
  z.object({
    route,
    browser: z.enum(['chrome', 'safari', 'edge', 'firefox', 'other']).catch('other'),
    // In one line: the console copies it into a text field as a filter.
    message: text(1000).transform((message) => redact(message.replace(/\s+/g, ' ').trim())),
    stack: redacted(8000),
    componentStack: redacted(4000),
  }),
  20,
);

/**
 * Stricter than a batch: one invalid view or a 51st one fails the request.
 */
const PageViews = z.object({
  visitorId: z.uuid(),
  events: z.array(z.object({ eventId: z.uuid(), pageId })).max(50),
});

/**
 * Up to one hour. A missing, negative or larger value is stored as null, so one odd measurement
 * does not cost the sample.
 */
const milliseconds = z.number().min(0).max(3_600_000).nullable().catch(null);
const total = z.number().min(0).max(1e9).nullable().catch(null);
const count = z.int().min(0).max(1000).nullable().catch(null);

const PerformanceSample = z.object({
  sampleId: z.uuid(),
  pageId,
  observedMs: z.number().min(0).max(10_000),
  endedBy: z.enum(['timer', 'navigation', 'hidden', 'pagehide']),
  truncated: z.boolean(),
  metrics: z.object({
    ttfbMs: milliseconds,
    domReadyMs: milliseconds,
    loadMs: milliseconds,
    fcpMs: milliseconds,
    resourceCount: count,
    resourceDurationMs: total,
    resourceMaxMs: milliseconds,
    longTaskCount: count,
    longTaskDurationMs: total,
    longTaskMaxMs: milliseconds,
  }),
});

/**
 * Shared by both kinds of observation below.
 */
const observed = { observationId: z.uuid(), pageId, viewportBucket: z.enum(['narrow', 'standard', 'wide']) };
/**
 * Positions come as coarse buckets: a click falls into a grid of 20 by 40, and scroll depth goes
 * in steps of 10, so 90 passes and 95 does not. One invalid observation fails the request.
 */
const VisualObservations = z.object({
  schemaVersion: z.literal(1),
  windowId: z.uuid(),
  observations: z
    .array(
      z.discriminatedUnion('kind', [
        z.object({
          kind: z.literal('click'),
          ...observed,
          xBucket: z.int().min(0).max(19),
          yBucket: z.int().min(0).max(39),
        }),
        z.object({
          kind: z.literal('scroll'),
          ...observed,
          depthBucket: z.int().min(0).max(100).multipleOf(10),
          direction: z.enum(['none', 'up', 'down']),
          dwellBucket: z.enum(['0_5', '6_15', '16_30', '31_plus']),
        }),
      ]),
    )
    .max(50),
});

const Arrival = z.object({
  source: text(100).optional(),
  medium: text(100).optional(),
  campaign: text(100).optional(),
  referrer: text(255).optional(),
  referred: z.boolean().optional(),
});
const Attribution = z.object({ first: Arrival, latest: Arrival.optional() });

/** Anybody may send this, so it must not fill the disk. */
function demandRoom({ ctx, request }: Pick<Call<'public'>, 'ctx' | 'request'>) {
  // Callers without a session all pass null, so they do not use up the allowance of a signed-in
  // user.
  if (!hasDailyRoom(ctx.user?.id ?? null, announcedLength(request))) {
    fail(429, 'TOO_MANY_REQUESTS', '今天收到的使用记录过多');
  }
}

export function telemetryEndpoints(api: Api) {
  api.post(
    '/api/kelvo/v1/platform/usage-events',
    { access: 'public', body: UsageEvents, bodyLimit: 256 * KIB, rateLimit: SCHOOL_AT_WORK },
    async ({ db, ctx, body, request }) => {
      demandRoom({ ctx, request });
      // The userId comes last in the spread and is taken from the session. Without one it is
      // undefined and the column stays null.
      const rows = body.map((event) => ({ ...event, userId: ctx.user?.id }));
      // Drizzle throws on an empty list of values, and a batch of nothing but odd events is empty.
      // The conflict clause lets a client resend a batch whose answer it missed.
      if (rows.length > 0) await db.insert(usageEvents).values(rows).onConflictDoNothing();
    },
  );

  api.post(
    '/api/kelvo/v1/telemetry/errors',
    { access: 'public', body: ClientErrors, bodyLimit: 512 * KIB, rateLimit: SCHOOL_IN_TROUBLE },
    async ({ db, ctx, body, request }) => {
      demandRoom({ ctx, request });
      const rows = body.map((error) => ({ ...error, userId: ctx.user?.id }));
      // Errors bring no id of their own, so the same batch sent twice is stored twice.
      if (rows.length > 0) await db.insert(clientErrors).values(rows);
    },
  );

  api.post(
    '/api/kelvo/v1/platform/traffic/events',
    { access: 'public', body: PageViews, bodyLimit: 16 * KIB, rateLimit: SCHOOL_AT_WORK },
    async ({ db, ctx, body: { visitorId, events }, request }) => {
      demandRoom({ ctx, request });
      const rows = events.map((event) => ({ ...event, visitorId }));
      if (rows.length > 0) await db.insert(pageViews).values(rows).onConflictDoNothing();
    },
  );

  api.post(
    '/api/kelvo/v1/platform/performance/samples',
    { access: 'public', body: PerformanceSample, bodyLimit: 4 * KIB, rateLimit: SCHOOL_AT_WORK },
    async ({ db, ctx, body: { metrics, ...sample }, request }) => {
      demandRoom({ ctx, request });
      // The nested metrics are spread into one flat row, because each has its own column.
      await db
        .insert(performanceSamples)
        .values({ ...sample, ...metrics })
        .onConflictDoNothing();
    },
  );

  api.post(
    '/api/kelvo/v1/platform/visual-behavior/events',
    { access: 'public', body: VisualObservations, bodyLimit: 32 * KIB, rateLimit: SCHOOL_AT_WORK },
    async ({ db, ctx, body: { windowId, observations }, request }) => {
      demandRoom({ ctx, request });
      // Clicks and scrolls share a table; the columns of the other kind stay null.
      const rows = observations.map((observation) => ({ ...observation, windowId }));
      if (rows.length > 0) await db.insert(visualObservations).values(rows).onConflictDoNothing();
    },
  );

  api.post(
    '/api/kelvo/v1/telemetry/acquisition-attribution',
    { access: 'session', body: Attribution, bodyLimit: 4 * KIB },
    async ({ db, ctx, body: { first, latest = first } }) => {
      // When the client sends no latest visit, the first one also serves as the latest.
      const userId = ctx.user.id;
      const [user] = await db.select({ createdAt: users.createdAt }).from(users).where(eq(users.id, userId));
      // Later first touches belong to a browser, not to the way this user came.
      if (user && Date.now() - user.createdAt.getTime() < FIRST_TOUCH_MS) {
        // A second first touch within the day changes nothing: the row already there wins.
        await db
          .insert(acquisitionTouches)
          .values({ userId, touch: 'FIRST', ...touchOf(first) })
          .onConflictDoNothing();
      }
      // A visit with only a medium or a referrer does not count as marked and leaves the earlier
      // LATEST row alone.
      if (latest.source || latest.campaign || latest.referred) {
        const touch = touchOf(latest);
        // `at` is set by hand on conflict, since a column default applies to inserts only.
        await db
          .insert(acquisitionTouches)
          .values({ userId, touch: 'LATEST', ...touch })
          .onConflictDoUpdate({
            target: [acquisitionTouches.userId, acquisitionTouches.touch],
            set: { ...touch, at: sql`now()` },
          });
      }
    },
  );
}

/**
 * Source and referrer go into the channel and are not stored themselves. Being a const, it exists
 * only once the module has loaded, which is early enough for handlers that run on requests.
 */
const touchOf = (arrival: z.output<typeof Arrival>) => ({
  channel: acquisitionChannel(arrival),
  medium: arrival.medium ?? null,
  campaign: arrival.campaign ?? null,
  referred: arrival.referred ?? false,
});
