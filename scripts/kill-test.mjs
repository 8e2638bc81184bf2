// Kills the service and its database at once: while it is made, and then twenty times in the middle of a hundred writes.
// Afterwards every write that was answered must be there, and when all are sent again, each exactly once.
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

async function ask(method, path, body, key) {
  const answer = await fetch(`http://127.0.0.1:${PORT}${path}`, {
    method,
    headers: { cookie, ...(body && { 'content-type': 'application/json' }), ...(key && { 'idempotency-key': key }) },
    body: body && JSON.stringify(body),
  });
  const cookies = answer.headers.getSetCookie().map((set) => set.split(';')[0]);
  if (cookies.length > 0) cookie = cookies.join('; ');
  if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status}`);
  return answer.json();
}

function launch() {
  return spawn(process.execPath, ['--import', './scripts/end-with-parent.mjs', 'dist/service/main.js'], {
    env: { ...process.env, PORT, DATA_DIR, DATABASE_URL: '', HOST: '127.0.0.1' },
    stdio: ['ignore', 'pipe', 'inherit'],
    detached: true, // with its database in a group of their own
  });
}

/** Alone, the database would notice that its service is gone, and shut down properly. */
const killAll = ({ pid }) => process.kill(-pid, 'SIGKILL');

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
  killAll(unfinished);
}

function end(kill, complaint, names) {
  console.error(
    `第 ${kill} 次中断后${complaint} ${names.length} 条写入：${names.slice(0, 5).join('、')}。数据留在 ${DATA_DIR}`,
  );
  killAll(service);
  process.exit(1);
}

async function present() {
  const { data } = await ask('GET', '/api/kelvo/v1/roster/classes');
  return data.map(({ name }) => name);
}

const sent = [];
const answered = new Set();
let service = await start();
await signIn();
for (let kill = 1; kill <= KILLS; kill++) {
  const names = Array.from({ length: WRITES }, (_, index) => `${kill}-${index}班`);
  const killAfter = answered.size + Math.ceil(Math.random() * WRITES * 0.9);
  const write = async (name) => {
    const group = { name, code: `2026-${name}`, groupType: 'CLASS' };
    await ask('POST', '/api/kelvo/v1/roster/classes', group, `kill-test-${kill}-${names.indexOf(name)}`);
  };
  const writeUntilKilled = async (name) => {
    await write(name);
    answered.add(name);
    if (answered.size === killAfter) killAll(service);
  };
  await Promise.allSettled(names.map(writeUntilKilled));

  service = await start();
  const kept = new Set(await present());
  const lost = [...answered].filter((name) => !kept.has(name));
  if (lost.length > 0) end(kill, '丢失', lost);

  await Promise.all(names.map(write));
  sent.push(...names);
  const found = await present();
  const missing = sent.filter((name) => !found.includes(name));
  if (missing.length > 0) end(kill, '重发仍缺少', missing);
  const doubled = found.filter((name, index) => found.indexOf(name) !== index);
  if (doubled.length > 0) end(kill, '重复了', doubled);
}
service.kill('SIGTERM');
await once(service, 'exit');
await rm(DATA_DIR, { recursive: true });
console.log(`中断 ${KILLS} 次，${sent.length} 条写入都在，没有一条重复。`);
