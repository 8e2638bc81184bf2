import { beforeAll, expect, test, vi } from 'vitest';
import { buildTeacher } from '#core/service/testing.ts';
import type { Api } from '#service/endpoint.ts';
import { runTestService } from '#service/testing.ts';
import { proofCookie } from '#service/this-machine.ts';
import { areas } from './areas.ts';

const service = runTestService();
let cookie = '';
beforeAll(async () => {
  cookie = `${(await buildTeacher(service.db)).cookie}; ${proofCookie}`;
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

const declared: [method: string, path: string][] = [];
const note = (method: string) => (path: string) => void declared.push([method, path]);
const methods = ['get', 'post', 'put', 'patch', 'delete'].map((name) => [name, note(name.toUpperCase())]);
for (const area of areas) area(Object.fromEntries(methods) as Api);
const open = declared.filter(([, path]) => path !== '/api/logout'); // signed out, the test would be refused everywhere else

const json = 'application/json';
const BODIES: [type: string, body: string][] = [
  [json, '{'],
  [json, 'null'],
  [json, '[]'],
  [json, '{"__proto__":{}}'],
  [json, `${'['.repeat(9999)}${']'.repeat(9999)}`],
  ['text/plain', 'a=b'],
  ['application/x-www-form-urlencoded', 'a=b'],
  ['application/octet-stream', 'a=b'],
  ['multipart/form-data', 'a=b'],
];
const WORDS = ['x', '%00', "'", '%F0%9F%98%80', '00000000-0000-0000-0000-000000000000', '9'.repeat(400)];

test.each(open)('%s %s fails at nothing that somebody may send', async (method, path) => {
  let sent = 0;
  const ask = async (word: string, [type, body]: [string?, string?] = []) => {
    const headers = { cookie, ...(type && { 'content-type': type, 'idempotency-key': `odd-input-${sent++}` }) };
    const address = `${path.replace(/(?<!:):\w+/g, word).replace('::', ':')}?from=${word}&to=${word}&limit=${word}&studentIds=${word}&token=${word}`;
    const { status } = await fetch(new URL(address, service.origin), { method, headers, body, redirect: 'manual' });
    return status < 500 ? [] : { word, type, body, status };
  };
  const bodies = method === 'GET' ? [] : BODIES;
  const failed = await Promise.all([
    ...WORDS.map((word) => ask(word, method === 'GET' ? [] : [json, '{}'])),
    ...bodies.map((body) => ask('00000000-0000-4000-8000-000000000000', body)),
  ]);
  expect(failed.flat()).toEqual([]);
});

test('they were all asked by somebody who is signed in', async () => {
  expect((await fetch(new URL('/api/me', service.origin), { headers: { cookie } })).status).toBe(200);
});
