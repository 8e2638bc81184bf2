import { once } from 'node:events';
import { readdir } from 'node:fs/promises';
import { request } from 'node:http';
import { eq } from 'drizzle-orm';
import { beforeAll, expect, test, vi } from 'vitest';
import { z } from 'zod';
import { type BuiltTeacher, buildTeacher } from '#core/service/testing.ts';
import { hasRoomForFiles, takeRoomForRows } from './daily-room.ts';
import { getDocument, putDocument } from './documents.ts';
import type { Api } from './endpoint.ts';
import { fail } from './fail.ts';
import { issueGrant, takeGrant } from './grants.ts';
import { putInOutbox } from './outbox.ts';
import { FileBody, keepFile } from './receive-file.ts';
import type { AccountContext } from './request-context.ts';
import { sendFile } from './send-file.ts';
import { outbox } from './tables.ts';
import { runTestService } from './testing.ts';

const Note = z.object({ text: z.string().min(1), end: z.enum(['succeed', 'refuse', 'break']).default('succeed') });
const Id = z.object({ id: z.uuid() });
const PLAN = { kind: 'SEATING_PLAN', scopeId: 'class' };
const told = vi.fn();

/** Small endpoints that use what an area uses. */
function trialEndpoints(api: Api) {
  api.post('/api/notes', { access: 'session', body: Note }, async ({ db, body, afterCommit }) => {
    await putInOutbox(db, { channel: 'MAIL', recipient: 'note', text: body.text });
    afterCommit(() => told(body.text));
    if (body.end === 'refuse') fail(409, 'RESOURCE_STATE_CONFLICT', '现在不能保存');
    if (body.end === 'break') throw new Error('陈思远 13800138000');
    return { text: body.text, idempotentReplay: false };
  });
  api.put(
    '/api/plan',
    { access: 'account', body: z.object({ seats: z.number(), expectedVersion: z.number() }) },
    (call) => putDocument(call.db, call.ctx, PLAN, { seats: call.body.seats }, call.body.expectedVersion),
  );
  api.get('/api/plan', { access: 'account' }, ({ db, ctx }) => getDocument(db, ctx, PLAN));
  api.post('/api/door/:token', { access: 'public', params: z.object({ token: z.string() }) }, async ({ db, params }) =>
    Boolean(await takeGrant(db, 'DOOR', params.token)),
  );
  const photo = new FileBody(1000, ['image/png']);
  api.post('/api/photos', { access: 'session', body: photo }, async ({ db, ctx, body, reply }) => {
    if (body.name === 'unwanted.png') return null;
    if (body.name === 'to the last byte.png' && !told.mock.calls.flat().includes(body.name)) {
      told(body.name);
      await once(reply.raw, 'close');
    }
    const id = await keepFile(db, ctx, body, { kind: 'PHOTO' });
    return body.name === 'refused.png' ? fail(409, 'RESOURCE_STATE_CONFLICT', '现在不能保存') : id;
  });
  api.get('/api/photos/:id', { access: 'session', params: Id, raw: true }, ({ db, params, reply }) =>
    sendFile(db, reply, params.id),
  );
  api.post('/api/work', { access: 'session', body: Note, heavy: true, transaction: false }, async ({ body }) => {
    told(`begin ${body.text}`);
    await vi.waitFor(() => expect(told).toHaveBeenCalledWith(`end ${body.text}`));
  });
  const closed = { right: () => fail(403, 'FORBIDDEN', '没有这项权限') };
  api.post('/api/closed', { access: 'session', body: Note, bodyLimit: 1e9, ...closed }, () => null);
  const may = ({ ctx }: { ctx: AccountContext }) => {
    if (told.mock.calls.flat().includes('handed on')) fail(403, 'FORBIDDEN', '没有这项权限');
    ctx.account = { ...ctx.account, id: 'that of the class' };
  };
  api.post('/api/lessons', { access: 'account', body: Note, may }, async ({ db, body }) => {
    told(body.text);
    await putInOutbox(db, { channel: 'MAIL', recipient: 'lesson', text: body.text });
    const isFirst = told.mock.calls.flat().filter((text) => text === body.text).length === 1;
    if (isFirst) throw Object.assign(new Error('deadlock detected'), { code: '40P01' });
  });
  api.post('/api/films', { access: 'session', body: new FileBody(1e15) }, () => null);
  const long = { access: 'session', body: z.object({ value: z.unknown() }), bodyLimit: 16e6 } as const;
  api.post('/api/long', long, () => null);
  api.put('/api/long', long, ({ body }) => body);
  const Form = z.instanceof(FormData);
  api.post('/api/import', { access: 'session', body: Form }, async ({ body }) => {
    const file = body.get('file') as File;
    return { profile: body.get('profile'), name: file.name, text: await file.text() };
  });
}

