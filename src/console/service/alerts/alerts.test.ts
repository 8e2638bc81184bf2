/*
 * Drives the alert routes and the error watcher against a test service. The helpers build on one
 * another: `ask` sends a request as the admin, `addChannel`, `change` and `setRule` add the proof
 * for their action, and `readyRule` chains them into a rule that can fire. `watchErrors` can be
 * handed a time, so half an hour passes without waiting. What was sent is read from the outbox
 * through `told`, and the fate of a message from its delivery.
 */
import { eq } from 'drizzle-orm';
import { beforeEach, expect, test } from 'vitest';
import { clientErrors, pageViews } from '#core/service/telemetry-tables.ts';
import { openBrowser } from '#core/service/testing.ts';
import { isAcceptance, signatureOf } from '#service/group-robot.ts';
import { listOutbox } from '#service/outbox.ts';
import { keepSecrets } from '#service/sealed.ts';
import { auditEvents, outbox } from '#service/tables.ts';
import { runTestService } from '#service/testing.ts';
import { type BuiltOperator, buildOperator } from '../testing.ts';
import { alertChannels, alertDeliveries, alertRules } from './tables.ts';
import { watchErrors } from './watch-errors.ts';

const ALERTS = '/api/kelvo/v1/platform/alerts';
const HOOK = 'https://robot.test/hook-of-the-duty-group';
const SECRET = 'signing-secret-of-the-robot';
const robot = { name: '值班群', provider: 'feishu', url: HOOK, signingSecret: SECRET };

const service = runTestService();
let admin: BuiltOperator;

beforeEach(async () => {
  const { db } = service;
  // Deliveries and rules name a channel, so they are cleared or unlinked before the channels go.
  // Rules are reset, not deleted, as the tests change them and never insert one.
  for (const table of [alertDeliveries, outbox, clientErrors, pageViews]) await db.delete(table);
  await db.update(alertRules).set({ enabled: false, channelId: null, alertedAt: null });
  await db.delete(alertChannels);
  // Built before the first test and kept for the rest; the cleanup above doesn't touch it.
  admin ??= await buildOperator(db);
});

/**
 * Without a proof the header goes out empty, as it does for reading and for testing a channel.
 */
const ask = (method: string, path: string, body?: unknown, proof = '') =>
  openBrowser(service.origin, admin.cookie)(method, ALERTS + path, body, { 'x-platform-action-proof': proof });

async function addChannel(fields: object = {}) {
  // A channel to be made has no id yet, so the proof is for the target `new`; `change` proves for
  // the id itself.
  const proof = await admin.prove('platform.channels.create', 'new');
  expect((await ask('POST', '/channels', { ...robot, ...fields }, proof)).status).toBe(200);
  // Takes the last of the list as the one just made, which rests on the list being in order of
  // creation.
  return (await ask('GET', '/channels')).body.data.channels.at(-1).id as string;
}

const change = async (id: string, fields: object) =>
  ask('PATCH', `/channels/${id}`, fields, await admin.prove('platform.channels.update', id));

/**
 * Given fields win over the defaults. The defaults alone are refused, since they enable the rule
 * without a channel.
 */
const setRule = async (fields: object, kind: 'js' | 'api' = 'js') =>
  ask(
    'PUT',
    `/rules/${kind}`,
    { channelId: null, enabled: true, threshold: 3, errorRate: 5, ...fields },
    await admin.prove('platform.rules.update', kind),
  );

async function readyRule() {
  const id = await addChannel();
  // The order counts: an untested channel can't be enabled, and a rule can't be enabled on a
  // channel that isn't ready.
  await ask('POST', `/channels/${id}/test`, {});
  await change(id, { enabled: true });
  expect((await setRule({ channelId: id })).status).toBe(200);
  // Drops what was sent while the channel was made ready, so that `told` starts empty.
  await service.db.delete(outbox);
  return id;
}

/**
 * The first line of each message, oldest first; `listOutbox` gives the newest first, hence the
 * reversal.
 */
const told = async () => (await listOutbox(service.db)).map(({ text }) => text.split('\n')[0]).reverse();

