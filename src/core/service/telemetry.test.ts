/*
 * Tests telemetry from the request down to the stored row, and the helpers for redaction and
 * channels directly. Most tests register a teacher or go without a session, post through
 * openBrowser to a running service and then read the tables themselves, since the endpoints return
 * none of what they store. The cases centre on repeated, malformed and excessive input, and on
 * what must not be kept about people.
 */
import { eq, sql } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { runTestService } from '#service/testing.ts';
import { acquisitionChannel } from './acquisition-channel.ts';
import { forgetTelemetry } from './forget-telemetry.ts';
import { redact } from './redaction.ts';
import {
  acquisitionTouches,
  clientErrors,
  pageViews,
  performanceSamples,
  usageEvents,
  visualObservations,
} from './telemetry-tables.ts';
import { buildTeacher, openBrowser } from './testing.ts';

const service = runTestService();

const EVENTS = '/api/kelvo/v1/platform/usage-events';
const ERRORS = '/api/kelvo/v1/telemetry/errors';
const VIEWS = '/api/kelvo/v1/platform/traffic/events';
const SAMPLES = '/api/kelvo/v1/platform/performance/samples';
const CLICKS = '/api/kelvo/v1/platform/visual-behavior/events';
const ARRIVAL = '/api/kelvo/v1/telemetry/acquisition-attribution';

/**
 * Valid as it stands; `more` is spread last, so a test can override or add single fields.
 */
const event = (eventId: string, more = {}) => ({ eventId, eventName: 'class_created', result: 'SUCCESS', ...more });

// Five events go out and four are stored: the one with only a name lacks an eventId. The 999 sent
// as userId must give way to the user of the session.
test('a batch sent again is counted once, with the user of the session and the bare path', async () => {
  const { cookie, userId } = await buildTeacher(service.db);
  const events = [
    event('11111111-1111-4111-8111-111111111111', { route: '/workbench/class/roster?token=secret', userId: 999 }),
    event('web-1700000000000-abc123', { route: '/class/roster/' }),
    event('web-1700000000000-abc124', { route: '/workbench/class/roster/7f3a/notes' }), // of a pupil
    { eventName: 'odd' },
    event('22222222-1111-4111-8111-111111111111', { route: 7, clientOccurredAt: 'yesterday' }),
  ];
  const page = openBrowser(service.origin, cookie);
  // Both rounds must succeed, although the second inserts nothing: the event ids are already
  // there.
  for (let sent = 0; sent < 2; sent++) expect((await page('POST', EVENTS, { events })).status).toBe(200);
  const stored = await service.db.select().from(usageEvents).where(eq(usageEvents.userId, userId));
  // The last route is null because 7 is no string. That event is kept all the same, despite its
  // unreadable time.
  expect(stored.map(({ route }) => route)).toEqual(['/class/roster', '/class/roster', '/class/roster/:id', null]);
});

test('page views and samples need no session', async () => {
  const visitor = openBrowser(service.origin);
  const eventId = '33333333-1111-4111-8111-111111111111';
  const views = { visitorId: '44444444-1111-4111-8111-111111111111', events: [{ eventId, pageId: 'class.student' }] };
  for (let sent = 0; sent < 2; sent++) expect((await visitor('POST', VIEWS, views)).status).toBe(200);
  expect(await service.db.select().from(pageViews)).toHaveLength(1);

  // Four metrics are left out and loadMs is null on purpose: both must be stored as null without
  // failing the sample.
  const metrics = { ttfbMs: 12.5, domReadyMs: 80, loadMs: null, fcpMs: 90, resourceCount: 3, resourceDurationMs: 40.5 };
  // An observedMs of 10000 is the highest value accepted.
  const sample = { sampleId: eventId, pageId: 'workbench.home', observedMs: 10000, endedBy: 'timer', truncated: false };
  expect((await visitor('POST', SAMPLES, { ...sample, metrics })).status).toBe(200);
  expect(await service.db.select().from(performanceSamples)).toMatchObject([{ ttfbMs: 12.5, longTaskCount: null }]);

  const seen = { pageId: 'workbench.home', viewportBucket: 'wide' };
  const scroll = { kind: 'scroll', depthBucket: 90, direction: 'down', dwellBucket: '6_15' };
  // The buckets sit on the edges of their ranges, 19 at the top and 0 at the bottom. Ids can be
  // reused from above because each table has its own primary key.
  const observations = [
    { kind: 'click', observationId: eventId, ...seen, xBucket: 19, yBucket: 0 },
    { ...scroll, observationId: views.visitorId, ...seen },
  ];
  const clicks = { schemaVersion: 1, windowId: eventId, observations };
  expect((await visitor('POST', CLICKS, clicks)).status).toBe(200);
  expect(await service.db.select().from(visualObservations)).toMatchObject([{ xBucket: 19 }, { depthBucket: 90 }]);
});