const service = runTestService([trialEndpoints]);
let teacher: BuiltTeacher;
beforeAll(async () => {
  teacher = await buildTeacher(service.db);
}, 60_000);

async function ask(method: string, path: string, body?: unknown, headers: Record<string, string> = {}) {
  const isBytes = body instanceof Uint8Array;
  const answer = await fetch(new URL(path, service.origin), {
    method,
    headers: {
      cookie: teacher.cookie,
      ...(body !== undefined && { 'content-type': isBytes ? 'application/octet-stream' : 'application/json' }),
      ...headers,
    },
    ...(body !== undefined && { body: isBytes ? (body as BodyInit) : JSON.stringify(body) }),
  });
  return { status: answer.status, headers: answer.headers, body: await answer.json() };
}

const stored = (text: string) => service.db.$count(outbox, eq(outbox.text, text));

test('a write that is sent twice at once happens once, and both get its answer', async () => {
  const send = (text: string) => ask('POST', '/api/notes', { text }, { 'idempotency-key': 'note:0001' });
  const answers = await Promise.all([send('twice'), send('twice'), send('twice')]);
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200]);
  expect(answers.map(({ body }) => body.data.idempotentReplay).sort()).toEqual([false, true, true]);
  expect(await stored('twice')).toBe(1);
  expect(told).toHaveBeenCalledExactlyOnceWith('twice');
  expect((await send('else')).body.error.code).toBe('IDEMPOTENCY_KEY_REUSED');
});

test.each([
  ['a stranger', '/api/closed', '', 1e8, 401],
  ['a colleague without the right', '/api/closed', 'teacher', 1e8, 403],
  ['a stranger who sends much where anybody may send', '/api/door/x', '', 1e8, 413],
  ['a film that the disk has no room for', '/api/films', 'teacher', 1e15, 507],
])('%s is refused before the body has come', async (_, path, visitor, length, status) => {
  const headers = {
    cookie: visitor && teacher.cookie,
    'content-type': 'application/json',
    'content-length': length,
  };
  const sent = request(new URL(path, service.origin), { method: 'POST', headers });
  sent.on('error', () => {}).write('{');
  const [answer] = await once(sent, 'response');
  expect(answer.statusCode).toBe(status);
  sent.destroy();
});

test('heavy work of one person is done piece by piece, and nobody else waits for it', async () => {
  const other = await buildTeacher(service.db);
  const begun = () => told.mock.calls.flat().filter((text) => text.startsWith('begin'));
  const mine = ['a', 'b', 'c'].map((text) => ask('POST', '/api/work', { text }));
  await vi.waitFor(() => expect(begun()).toHaveLength(1));
  const another = ask('POST', '/api/work', { text: 'd' }, { cookie: other.cookie });
  await vi.waitFor(() => expect(begun()).toEqual([expect.any(String), 'begin d']));
  for (const text of ['a', 'b', 'c', 'd']) told(`end ${text}`);
  expect((await Promise.all([...mine, another])).map(({ status }) => status)).toEqual([200, 200, 200, 200]);
});

test.each(['a\0b', 'half an emoji: \ud83d'])('a text that no database keeps is refused: %j', async (text) => {
  expect((await ask('POST', '/api/notes', { text })).body.error.message).toContain('无法保存的字符');
  expect((await ask('POST', '/api/notes', { text: 'whole: 😀' })).status).toBe(200);
});

test('a refused write leaves nothing, tells nobody and may be sent again with its key', async () => {
  const key = { 'idempotency-key': 'note:0002' };
  const refused = await ask('POST', '/api/notes', { text: 'refused', end: 'refuse' }, { ...key, 'x-request-id': 'r1' });
  expect(refused).toMatchObject({
    status: 409,
    body: { ok: false, error: { code: 'RESOURCE_STATE_CONFLICT', message: '现在不能保存', requestId: 'r1' } },
  });
  expect(refused.headers.get('x-request-id')).toBe('r1');
  expect(await stored('refused')).toBe(0);
  expect(told).not.toHaveBeenCalledWith('refused');
  expect((await ask('POST', '/api/notes', { text: 'refused' }, key)).status).toBe(200);
});

