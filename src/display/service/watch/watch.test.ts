/*
 * These tests drive a display and its teacher against a running test service: the teacher acts
 * through the client functions, the display through `screen`, and the checks read what comes back
 * to either side or what stands in the database. Before each test a new school, class and display
 * are built and the homeroom teacher is signed in, so a test that signs in somebody else must sign
 * her in again before it acts as her. Nothing waits for time to pass; rows are made older instead.
 */
import { sql } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { type BuiltTeacher, buildSchool, buildTeacher, signInAs } from '#core/service/testing.ts';
import { buildClass, buildStaff } from '#roster/service/testing.ts';
import { auditEvents } from '#service/tables.ts';
import { PIXEL, runTestService } from '#service/testing.ts';
import {
  getPowerPolicy,
  getWatchSnapshot,
  listWatchMedia,
  savePowerPolicy,
  sendWatchAction,
  startLiveSession,
} from '../../client/announcements-api.ts';
import { DEFAULT_POWER_POLICY } from '../../contract/power-policy.ts';
import type { WatchAction, WatchPayloads } from '../../contract/watch.ts';
import { forgetDisplayTraces } from '../forget-traces.ts';
import { frames } from '../tables.ts';
import { buildDisplay, openScreen } from '../testing.ts';

const service = runTestService();
let homeroom: BuiltTeacher;
let accountId: string;
let classId: string;
let deviceId: string;
let screen: ReturnType<typeof openScreen>;
beforeEach(async () => {
  const { db } = service;
  homeroom = await buildTeacher(db);
  ({ accountId } = await buildSchool(db, { admin: await buildTeacher(db), teachers: [homeroom] }));
  classId = await buildClass(db, accountId, homeroom);
  const display = await buildDisplay(db, classId, homeroom);
  deviceId = display.id;
  screen = openScreen(service, display.credential);
  signInAs(service, homeroom, accountId);
});

const command = <Action extends WatchAction>(action: Action, payload: WatchPayloads[Action]) =>
  sendWatchAction(deviceId, action, payload, crypto.randomUUID());
const state = async () => (await screen('GET', 'state')).data;
/**
 * Reading the state also takes the waiting commands: what one call returns, the next no longer
 * does. A test must therefore keep the result instead of asking twice.
 */
const taken = async () => (await state()).commands.map(({ action }: { action: string }) => action);
/**
 * Moves the commands of all displays into the past while the clock stands still. Pictures and live
 * sessions keep their own times and don't age with it.
 */
const passMinutes = (minutes: number) =>
  service.db.execute(sql`update display_commands set given_at = given_at - make_interval(mins => ${minutes})`);

test('a restart happens once and never late; the latest of a kind counts, but every shout', async () => {
  for (const _ of [1, 2]) await command('RESTART', { confirmed: true });
  for (const content of ['安静', '坐好']) await command('SHOUT', { content, presentation: 'POPUP' });
  // Two reads at once compete for the same commands. Joined, their lists must hold each command a
  // single time, whichever read got it.
  const [first, second] = await Promise.all([taken(), taken()]);
  expect([...first, ...second]).toEqual(['RESTART', 'SHOUT', 'SHOUT']);
  expect(await taken()).toEqual([]);

  await command('SHUTDOWN', { confirmed: true });
  // Nobody has read the state since the shutdown was given, so the empty list below comes from its
  // age alone.
  await passMinutes(2);
  expect(await taken()).toEqual([]);
  // The cast gets the missing confirmation past the type checker, so that the service has to
  // refuse it.
  await expect(command('SHUTDOWN', {} as never)).rejects.toMatchObject({ status: 400 });
});

test('a display stays locked until it is unlocked, however often its page is opened', async () => {
  await command('LOCK', {});
  for (const _ of [1, 2]) expect(await state()).toMatchObject({ isLocked: true });
  // A second lock on a locked display must not count up: the one unlock after it is enough.
  await command('LOCK', {});
  await command('UNLOCK', {});
  for (const _ of [1, 2]) expect(await state()).toMatchObject({ isLocked: false });
});

test('the policy locks once at its minute', async () => {
  // Shifted by eight hours, the UTC getters read Shanghai's wall clock. At 23:30 UTC they give
  // 07:30, and the minute of the day is 7 * 60 + 30 = 450.
  const now = new Date(Date.now() + 8 * 3_600_000); // the clocks of Shanghai
  const lockTimeMinute = now.getUTCHours() * 60 + now.getUTCMinutes();
  expect(await getPowerPolicy(deviceId)).toEqual(DEFAULT_POWER_POLICY);
  const policy = { ...DEFAULT_POWER_POLICY, lockEnabled: true, lockTimeMinute };
  expect(await savePowerPolicy(deviceId, policy, crypto.randomUUID())).toEqual(policy);
  // A minute may pass between two lines: then this says nothing.
  const isSameMinute = () => new Date().getUTCMinutes() === now.getUTCMinutes();
  // The order matters: the first read finds the lock of the policy, the teacher unlocks, and the
  // later reads within the same minute must not lock the display again.
  const { isLocked } = await state();
  await command('UNLOCK', {});
  const { isLocked: isLockedAgain } = await state();
  if (isSameMinute()) expect([isLocked, isLockedAgain, (await state()).isLocked]).toEqual([true, false, false]);
});

