// Kills the service while it makes its database, and then twenty times in the middle of a hundred writes: every write
// that it answered must be there afterwards.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
const { buildIfChanged } = await import('./build.mjs');
await buildIfChanged();

const KILLS = 20;
const WRITES = 100;
const PHONE = '13900000000';
const PORT = process.env.PORT ?? '4179';
const DATA_DIR = await mkdtemp(join(tmpdir(), 'kelan-kill-'));
let cookie = '';

async function ask(method, path, body) {
  const answer = await fetch(`http://127.0.0.1:${PORT}${path}`, {
    method,
    headers: { cookie, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
  });
  cookie = answer.headers.getSetCookie()[0]?.split(';')[0] ?? cookie;
  if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status}`);
  return answer.json();
}

function launch() {
  return spawn(process.execPath, ['--import', './scripts/end-with-parent.mjs', 'dist/service/main.js'], {
    env: { ...process.env, PORT, DATA_DIR, HOST: '127.0.0.1' },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
}

async function start() {
  const service = launch();
  await Promise.race([
    once(service.stdout, 'data'),
    once(service, 'exit').then(() => Promise.reject(new Error('The service did not start'))),
  ]);
  return service;
}

async function signIn() {
  await ask('POST', '/api/kelvo/v1/auth/phone/send-code', { phone: PHONE });
  const [message] = await ask('GET', '/dev/outbox.json');
  await ask('POST', '/api/kelvo/v1/auth/phone/login', { phone: PHONE, code: /\d{6}/.exec(message.text)?.[0] });
}

for (const afterMs of [500, 1000, 2000]) {
  const unfinished = launch();
  await pause(afterMs);
  unfinished.kill('SIGKILL');
}

const answered = new Set();
let service = await start();
await signIn();
for (let kill = 1; kill <= KILLS; kill++) {
  const killAfter = answered.size + Math.ceil(Math.random() * WRITES * 0.9);
  const writes = Array.from({ length: WRITES }, async (_, index) => {
    const name = `${kill}-${index}班`;
    await ask('POST', '/api/kelvo/v1/roster/classes', { name, code: `2026-${name}`, groupType: 'CLASS' });
    answered.add(name);
    if (answered.size === killAfter) service.kill('SIGKILL');
  });
  await Promise.allSettled(writes);

  service = await start();
  const present = new Set((await ask('GET', '/api/kelvo/v1/roster/classes')).data.map(({ name }) => name));
  const lost = [...answered].filter((name) => !present.has(name));
  if (lost.length > 0) {
    console.error(`第 ${kill} 次中断后丢失 ${lost.length} 条已确认的写入，数据留在 ${DATA_DIR}`);
    process.exit(1);
  }
}
service.kill('SIGTERM');
await once(service, 'exit');
await rm(DATA_DIR, { recursive: true });
console.log(`中断 ${KILLS} 次，${answered.size} 条已确认的写入全部都在。`);
