import { expect, test } from 'vitest';
import { runTestService } from './testing.ts';

const service = runTestService();
const ask = (path: string, init?: RequestInit) => fetch(new URL(path, service.origin), init);

test('a browser of this machine opens the pages of stand-ins, and needs to prove itself once', async () => {
  const answer = await ask('/dev/outbox');
  expect([answer.status, await answer.text()]).toEqual([200, expect.stringContaining('本地收件箱')]);
  const cookie = answer.headers.getSetCookie()[0]?.split(';')[0] ?? '';
  expect((await ask('/dev/outbox.json', { headers: { cookie }, redirect: 'manual' })).status).toBe(200);
});

test('a stranger whom a tunnel leads here is only shown to a door that no tunnel leads to', async () => {
  const sent = await ask('/dev/outbox.json', { redirect: 'manual' });
  const door = new URL(sent.headers.get('location') ?? '');
  expect([sent.status, door.hostname, await sent.text()]).toEqual([302, '127.0.0.1', '']);
  expect(sent.headers.getSetCookie()).toEqual([]);
  expect(door.port).not.toBe(new URL(service.origin).port);

  const body = JSON.stringify({ code: 'x' });
  const headers = { 'content-type': 'application/json' };
  expect((await ask('/dev/guardian', { method: 'POST', headers, body })).status).toBe(404);
  for (const name of ['x-forwarded-for', 'x-forwarded-host']) {
    expect((await ask('/dev/outbox', { headers: { [name]: '203.0.113.7' } })).status).toBe(404);
  }
  door.pathname = '/elsewhere.example/dev/outbox';
  expect((await fetch(door, { redirect: 'manual' })).status).toBe(404);
});
