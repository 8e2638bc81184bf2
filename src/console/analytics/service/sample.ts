import { randomUUID } from 'node:crypto';
import { eq, getTableColumns, sql } from 'drizzle-orm';
import type { PgTable } from 'drizzle-orm/pg-core';
import { findRouteByPath, RouteRegistry } from '#core/registries/routes.ts';
import { registerUser } from '#core/service/registration.ts';
import { users } from '#core/service/tables.ts';
import {
  acquisitionTouches,
  clientErrors,
  pageViews,
  performanceSamples,
  usageEvents,
  visualObservations,
} from '#core/service/telemetry-tables.ts';
import type { Db } from '#service/database/db.ts';
import { beijingToday } from '../../model/formats.ts';
import type { UsageEventName } from '../model/behavior-presets-model.ts';
import { daysUntil, midnight } from './days.ts';

const DAYS = 40;
const MINUTE_MS = 60_000;
const MOST_PARAMETERS = 30_000;

/** The same figures each time: a drawn number from 0 to 1. */
function dice(seed: number) {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

type Step = [path: string, ...events: (UsageEventName | `${UsageEventName}!`)[]];

/** What a teacher does in one go, and how often; `!` marks what fails. */
const VISITS: { weight: number; steps: Step[] }[] = [
  { weight: 9, steps: [['/'], ['/class/attendance', 'attendance_submitted']] },
  { weight: 6, steps: [['/'], ['/growth/evaluate', 'behavior_point_recorded', 'behavior_point_recorded']] },
  {
    weight: 5,
    steps: [
      ['/class/attendance', 'attendance_submitted'],
      ['/growth/evaluate', 'behavior_point_recorded'],
    ],
  },
  { weight: 4, steps: [['/'], ['/tasks/assignments', 'homework_published']] },
  { weight: 3, steps: [['/'], ['/class/roster'], ['/class/roster/:id']] },
  { weight: 2, steps: [['/'], ['/data/grades', 'grade_entered', 'grade_entered']] },
  { weight: 1, steps: [['/data/grades', 'grade_imported']] },
  { weight: 2, steps: [['/'], ['/tools/seating', 'seating_saved']] },
  { weight: 1, steps: [['/class/attendance', 'attendance_submitted!', 'attendance_submitted']] },
  { weight: 1, steps: [['/class/roster', 'guardian_invited']] },
  { weight: 3, steps: [['/'], ['/tools/calendar'], ['/tools/timetable']] },
];

/** Names on paper become a class: many stop on the way. */
const IMPORTS: Step[][] = [
  [
    ['/', 'class_created'],
    [
      '/class/roster',
      'student_import_opened',
      'student_import_started',
      'student_import_mapping_reached',
      'student_import_succeeded',
      'roster_imported',
    ],
  ],
  [
    ['/', 'class_created'],
    [
      '/class/roster',
      'student_import_opened',
      'student_import_started',
      'student_import_mapping_reached',
      'student_import_failed!',
    ],
  ],
  [
    ['/', 'class_created'],
    ['/class/roster', 'student_import_opened', 'student_import_started'],
  ],
  [['/class/roster', 'student_import_opened', 'student_added']],
];

const ERRORS = [
  ['/class/roster', "Cannot read properties of undefined (reading 'headers')"],
  ['/class/roster', 'Failed to fetch dynamically imported module'],
  ['/data/grades', 'Unexpected end of JSON input'],
  [null, 'ResizeObserver loop completed with undelivered notifications.'],
] as const;

const CHANNELS = ['WECHAT', 'WECHAT', 'DIRECT', 'BAIDU', 'REFERRAL', 'XIAOHONGSHU', 'DIRECT'];

/** When teachers are at their desks: hours with their share. */
const HOURS = [7, 7, 8, 8, 8, 9, 10, 10, 11, 12, 13, 14, 14, 15, 16, 16, 17, 19, 20, 21];

const seenPages = new Set(RouteRegistry.all.filter(({ visualBehavior }) => visualBehavior).map(({ id }) => id));

/** Forty days of a platform at work, told by what browsers report. */
export async function sampleTelemetry(db: Db) {
  const draw = dice(20_270);
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(draw() * items.length)] as Item;
  await addTeachers(db);
  const teachers = await db.select({ id: users.id }).from(users).where(eq(users.kind, 'TEACHER')).orderBy(users.id);
  const today = beijingToday();
  const days = daysUntil(today, DAYS);
  const now = Date.now();

  const events: (typeof usageEvents.$inferInsert)[] = [];
  const views: (typeof pageViews.$inferInsert)[] = [];
  const errors: (typeof clientErrors.$inferInsert)[] = [];
  const speeds: (typeof performanceSamples.$inferInsert)[] = [];
  const looks: (typeof visualObservations.$inferInsert)[] = [];
  const touches: (typeof acquisitionTouches.$inferInsert)[] = [];

  function visit(userId: number | null, visitorId: string, begin: number, steps: Step[]) {
    let time = begin;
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
      time += (5 + draw() * 60) * 1000;
    };
    for (const [path, ...actions] of steps) {
      if (time > now) return;
      const pageId = findRouteByPath(path)?.id;
      if (pageId) look(visitorId, pageId, new Date(time));
      report('page_view', path, null);
      for (const action of actions) {
        if (time > now) return;
        report(action.replace('!', ''), path, action.endsWith('!') ? 'FAILURE' : 'SUCCESS');
      }
      time += draw() * 4 * MINUTE_MS;
    }
  }

  function look(visitorId: string, pageId: string, at: Date) {
    views.push({ eventId: randomUUID(), at, visitorId, pageId });
    if (draw() < 0.35) speeds.push(speed(pageId, at));
    if (!seenPages.has(pageId)) return;
    const seen = {
      at,
      windowId: randomUUID(),
      pageId,
      viewportBucket: pick(['narrow', 'standard', 'standard', 'wide']),
    };
    const [x, y] = pick([
      [3, 4],
      [16, 2],
      [9, 12],
      [10, 20],
    ] as const);
    looks.push(
      {
        ...seen,
        observationId: randomUUID(),
        kind: 'click',
        xBucket: Math.min(19, x + Math.floor(draw() * 3)),
        yBucket: y + Math.floor(draw() * 4),
      },
      {
        ...seen,
        observationId: randomUUID(),
        kind: 'scroll',
        depthBucket: Math.round(draw() ** 0.6 * 10) * 10,
        direction: pick(['none', 'down', 'down', 'up']),
        dwellBucket: pick(['0_5', '6_15', '6_15', '16_30', '31_plus']),
      },
    );
  }

  function speed(pageId: string, at: Date): typeof performanceSamples.$inferInsert {
    const slow = 0.6 + draw() * draw() * 5;
    const isWhole = draw() < 0.8;
    const isFirstPage = draw() < 0.5;
    const longTaskCount = Math.floor(draw() * 3);
    return {
      sampleId: randomUUID(),
      at,
      pageId,
      observedMs: isWhole ? 10_000 : 1500 + draw() * 8000,
      endedBy: isWhole ? 'timer' : pick(['navigation', 'hidden']),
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

  for (const [index, { id }] of teachers.entries()) {
    const joined = index < 3 ? 0 : Math.floor(draw() * (DAYS + 5)) - 5;
    const begin = midnight(days[Math.max(0, joined)] as string).getTime() + pick(HOURS) * 60 * MINUTE_MS;
    const createdAt = new Date(Math.min(now - MINUTE_MS, joined < 0 ? begin + joined * 7 * 86_400_000 : begin));
    await db.update(users).set({ createdAt }).where(eq(users.id, id));
    const channel = pick(CHANNELS);
    if (draw() < 0.8) {
      const campaign = channel === 'WECHAT' && draw() < 0.6 ? '开学季' : null;
      touches.push({ userId: id, touch: 'FIRST', at: createdAt, channel, campaign, referred: channel === 'REFERRAL' });
      if (campaign) touches.push({ userId: id, touch: 'LATEST', at: createdAt, channel, medium: 'social', campaign });
    }
    const visitorId = randomUUID();
    const eagerness = draw();
    if (joined >= 0) visit(id, visitorId, begin + 5 * MINUTE_MS, pick(IMPORTS));
    for (const day of days.slice(Math.max(0, joined))) {
      const isWeekend = [0, 6].includes(new Date(day).getUTCDay());
      const visits = draw() < (isWeekend ? 0.15 : 0.35 + eagerness * 0.6) ? 1 + Math.floor(draw() * 3) : 0;
      for (let made = 0; made < visits; made += 1) {
        const time = midnight(day).getTime() + (pick(HOURS) * 60 + draw() * 60) * MINUTE_MS;
        if (time < createdAt.getTime() || time > now) continue;
        visit(id, visitorId, time, pick(VISITS.flatMap(({ weight, steps }) => Array<Step[]>(weight).fill(steps))));
        if (draw() < 0.04) {
          const [route, message] = pick(ERRORS);
          const browser = pick(['chrome', 'edge', 'safari'] as const);
          errors.push({ at: new Date(time), userId: draw() < 0.8 ? id : null, route, browser, message });
        }
      }
    }
  }
  for (const day of days) {
    for (let guest = 0; guest < 4; guest += 1) {
      const time = midnight(day).getTime() + (pick(HOURS) * 60 + draw() * 60) * MINUTE_MS;
      if (time < now) visit(null, randomUUID(), time, [['/'], ...(draw() < 0.5 ? [['/tools/timer'] as Step] : [])]);
    }
  }

  await insertAll(db, usageEvents, events);
  await insertAll(db, pageViews, views);
  await insertAll(db, clientErrors, errors);
  await insertAll(db, performanceSamples, speeds);
  await insertAll(db, visualObservations, looks);
  await insertAll(db, acquisitionTouches, touches);
  await db.execute(sql`analyze usage_events, page_views`);
}

/** Of other schools. They are figures in the console, and have no classes. */
async function addTeachers(db: Db) {
  const methods = ['PHONE', 'PHONE', 'EMAIL', 'WECHAT', 'PHONE', 'SSO'] as const;
  for (const [index, surname] of [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭'].entries()) {
    for (const [part, name] of ['雅琴', '建国', '思敏'].entries()) {
      const method = methods[(index + part * 2) % methods.length] ?? 'PHONE';
      const number = String(index * 3 + part).padStart(4, '0');
      const identity =
        method === 'EMAIL'
          ? { kind: 'EMAIL', subject: `teacher${number}@school.test` }
          : { kind: 'PHONE', subject: `1390000${number}` };
      await registerUser(db, { displayName: surname + name, identity, method });
    }
  }
}

async function insertAll<Table extends PgTable>(db: Db, table: Table, rows: Table['$inferInsert'][]) {
  const size = Math.floor(MOST_PARAMETERS / Object.keys(getTableColumns(table)).length);
  for (let from = 0; from < rows.length; from += size) await db.insert(table).values(rows.slice(from, from + size));
}