test('strangers fill only so much in a day, and what is old goes', async () => {
  const { cookie } = await buildTeacher(service.db);
  const [teacher, stranger] = [openBrowser(service.origin, cookie), openBrowser(service.origin)];
  // Each stack has 24,000 characters, so a batch comes to some 480,000 bytes: just under the
  // endpoint's limit of 524,288, to use up the allowance in few requests.
  const errors = { events: Array.from({ length: 20 }, () => ({ message: 'x', stack: 'x '.repeat(12_000) })) };
  const statuses = new Set<number>();
  // 150 requests stay below the 600 a minute of the rate limit, so a 429 here comes from the daily
  // allowance.
  for (let sent = 0; sent < 150; sent++) statuses.add((await stranger('POST', ERRORS, errors)).status);
  // A Set keeps the order of insertion, so this also shows that requests were accepted first and
  // refused later.
  expect([...statuses]).toEqual([200, 429]);
  // The strangers' used-up allowance must not shut out a signed-in teacher.
  expect((await teacher('POST', ERRORS, errors)).status).toBe(200);

  // Ages all stored errors by the given days, runs the clean-up and counts what remains.
  const left = async (days: number) => {
    await service.db.execute(sql`update client_errors set at = now() - make_interval(days => ${days})`);
    await forgetTelemetry(service.db);
    return service.db.$count(clientErrors);
  };
  // The order matters: 90 days must leave rows for the second call, and 92 days must clear them.
  expect([(await left(90)) > 0, await left(92)]).toEqual([true, 0]);
});

test('odd input never makes the service fail', async () => {
  const visitor = openBrowser(service.origin);
  // With undefined, openBrowser sends no body at all.
  const odd = [undefined, null, [], 'text', {}, { events: null }, { events: [null, 1, 'x', [], {}] }];
  // NUL and half an emoji are legal in JSON but not in PostgreSQL text. The eventId fails its
  // pattern, while the error's message is stored without them.
  const bodies = [...odd, { events: [event('a\0b-12345678'), { message: 'a\0b\ud800', route: '\0' }] }];
  for (const path of [EVENTS, ERRORS, VIEWS, SAMPLES, CLICKS]) {
    for (const body of bodies) expect((await visitor('POST', path, body)).status).toBeLessThan(500);
    // 600,000 characters exceed the largest body limit among these endpoints, 512 KiB.
    expect((await visitor('POST', path, { events: ['x'.repeat(600_000)] })).status).toBe(413);
  }
  expect((await visitor('POST', ARRIVAL, { first: {} })).status).toBe(401);
});

// The NUL and the half emoji vanish, the line break with its two spaces shrinks to one space, and
// the quoted name and the phone number are each replaced.
test('an error is stored in one line, without people in it', async () => {
  const visitor = openBrowser(service.origin);
  const error = {
    route: '/workbench/',
    browser: 'edge',
    message: '学生“王小明”的\0家长\n  138 0013 8000\ud83d',
    stack: 'at x?token=1',
  };
  await visitor('POST', ERRORS, { events: [error] });
  // Errors sent without a browser are stored as 'other', so 'edge' singles out this one.
  const [stored] = await service.db.select().from(clientErrors).where(eq(clientErrors.browser, 'edge'));
  expect(stored).toMatchObject({ route: '/', message: '学生“[已隐去]”的家长 [已隐去]' });
});

// The two cases that stay unchanged matter as much as the others: a quoted property name and a
// script position look a little like personal data, but are needed to find the error.
test.each([
  ['at https://a.example/workbench/x.js?v=1#t=2:10:5', 'at https://a.example/workbench/x.js[已隐去]'],
  ['mail to li.lei+1@school.example now', 'mail to [已隐去] now'],
  ['id 11010519491231002X', 'id [已隐去]'],
  ['call 8613800138000', 'call [已隐去]'],
  ["Cannot read properties of undefined (reading 'name')", "Cannot read properties of undefined (reading 'name')"],
  ['at rollTable (assets/RollTable-Bx81kaQ2.js:1:22345)', 'at rollTable (assets/RollTable-Bx81kaQ2.js:1:22345)'],
  ['token eyJhbGciOiJIUzI1NiIsInR5cCI6IkpXVCJ9', 'token [已隐去]'],
])('redacts %s', (text, expected) => expect(redact(text)).toBe(expected));

// Guards against patterns that backtrack: on a long word without a match they could run past the
// test's time limit.
test('a word of any length holds nobody up', () => {
  const word = 'x'.repeat(200_000);
  expect(redact(word)).toBe(word);
});

// The first visit sets FIRST only, as a referrer alone is not marked. The second cannot replace
// FIRST but writes LATEST, which the third then overwrites.
test('keeps how a new teacher came, and the latest marked visit', async () => {
  const { cookie, userId } = await buildTeacher(service.db);
  const page = openBrowser(service.origin, cookie);
  await page('POST', ARRIVAL, { first: { referrer: 'www.baidu.com' } });
  await page('POST', ARRIVAL, { first: { source: 'qq' } });
  await page('POST', ARRIVAL, { first: {}, latest: { source: 'weixin', campaign: '开学季' } });
  const touches = await service.db.select().from(acquisitionTouches).where(eq(acquisitionTouches.userId, userId));
  expect(touches.map(({ touch, channel, campaign }) => [touch, channel, campaign])).toEqual([
    ['FIRST', 'BAIDU', null],
    ['LATEST', 'WECHAT', '开学季'],
  ]);
  // A body that is no object is refused, even with a valid session.
  expect((await page('POST', ARRIVAL, 'nothing')).status).toBe(400);
});

// An invitation wins over a source, and 'mp.weixin.qq.com' must count as WECHAT although it ends
// in qq.com like the QQ case.
test.each([
  [{}, 'DIRECT'],
  [{ referred: true, source: 'weixin' }, 'REFERRAL'],
  [{ source: 'newsletter', referrer: 'mail.qq.com' }, 'EMAIL'],
  [{ referrer: 'mp.weixin.qq.com' }, 'WECHAT'],
  [{ referrer: 'www.qq.com' }, 'QQ'],
  [{ referrer: 'school.example' }, 'OTHER'],
])('%o came by %s', (arrival, channel) => expect(acquisitionChannel(arrival)).toBe(channel));