test('a write that ran again after a deadlock is done once, and its repeat answered when the right is gone', async () => {
  const key = { 'idempotency-key': 'lesson:1' };
  const send = async (body: unknown, headers = {}) => (await ask('POST', '/api/lessons', body, headers)).status;
  expect(await send({ text: 'lesson' }, key)).toBe(200);
  expect(await send({ text: 'lesson' }, key)).toBe(200);
  expect(await stored('lesson')).toBe(1);
  told('handed on');
  expect(await send({ text: 'lesson' }, key)).toBe(200);
  expect([await send({}), await send({ text: 'lesson' })]).toEqual([400, 403]);
});

test('a form of a neighbouring site is refused, though the cookie comes along', async () => {
  const send = (from: string) => ask('POST', '/api/notes', { text: `from ${from}` }, { 'sec-fetch-site': from });
  expect([(await send('same-site')).status, (await send('same-origin')).status]).toEqual([403, 200]);
});

test('an unexpected failure shows nothing of its cause', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { status, body } = await ask('POST', '/api/notes?name=陈思远', { text: 'x', end: 'break' });
  expect([status, body.error.code]).toEqual([500, 'UNEXPECTED']);
  expect(JSON.stringify(body)).not.toContain('陈思远');
  expect(log.mock.lastCall?.[0]).not.toContain('name=');
  log.mockRestore();
});

test('of two saves that started from the same version one is refused', async () => {
  const save = (seats: number, expectedVersion: number) => ask('PUT', '/api/plan', { seats, expectedVersion });
  expect((await save(40, 3)).status).toBe(409); // nothing stored yet
  expect((await ask('GET', '/api/plan')).body.data).toMatchObject({ version: 0, body: null });
  expect((await save(40, 0)).body.data).toBe(1);
  const both = await Promise.all([save(41, 1), save(42, 1)]);
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409]);
  expect((await ask('GET', '/api/plan')).body.data.version).toBe(2);
});

test('of ten takers of a one-time token one passes', async () => {
  const { token } = await issueGrant(service.db, { kind: 'DOOR', target: 'x', lifeSeconds: 60 });
  const answers = await Promise.all(Array.from({ length: 10 }, () => ask('POST', `/api/door/${token}`)));
  expect(answers.filter(({ body }) => body.data === true)).toHaveLength(1);
});

test('a file is judged by its bytes, served whole or in part, and gone when the endpoint does not keep it', async () => {
  const png = new Uint8Array(Buffer.from('\x89PNG\r\n\x1a\n0123456789', 'latin1'));
  const named = (name: string) => ({ 'x-file-name': encodeURIComponent(name) });
  expect((await ask('POST', '/api/photos', new Uint8Array(Buffer.from('<script>')), named('陈.png'))).status).toBe(415);
  expect((await ask('POST', '/api/photos', new Uint8Array(2000), named('陈.png'))).status).toBe(413);
  await ask('POST', '/api/photos', png, named('unwanted.png'));
  await ask('POST', '/api/photos', png, named('refused.png'));

  const { data: id } = (await ask('POST', '/api/photos', png, named("陈's.png"))).body;
  const address = new URL(`/api/photos/${id}`, service.origin);
  const whole = await fetch(address, { headers: { cookie: teacher.cookie } });
  expect(new Uint8Array(await whole.arrayBuffer())).toEqual(png);
  expect(whole.headers.get('content-type')).toBe('image/png');
  expect(whole.headers.get('content-disposition')).toBe("inline; filename*=UTF-8''%E9%99%88%27s.png");
  const part = await fetch(address, { headers: { cookie: teacher.cookie, range: 'bytes=8-11' } });
  expect([part.status, await part.text()]).toEqual([206, '0123']);
  await vi.waitFor(async () => expect(await readdir(`${service.dataDir}/files`)).toEqual([id]));
});