test('a channel is tested, then enabled; another address begins anew, another name does not', async () => {
  const id = await addChannel();
  const read = async () => (await ask('GET', '/channels')).body.data.channels[0];
  expect((await change(id, { enabled: true })).status).toBe(409);
  expect((await ask('POST', `/channels/${id}/test`, {})).body.data).toEqual({ ok: true });
  expect((await change(id, { enabled: true })).status).toBe(200);
  await change(id, { name: '值班大群' });
  expect(await read()).toMatchObject({ name: '值班大群', enabled: true, revision: 1, tested_revision: 1 });

  await change(id, { ...robot, url: 'https://robot.test/refuse' });
  // The new address raises `revision` to 2 while `tested_revision` stays at 1, and the channel is
  // disabled. The new name before it left both at 1.
  expect(await read()).toMatchObject({ enabled: false, revision: 2, tested_revision: 1 });
  // A refused test message is an answer with `ok` false. The deliveries, newest first, keep it as
  // failed together with the reason.
  expect((await ask('POST', `/channels/${id}/test`, {})).body.data).toEqual({ ok: false });
  expect((await ask('GET', '/deliveries')).body.data).toMatchObject({
    total: 2,
    items: [
      { kind: 'test', status: 'failed', reason: 'provider_rejected', attempts: 1, sent_at: null },
      { kind: 'test', status: 'sent', reason: null, attempts: 1 },
    ],
  });
});

test.each([
  ['http://open.feishu.cn/open-apis/bot/v2/hook/x', 'feishu'],
  ['https://open.feishu.cn.evil.test/open-apis/bot/v2/hook/x', 'feishu'],
  ['https://open.feishu.cn/open-apis/bot/v2/hook/../../../other', 'feishu'],
  ['https://open.feishu.cn/open-apis/bot/v2/hook/x', 'wecom'],
  ['https://10.0.0.1/hook', 'wecom'],
])('no robot lives at %s of %s', async (url, provider) => {
  // The cases in turn: plain http, a foreign host that merely begins with the right name, a path
  // that climbs out of the hook's, a host that belongs to another provider, and a bare IP address.
  const proof = await admin.prove('platform.channels.create', 'new');
  expect((await ask('POST', '/channels', { ...robot, url, provider }, proof)).body.error.code).toBe('ADDRESS_INVALID');
});

test('address and secret can be read nowhere, and another key makes the runtime unready', async () => {
  await addChannel();
  const answers = [await ask('GET', '/channels'), await ask('GET', '/deliveries')].map(({ body }) => body);
  const stored = [await service.db.select().from(alertChannels), await service.db.select().from(auditEvents)];
  // The pattern holds a piece of `HOOK` and a piece of `SECRET`, so either one in any field of the
  // answers, channels or audit events would fail the test.
  expect(JSON.stringify([answers, stored])).not.toMatch(/duty-group|signing-secret/);

  keepSecrets({ dataDir: service.dataDir, secretKey: 'another' });
  expect((await ask('GET', '/channels')).body.data.runtime.credentialsConfigured).toBe(false);
  // Puts the first key back, as the same service goes on through the tests that follow.
  keepSecrets({ dataDir: service.dataDir });
  expect((await ask('GET', '/channels')).body.data.runtime).toEqual({
    automationEnabled: true,
    credentialsConfigured: true,
  });
});

test('a rule needs a channel that works', async () => {
  const id = await addChannel();
  // First a channel that is neither tested nor enabled, then none at all; a disabled rule may do
  // without.
  expect((await setRule({ channelId: id })).body.error.code).toBe('CHANNEL_NOT_READY');
  expect((await setRule({})).body.error.code).toBe('CHANNEL_NOT_READY');
  expect((await setRule({ enabled: false })).status).toBe(200);
});

const MINUTE = 60_000;

