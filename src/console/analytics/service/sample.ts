/*
 * Makes up ten weeks of telemetry for the sample's own teachers, for invented newcomers and for
 * guests without an account. Visits are played step by step against a clock, and what they report
 * gathers in six arrays that the inner functions share. These are written at the end in batches,
 * after which the statistics and the facts are renewed. Nothing is reported later than the moment
 * the run started.
 */
import { randomUUID } from 'node:crypto';
import { eq, getTableColumns, sql } from 'drizzle-orm';
import type { PgTable } from 'drizzle-orm/pg-core';
import { findRouteByPath, RouteRegistry } from '#core/registries/routes.ts';
import { users } from '#core/service/tables.ts';
import {
  acquisitionTouches,
  clientErrors,
  pageViews,
  performanceSamples,
  usageEvents,
  visualObservations,
} from '#core/service/telemetry-tables.ts';
import { drawer } from '#roster/service/sample.ts';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../model/formats.ts';
import { renewAllFacts } from '../../service/people/facts.ts';
import { DAY_MS, daysAfter, daysUntil, midnight } from './days.ts';
import { addTeachers, LOOKS, type SampleTeacher, type Step, VISITS } from './sample-teachers.ts';

const DAYS = 70;
/**
 * Before weekends thin them out. The power of 0.8 makes them denser towards the end: number 85 of
 * 170 falls on day 40, so the second half shares the last 30 days.
 */
const NEWCOMERS = 170;
const MINUTE_MS = 60_000;
/** Older ones have been removed by now. */
const VIEWS_KEPT_MS = 33 * DAY_MS;
/**
 * Postgres takes at most 65,535 parameters in one statement; this stays well below.
 */
const MOST_PARAMETERS = 30_000;

/**
 * A route has the message it is known for; the one with null belongs to no page.
 */
const ERRORS = [
  ['/class/roster', "Cannot read properties of undefined (reading 'headers')"],
  ['/data/grades', 'Unexpected end of JSON input'],
  ['/class/attendance', 'Failed to fetch dynamically imported module'],
  [null, 'ResizeObserver loop completed with undelivered notifications.'],
] as const;

const CHANNELS = ['WECHAT', 'WECHAT', 'DIRECT', 'BAIDU', 'REFERRAL', 'XIAOHONGSHU', 'DIRECT'];

/** When teachers are at their desks: hours with their share. */
const HOURS = [7, 7, 8, 8, 8, 9, 10, 10, 11, 12, 13, 14, 14, 15, 16, 16, 17, 19, 20, 21];

/**
 * Just these pages get clicks and scrolling from look.
 */
const seenPages = new Set(RouteRegistry.all.filter(({ visualBehavior }) => visualBehavior).map(({ id }) => id));
/**
 * A bare date is read as midnight UTC, so the UTC weekday is right whatever the time zone of the
 * machine.
 */
const isWeekend = (day: string) => [0, 6].includes(new Date(day).getUTCDay());