test('nobody fills the disk with files that she replaces again and again', async () => {
  const { userId, cookie } = await buildTeacher(service.db);
  const png = new Uint8Array(Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'));
  hasRoomForFiles(userId, 10 * 1024 ** 3 - png.length);
  const send = async () => (await ask('POST', '/api/photos', png, { cookie })).status;
  expect([await send(), await send()]).toEqual([200, 429]);
});

test('a body with more values or fields than any real one has is refused before it is taken apart', async () => {
  const { cookie } = await buildTeacher(service.db);
  const send = async (path: string, type: string, body: string) => {
    const headers = { cookie, 'content-type': type };
    return (await fetch(service.origin + path, { method: 'PUT', headers, body })).status;
  };
  const sendList = (value: string, times: number) =>
    send('/api/long', 'application/json', `{"value":[${Array(times).fill(value).join()}]}`);
  expect(await sendList('{}', 400_000)).toBe(413);
  expect(await sendList('"一个很长的句子"', 300_000)).toBe(200);
  const names = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, index) => [`n${index}`, 1]));
  const sendNames = (count: number) => send('/api/long', 'application/json', JSON.stringify({ value: names(count) }));
  expect([await sendNames(20_000), await sendNames(20_001)]).toEqual([200, 413]);
  // Twelve hundred objects with a hundred names each: those of the first, or others every time.
  const objects = (isNew: boolean) =>
    Array.from({ length: 1200 }, (_, row) =>
      Array.from({ length: 100 }, (_, name) => `"${isNew ? row : 'row'} ${name}" :{}`).join(),
    );
  const sendObjects = (isNew: boolean) =>
    send('/api/long', 'application/json', `{"value":[{${objects(isNew).join('},{')}}]}`);
  expect([await sendObjects(false), await sendObjects(true)]).toEqual([200, 413]);
  const many = (text: string) => text.repeat(400_000);
  expect(await send('/api/long', 'application/json', `{"${many('a')}"${many(':')}`)).toBe(400);
  const field = '--x\r\nContent-Disposition: form-data; name="a"\r\n\r\n\r\n';
  const sendFields = (times: number) =>
    send('/api/long', 'multipart/form-data; boundary=x', `${field.repeat(times)}--x--\r\n`);
  expect([await sendFields(100), await sendFields(101)]).toEqual([400, 413]);
});

test('nobody fills the disk with new rows', async () => {
  const { userId, cookie } = await buildTeacher(service.db);
  takeRoomForRows(userId, 10 * 1024 ** 3 - 100);
  const send = async (method: string, headers = {}) =>
    (await ask(method, '/api/long', { value: 'x'.repeat(100) }, { cookie, ...headers })).status;
  expect([await send('POST'), await send('PUT')]).toEqual([429, 200]);
  // The answer would be kept for the same request sent again.
  expect(await send('PUT', { 'idempotency-key': 'answered-at-length' })).toBe(429);
});

test('a file stays with its write, also when the connection broke after the last byte', async () => {
  const send = (signal?: AbortSignal) =>
    fetch(new URL('/api/photos', service.origin), {
      method: 'POST',
      headers: {
        cookie: teacher.cookie,
        'content-type': 'application/octet-stream',
        'x-file-name': encodeURIComponent('to the last byte.png'),
        'idempotency-key': 'photo:0001',
      },
      body: new Uint8Array(Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')),
      ...(signal && { signal }),
    });
  const connection = new AbortController();
  const broken = send(connection.signal);
  await vi.waitFor(() => expect(told).toHaveBeenCalledWith('to the last byte.png'));
  connection.abort();
  await expect(broken).rejects.toThrow();

  const { data: id } = await (await send()).json();
  const kept = await fetch(new URL(`/api/photos/${id}`, service.origin), { headers: { cookie: teacher.cookie } });
  expect([kept.status, (await kept.arrayBuffer()).byteLength]).toEqual([200, 8]);
});

test('a form with a file is read, and sent again with its key it is still the same', async () => {
  const send = async (text: string) => {
    const body = new FormData(); // each one travels under a boundary of its own
    body.set('profile', 'student');
    body.set('file', new File([text], '花名册.csv'));
    const headers = { cookie: teacher.cookie, 'idempotency-key': 'import:1' };
    return (await fetch(new URL('/api/import', service.origin), { method: 'POST', body, headers })).json();
  };
  const data = { profile: 'student', name: '花名册.csv', text: '姓名' };
  expect([await send('姓名'), await send('姓名')]).toEqual([
    { ok: true, data },
    { ok: true, data },
  ]);
  expect((await send('学号')).error.code).toBe('IDEMPOTENCY_KEY_REUSED');
});

test('who mistypes an address gets a page, and a program its answer', async () => {
  const askFor = (path: string, accept: string) => fetch(new URL(path, service.origin), { headers: { accept } });
  const page = await askFor('/nowhere', 'text/html,*/*');
  expect([page.status, await page.text()]).toEqual([404, expect.stringContaining('没有这个页面')]);
  for (const answer of [await askFor('/api/nowhere', '*/*'), await askFor('/nowhere', '*/*')]) {
    expect([answer.status, (await answer.json()).error.code]).toEqual([404, 'NOT_FOUND']);
  }
});