test('a display takes fifty shouts a day', async () => {
  // The 49 rows go straight into the table, which leaves room for exactly one more shout.
  await service.db.execute(sql`insert into display_commands (display_id, given_by, action, payload)
    select ${deviceId}, ${homeroom.userId}, 'SHOUT', '{}' from generate_series(1, 49)`);
  const shout = () => command('SHOUT', { content: '安静', presentation: 'MARQUEE' });
  expect((await getWatchSnapshot(deviceId)).shout).toMatchObject({ used: 49, limit: 50, available: true });
  // Both shouts are sent before either is answered, so they compete for the last place. Either may
  // win, hence the sorting; a limit that is counted and then written in separate steps could let
  // both through.
  const answers = await Promise.allSettled([shout(), shout()]);
  expect(answers.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  expect((await getWatchSnapshot(deviceId)).shout).toMatchObject({ used: 50, available: false });
  // 24 * 60 minutes make the shouts a full day old, and none of them counts any more.
  await passMinutes(24 * 60);
  expect((await getWatchSnapshot(deviceId)).shout).toMatchObject({ used: 0 });
});

/**
 * The file has neither an extension nor a type, so its format can be told only from its bytes. The
 * smallest valid picture is sent unless a test passes something else.
 */
function sendFrame(commandId: string, bytes: Uint8Array<ArrayBuffer> = new Uint8Array(PIXEL)) {
  const form = new FormData();
  form.append('frame', new File([bytes], 'frame'));
  return screen('PUT', `frames/${commandId}`, form);
}

test('a picture comes only when it was asked for, for leaders alone, and for a minute', async () => {
  const { db } = service;
  const other = await buildDisplay(db, classId, homeroom);
  const elsewhere = await sendWatchAction(other.id, 'LIVE_FRAME', {}, crypto.randomUUID());
  const lock = await command('LOCK', {});
  // Each of the two commands misses one condition of `keepFrame`: the first asks for a picture,
  // but from another display; the second belongs to this display, but is a lock.
  for (const { commandId } of [elsewhere, lock]) expect((await sendFrame(commandId)).status).toBe(409);

  const { commandId } = await command('LIVE_FRAME', {});
  expect((await sendFrame(commandId, new TextEncoder().encode('<svg/>'))).status).toBe(415);
  // One byte above the limit. These zeros are no picture either, but the size is tested before the
  // format, so the answer is 413 and not 415.
  expect((await sendFrame(commandId, new Uint8Array(1024 * 1024 + 1))).status).toBe(413);
  expect((await sendFrame(commandId)).status).toBe(200);
  // The second picture takes the place of the first, as the row is keyed by display. That is why
  // the list below has one entry, with the later command's id.
  const next = await command('LIVE_FRAME', {});
  await sendFrame(next.commandId);
  const media = await listWatchMedia(deviceId);
  expect(media).toMatchObject([{ commandId: next.commandId, mimeType: 'image/png', byteCount: PIXEL.length }]);

  const colleague = await buildTeacher(db);
  await buildStaff(db, classId, colleague, 'SUBJECT');
  // Whom the school has signed up has no account of her own.
  await db.execute(sql`delete from accounts where id = ${homeroom.accountId}`);
  // Signs the reader in and leaves her signed in: later requests of the teacher's side are made as
  // the last one who looked.
  const see = async (reader: BuiltTeacher) => {
    signInAs(service, reader); // an <img> names no account
    return (await fetch(media[0]?.contentPath ?? '')).status;
  };
  expect(await see(homeroom)).toBe(200);
  expect(await see(colleague)).toBe(403);

  // Sixty seconds are the whole life of a picture: it counts only while it is younger than that,
  // so this shift is just enough.
  await db.execute(sql`update display_frames set made_at = made_at - interval '60 seconds'`);
  expect(await see(homeroom)).toBe(404);
  // The 404 above shows only that an old picture is no longer handed out. The count after this
  // call shows that its row is gone too.
  await forgetDisplayTraces(db);
  expect(await db.$count(frames)).toBe(0);
  // Two, for the two pictures asked of this display; the request to the other display has another
  // target.
  expect(await db.$count(auditEvents, sql`action = 'DISPLAY_LIVE_FRAME' and target = ${deviceId}`)).toBe(2);

  // The command itself has grown too old now, so even an id that was good before brings 409.
  await passMinutes(2);
  expect((await sendFrame(next.commandId)).status).toBe(409);
});

test('the pages of teacher and display find each other for live video, once', async () => {
  const grant = await startLiveSession(deviceId);
  // The request stays open until the display answers, so a test that plays both sides must not
  // await it before the answer is sent.
  const join = (token = grant?.token) =>
    fetch(grant?.url ?? '', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ token, offer: 'offer' }),
    }).then((answer) => answer.json());
  // Neither a wrong token nor a wrong user uses the session up: `exchange` refuses both before it
  // stores the offer, so the right teacher can still join below.
  expect(await join('wrong')).toMatchObject({ error: { code: 'LIVE_SESSION_EXPIRED' } });
  signInAs(service, await buildTeacher(service.db));
  expect(await join()).toMatchObject({ error: { code: 'LIVE_SESSION_EXPIRED' } });

  signInAs(service, homeroom, accountId);
  // The display asks before there is an offer and is kept waiting; `nextOffer` looks again every
  // 100 ms and finds the offer once `join` has stored it.
  const waiting = screen('GET', 'live');
  const joined = join();
  const { data } = await waiting;
  expect(data).toEqual({ sessionId: grant?.sessionId, offer: 'offer' });
  // Even a display of the same class can't answer for this one, and its attempt leaves the session
  // open for the right answer.
  const stranger = openScreen(service, (await buildDisplay(service.db, classId, homeroom)).credential);
  expect((await stranger('PUT', `live/${data.sessionId}`, { answer: 'x' })).status).toBe(404);
  await screen('PUT', `live/${data.sessionId}`, { answer: 'answer' });
  expect(await joined).toMatchObject({ data: { answer: 'answer' } });
  // `exchange` deletes the session as soon as its wait is over, so the same token doesn't work a
  // second time.
  expect(await join()).toMatchObject({ error: { code: 'LIVE_SESSION_EXPIRED' } });
});