test('a surge is told once, again after half an hour, and once when it is over; silence ends nothing', async () => {
  const { db } = service;
  await readyRule();
  const start = new Date('2027-01-04T02:00:30Z').getTime();
  const at = (minutes: number) => new Date(start + minutes * MINUTE);
  const error = (minutes: number) => ({ at: at(minutes), message: '张三的成绩单打不开' });
  const watch = (minutes: number) => watchErrors(db, at(minutes));

  await db.insert(clientErrors).values([error(0), error(0)]);
  await watch(1);
  expect(await told()).toEqual([]);
  // The third error reaches the threshold of 3, together with the two from the minute before.
  await db.insert(clientErrors).values(error(1));
  await Promise.all([watch(2), watch(2)]); // two services
  // The surge still counts a minute later, but it has been told already.
  await watch(3);
  expect(await told()).toEqual(['【课岚平台】JS 错误异常']);
  // The error's own text, here with a person's name, stays out of the message.
  expect((await listOutbox(db))[0]?.text).not.toContain('张三');

  // The first message went out at minute 2. At minute 31 only 29 minutes have passed and nothing
  // is sent; at 32 it is 30, and the surge is told again.
  await db.insert(clientErrors).values([error(30), error(30), error(30)]);
  await watch(31);
  expect(await told()).toHaveLength(1);
  await watch(32);
  expect(await told()).toHaveLength(2);
  await watch(45);
  expect(await told()).toHaveLength(2); // nobody was there
  // A page view without a new error shows that someone was there and nothing broke. That ends the
  // surge at minute 47, and minute 48 doesn't repeat it.
  await db
    .insert(pageViews)
    .values({ eventId: crypto.randomUUID(), visitorId: crypto.randomUUID(), pageId: 'x', at: at(46) });
  await watch(47);
  await watch(48);
  expect(await told()).toEqual(['【课岚平台】JS 错误异常', '【课岚平台】JS 错误异常', '【课岚平台】JS 错误已恢复']);
});

test('what a service died over is sent by the next; what nobody wants any more is not', async () => {
  const { db } = service;
  const channelId = await readyRule();
  const [rule] = await db.select().from(alertRules).where(eq(alertRules.kind, 'js'));
  // Due since the epoch, so each row is ready at once unless it sets a time of its own.
  const open = { kind: 'js', event: 'anomaly', channelId, ruleRevision: rule?.revision, dueAt: new Date(0) } as const;
  await db.delete(alertDeliveries);
  // In turn: a first attempt that was broken off and is made again, one given up after three
  // attempts, one made under another revision of the rule, and one due in a minute.
  await db.insert(alertDeliveries).values([
    { ...open, text: '一', minute: new Date(1), status: 'sending', attempts: 1 },
    { ...open, text: '二', minute: new Date(2), status: 'sending', attempts: 3 },
    { ...open, text: '三', minute: new Date(3), ruleRevision: 0 },
    { ...open, text: '四', minute: new Date(4), dueAt: new Date(Date.now() + MINUTE) },
  ]);
  await watchErrors(db);
  expect(await told()).toEqual(['一']);
  // Gives the reason where there is one, else the status, in the order in which the rows were
  // inserted.
  const states = async () =>
    (await db.select().from(alertDeliveries).orderBy(alertDeliveries.id)).map(({ status, reason }) => reason ?? status);
  expect(await states()).toEqual(['sent', 'lease_expired', 'rule_changed', 'pending']);
  // Disabling the channel settles the message that still waits; the three settled before keep
  // their state.
  await change(channelId, { enabled: false });
  expect(await states()).toEqual(['sent', 'lease_expired', 'rule_changed', 'channel_disabled']);
});

test('messages to 飞书 are signed as it asks', () => {
  // Secret and time are fixed, so the signature is the same in each run. The timestamp goes in as
  // a number and comes out as text.
  expect(signatureOf('demo', 1599360473)).toEqual({
    timestamp: '1599360473',
    sign: 'l1N0gAcBjdwBvGm1xMjOF0XSyaLRpR7tuO5dHfhAYc8=',
  });
});

test.each([
  ['{"code":0,"msg":"success"}', true],
  ['{"errcode":0,"errmsg":"ok"}', true],
  ['{"message":"maintenance"}', false],
  ['null', false],
])('only a robot that says so has taken a message: %s', (answer, isTaken) => {
  // A zero in `code` or `errcode` counts as taken. Valid JSON without either doesn't, and `null`
  // gives false instead of throwing.
  expect(isAcceptance(answer)).toBe(isTaken);
});

test('a robot refuses with status 200', () => {
  // A code other than zero throws rather than giving false, and the error's message carries the
  // code.
  expect(() => isAcceptance('{"errcode":93000,"errmsg":"invalid webhook url"}')).toThrow('93000');
});