/** Ten weeks of a platform at work, told by what browsers report. */
export async function sampleTelemetry(db: Db) {
  // The choices here and in addTeachers come from this one source, so adding or moving a draw can
  // shift what the later ones give.
  const draw = drawer(20_270);
  /** From 0 to 1. */
  const drawPart = () => draw.below(10_000) / 10_000;
  const days = daysUntil(beijingToday(), DAYS);
  const now = Date.now();
  /** When somebody sits down on a day. */
  const drawTime = (day: string) =>
    new Date(midnight(day).getTime() + (draw.pick(HOURS) * 60 + draw.below(60)) * MINUTE_MS);

  // The rows are gathered first and inserted together at the end.
  const events: (typeof usageEvents.$inferInsert)[] = [];
  const views: (typeof pageViews.$inferInsert)[] = [];
  const errors: (typeof clientErrors.$inferInsert)[] = [];
  const speeds: (typeof performanceSamples.$inferInsert)[] = [];
  const looks: (typeof visualObservations.$inferInsert)[] = [];
  const touches: (typeof acquisitionTouches.$inferInsert)[] = [];

  // Plays one visit. time is its clock: each report and each stay on a page moves it on, so the
  // events of a visit come in order. A null user is a guest.
  function visit(userId: number | null, visitorId: string, begin: Date, steps: Step[]) {
    let time = begin.getTime();
    const report = (eventName: string, route: string, result: 'SUCCESS' | 'FAILURE' | null) => {
      const at = new Date(time);
      events.push({
        eventId: randomUUID(),
        at,
        clientOccurredAt: at,
        userId,
        eventName,
        route,
        result,
        clientSurface: 'web',
      });
      time += (5 + draw.below(60)) * 1000;
    };
    for (const [path, ...actions] of steps) {
      // A visit that would run past now is broken off here and again before each action.
      if (time > now) return;
      const pageId = findRouteByPath(path)?.id;
      // A path without a known route, or a time too long ago, gives no page view, but the usage
      // event is still reported.
      if (pageId && time > now - VIEWS_KEPT_MS) look(visitorId, pageId, new Date(time));
      report('page_view', path, null);
      for (const action of actions) {
        if (time > now) return;
        const fails = action.endsWith('!');
        // Called before report, which moves the clock, so the error bears the same time as the
        // failed event.
        if (fails) breakDown(userId, new Date(time), path);
        report(action.replace('!', ''), path, fails ? 'FAILURE' : 'SUCCESS');
      }
      time += draw.below(240) * 1000;
    }
  }

  /** Somewhere, or with what the page there is known for. */
  function breakDown(userId: number | null, at: Date, path?: string) {
    // Without a path nothing matches, not even the entry with null, so any of the four may be
    // drawn.
    const [route, message] = ERRORS.find(([known]) => known === path) ?? draw.pick(ERRORS);
    errors.push({ at, userId, route, browser: draw.pick(['chrome', 'edge', 'safari'] as const), message });
  }

  // One page view, in about a third of cases a performance sample and, on pages that are watched,
  // a click and a scroll.
  function look(visitorId: string, pageId: string, at: Date) {
    views.push({ eventId: randomUUID(), at, visitorId, pageId });
    if (draw.chance(0.35)) speeds.push(speed(pageId, at));
    if (!seenPages.has(pageId)) return;
    // Shared by the click and the scroll, which thus lie in one window and viewport.
    const seen = {
      at,
      windowId: randomUUID(),
      pageId,
      viewportBucket: draw.pick(['narrow', 'standard', 'standard', 'wide']),
    };
    // Clicks gather round four spots, as scattered ones would rarely fill a cell of the heatmap.
    const [x, y] = draw.pick([
      [3, 4],
      [16, 2],
      [9, 12],
      [10, 20],
    ] as const);
    // The power of 0.6 pushes the depth down the page: a draw of 0.5 becomes 0.66 and is rounded
    // to 70.
    looks.push(
      {
        ...seen,
        observationId: randomUUID(),
        kind: 'click',
        xBucket: Math.min(19, x + draw.below(3)),
        yBucket: y + draw.below(4),
      },
      {
        ...seen,
        observationId: randomUUID(),
        kind: 'scroll',
        depthBucket: Math.round(drawPart() ** 0.6 * 10) * 10,
        direction: draw.pick(['none', 'down', 'down', 'up']),
        dwellBucket: draw.pick(['0_5', '6_15', '6_15', '16_30', '31_plus']),
      },
    );
  }

  function speed(pageId: string, at: Date): typeof performanceSamples.$inferInsert {
    // The product of two draws is mostly small, so most pages are quick and a few are slow, from
    // 0.6 up to 5.6 times the base. Two draws of 0.5 give 1.85, and so 777 ms until loaded.
    const slow = 0.6 + drawPart() * drawPart() * 5;
    // Four in five are observed for the full ten seconds; the others end early, when the page is
    // left or hidden.
    const isWhole = draw.chance(0.8);
    // The other half have null for the four load timings, so these averages rest on fewer samples.
    const isFirstPage = draw.chance(0.5);
    const longTaskCount = draw.below(3);
    return {
      sampleId: randomUUID(),
      at,
      pageId,
      observedMs: isWhole ? 10_000 : 1500 + draw.below(8000),
      endedBy: isWhole ? 'timer' : draw.pick(['navigation', 'hidden']),
      truncated: false,
      ...(isFirstPage
        ? { ttfbMs: 45 * slow, domReadyMs: 310 * slow, loadMs: 420 * slow, fcpMs: 350 * slow }
        : { ttfbMs: null, domReadyMs: null, loadMs: null, fcpMs: null }),
      resourceCount: 12,
      resourceDurationMs: 12 * 40 * slow,
      resourceMaxMs: 130 * slow,
      longTaskCount,
      longTaskDurationMs: longTaskCount * 70,
      longTaskMaxMs: longTaskCount ? 90 * slow : null,
    };
  }

  // Read before addTeachers runs, so the newcomers are not counted twice.
  const colleagues = await db.select({ id: users.id }).from(users).where(eq(users.kind, 'TEACHER')).orderBy(users.id);
  // More every week, and fewer on weekends.
  const moments = Array.from({ length: NEWCOMERS }, (_, place) => Math.floor(DAYS * (place / NEWCOMERS) ** 0.8))
    .map((place) => days[place] as string)
    .filter((day) => !isWeekend(day) || draw.chance(0.4))
    .map(drawTime)
    .filter((time) => time.getTime() < now - 15 * MINUTE_MS)
    .sort((a, b) => a.getTime() - b.getTime());
  // Who began with the sample's own school was here before anything was collected; their colleagues followed.
  const teachers: SampleTeacher[] = colleagues.map(({ id: userId }, place) => {
    // The first three registered 50 days before the window; the others are spread over it in steps
    // of six days: place 3 on day 18, place 12 wrapping round to day 3.
    const registeredAt = drawTime(daysAfter(days[0] as string, place < 3 ? -50 : (place * 6) % (DAYS - 1)));
    return { userId, registeredAt, beginning: [], visits: VISITS, stays: DAYS };
  });
  teachers.push(...(await addTeachers(db, moments, draw)));

  for (const { userId, registeredAt, beginning, visits, stays } of teachers) {
    // Sets the registration back to the made-up moment, for the sample's own teachers as well as
    // the newcomers.
    await db.update(users).set({ createdAt: registeredAt }).where(eq(users.id, userId));
    const channel = draw.pick(CHANNELS);
    if (draw.chance(0.8)) {
      // Just WECHAT brings a campaign, and without one there is no LATEST touch below.
      const campaign = channel === 'WECHAT' && draw.chance(0.6) ? '开学季' : null;
      touches.push({ userId, touch: 'FIRST', at: registeredAt, channel, campaign, referred: channel === 'REFERRAL' });
      if (campaign) touches.push({ userId, touch: 'LATEST', at: registeredAt, channel, medium: 'social', campaign });
    }
    // One for each teacher, so all her page views count as one visitor.
    const visitorId = randomUUID();
    // The sample's own teachers have an empty beginning, for which visit reports nothing.
    visit(userId, visitorId, new Date(registeredAt.getTime() + 5 * MINUTE_MS), beginning);
    // indexOf gives -1 for a registration before the window; such teachers take part from its
    // first day.
    const joined = Math.max(0, days.indexOf(beijingToday(registeredAt.getTime())));
    // Drawn once for each teacher, so some come on most weekdays and others on about one in three.
    const eagerness = 0.3 + 0.6 * drawPart();
    for (const day of days.slice(joined, joined + stays)) {
      if (!draw.chance(isWeekend(day) ? 0.12 : eagerness)) continue;
      // Counts down to 0 inclusive, so a draw of 2 makes three visits.
      for (let made = draw.below(3); made >= 0; made -= 1) {
        const time = drawTime(day);
        // Keeps habits from starting before the first visit has had half an hour, and leaves out
        // times that are still to come.
        if (time.getTime() < registeredAt.getTime() + 30 * MINUTE_MS || time.getTime() > now) continue;
        visit(userId, visitorId, time, draw.pick(visits));
        if (draw.chance(0.04)) breakDown(userId, time);
      }
    }
  }
  for (const [place, day] of days.entries()) {
    // Four guests on the first day and eleven on the last, each with a visitor id of its own.
    for (let guest = 0; guest < 4 + place / 10; guest += 1) {
      const time = drawTime(day);
      if (time.getTime() < now) visit(null, randomUUID(), time, draw.pick(LOOKS));
    }
  }

  await insertAll(db, usageEvents, events);
  await insertAll(db, pageViews, views);
  await insertAll(db, clientErrors, errors);
  await insertAll(db, performanceSamples, speeds);
  await insertAll(db, visualObservations, looks);
  await insertAll(db, acquisitionTouches, touches);
  // After so many inserts the planner would otherwise work with old statistics.
  await db.execute(sql`analyze usage_events, page_views`);
  // Comes last, once the users' dates and the events are in place.
  await renewAllFacts(db);
}

async function insertAll<Table extends PgTable>(db: Db, table: Table, rows: Table['$inferInsert'][]) {
  // Each column of a row may take one parameter, so a table of 10 columns is written 3,000 rows at
  // a time.
  const size = Math.floor(MOST_PARAMETERS / Object.keys(getTableColumns(table)).length);
  // With no rows the loop does not run, which matters because drizzle refuses an empty list of
  // values.
  for (let from = 0; from < rows.length; from += size) await db.insert(table).values(rows.slice(from, from + size));
}
