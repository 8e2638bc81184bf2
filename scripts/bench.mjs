// How fast the workbench is on this machine, with the sample school. `npm run bench -- service` runs one part alone,
// `npm run bench -- console/analytics` the measurements of one folder.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

// Comes first because build.mjs and the programs started below name their files relative to this
// folder.
process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const { installIfMissing } = await import('./install.mjs');
await installIfMissing();
/**
 * The build loads Vite, so the packages have to be installed before it.
 */
const { buildIfChanged } = await import('./build.mjs');
await buildIfChanged();

const PORT = process.env.PORT ?? '4178';
const ORIGIN = `http://127.0.0.1:${PORT}`;
const TEACHER = '13800000001';
const READS = 300;
/**
 * Holds the databases, page descriptions and results of this run alone; the last line removes it.
 */
const folder = await mkdtemp(join(tmpdir(), 'kelan-bench-'));
/**
 * Shared by every child process and changed on the way: measurePages adds CHROMIUM, which later
 * children then inherit.
 */
const env = { ...process.env, PORT, DATA_DIR: join(folder, 'data') };

async function run(...command) {
  await runIn({}, ...command);
}

/**
 * A failing program does not stop the measurements after it; it only turns the exit code of the
 * whole run to 1. One ended by a signal reports null as its code and counts as failed too.
 * `settings` win over `env`.
 */
async function runIn(settings, ...command) {
  const child = spawn(process.execPath, command, { stdio: 'inherit', env: { ...env, ...settings } });
  const [code] = await once(child, 'exit');
  if (code !== 0) process.exitCode = 1;
}

/**
 * A body turns the request into a POST with JSON; without one it is a GET.
 */
const ask = (path, cookie, body) =>
  fetch(ORIGIN + path, {
    method: body ? 'POST' : 'GET',
    headers: { cookie, ...(body && { 'content-type': 'application/json' }) },
    body: body && JSON.stringify(body),
  });

async function startService(settings = {}) {
  const from = performance.now();
  const service = spawn(process.execPath, ['dist/service/main.js'], {
    env: { ...env, ...settings },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // The first output of the service counts as its being ready, which is why stdout is piped here.
  // The time includes starting Node itself.
  await once(service.stdout, 'data');
  return { service, startedInMs: performance.now() - from };
}

/**
 * Takes the code from the local outbox, where the first entry for the teacher's phone is used, and
 * returns the bare `name=value` of the first cookie, without attributes such as its path, ready to
 * be sent back as a header.
 */
async function signIn() {
  await ask('/api/kelvo/v1/auth/phone/send-code', '', { phone: TEACHER });
  const messages = await (await ask('/dev/outbox.json', '')).json();
  const code = messages.find(({ recipient }) => recipient === TEACHER).text.match(/\d{6}/)[0];
  const answer = await ask('/api/kelvo/v1/auth/phone/login', '', { phone: TEACHER, code });
  return answer.headers.getSetCookie()[0].split(';')[0];
}

async function measureReads(cookie) {
  // The last path needs the id of a real class, so the teacher must have at least one; the sample
  // school is filled in before this runs.
  const { data: classes } = await (await ask('/api/kelvo/v1/roster/classes', cookie)).json();
  const paths = [
    '/api/me',
    '/api/kelvo/v1/roster/accounts',
    '/api/kelvo/v1/roster/classes',
    `/api/kelvo/v1/roster/classes/${classes[0].id}/students`,
  ];
  console.log('\nsigned-in reads, one after the other      median     95 %');
  for (const path of paths) {
    const times = [];
    for (let turn = 0; turn < READS; turn += 1) {
      const from = performance.now();
      // The body is read to its end, so the time covers the whole answer and not only its headers.
      await (await ask(path, cookie)).arrayBuffer();
      times.push(performance.now() - from);
    }
    times.sort((a, b) => a - b);
    // With 300 sorted times, the median is the one at index 150 and the 95 % value the one at
    // index 285, so 14 reads were as slow or slower.
    const [median, slow] = [0.5, 0.95].map((part) => times[Math.floor(READS * part)].toFixed(1).padStart(5));
    // Ids of 36 characters are shortened to keep the columns aligned.
    console.log(`${path.replace(/[0-9a-f-]{36}/, '…').padEnd(40)} ${median} ms ${slow} ms`);
  }
}

/** The first screen and the ways from it, as a teacher opens them, beside the least that a page takes on this machine. */
async function measurePages(cookie) {
  const { findOrInstallChromium } = await import('./chromium.mjs');
  env.CHROMIUM = findOrInstallChromium();
  // Without a browser only the pages are skipped; the caller goes on with its other measurements.
  if (!env.CHROMIUM) return;
  const [name, value] = cookie.split('=');
  const application = {
    name: '课岚网',
    address: `${ORIGIN}/workbench/`,
    usable: 'main h1',
    sights: {
      "today's lessons": ['[aria-label="个人周课表"] td button:not([aria-label])'],
      "todos and the class's figures": [
        'main li [aria-label^="标记完成"]',
        '[aria-label^="今日考勤"] [role=progressbar]',
      ],
    },
    cookies: [{ name, value, url: ORIGIN }],
    navigations: [
      { name: 'roster', click: 'main a[href*="/class/roster"]', usable: '[data-desktop-page="class.roster"] tbody tr' },
      { name: 'one student', click: 'main tbody tr', usable: '[aria-label="基本信息"] dd' },
      { name: 'back', click: 'nav a[href="/workbench/"]', usable: '[data-desktop-page="workbench.home"] h1' },
      {
        name: 'roster again',
        click: 'main a[href*="/class/roster"]',
        usable: '[data-desktop-page="class.roster"] tbody tr',
      },
    ],
  };
  const { serveBarePage } = await import('./bare-page/serve.mjs');
  const barePage = await serveBarePage();
  const yardstick = { name: 'four lists in React alone', address: barePage.address, usable: 'main li a' };
  // The measuring program is a process of its own, so the descriptions reach it as files, 0.json
  // for the workbench and 1.json for the yardstick, and its results come back the same way.
  const descriptions = [application, yardstick].map((page, index) => [join(folder, `${index}.json`), page]);
  for (const [file, page] of descriptions) await writeFile(file, JSON.stringify(page));
  const results = join(folder, 'pages.json');
  await run('scripts/measure-pages.mjs', ...descriptions.map(([file]) => file), '--runs', '5', '--json', results);
  barePage.close();
  const { printGoals } = await import('./page-goals.mjs');
  printGoals(JSON.parse(await readFile(results, 'utf8')), application.name, yardstick.name);
}

/**
 * Waits for the exit, so that the port and the data folder are no longer in use when the caller
 * goes on.
 */
async function stop({ service }) {
  service.kill('SIGTERM');
  await once(service, 'exit');
}

/** 2,000 students after three years: what anybody waits, and how many an installation answers when all begin at once. */
async function measureLargeSchool(settings) {
  console.log('\na large school is filled, which takes minutes');
  // Both programs run before a service is started with these settings, and the second finds the
  // school that the first has filled.
  await runIn(settings, 'scripts/large-school.mjs');
  await runIn(settings, 'scripts/measure-jobs.mjs');
  const first = await startService(settings);
  try {
    const { findOrInstallChromium } = await import('./chromium.mjs');
    const CHROMIUM = findOrInstallChromium();
    if (CHROMIUM) await runIn({ CHROMIUM }, 'scripts/measure-requests.mjs', ORIGIN);
    console.log('\none service');
    await run('scripts/measure-rush.mjs', ORIGIN);
    // Several services are measured only on a database server that they can share. The `finally`
    // below still stops the first one on this way out.
    if (!settings.DATABASE_URL) return;
    // With the default port 4178 the other three listen on 4179, 4180 and 4181.
    const ports = [1, 2, 3].map((more) => Number(PORT) + more);
    const others = await Promise.all(ports.map((port) => startService({ ...settings, PORT: String(port) })));
    console.log('\nfour services');
    await run('scripts/measure-rush.mjs', ORIGIN, ...ports.map((port) => `http://127.0.0.1:${port}`));
    await Promise.all(others.map(stop));
  } finally {
    await stop(first);
  }
}

const PARTS = {
  service: async () => {
    await run('scripts/sample.mjs');
    // This start is not reported. The figure printed is that of the second one, which finds the
    // database as the first has left it.
    const first = await startService();
    first.service.kill('SIGTERM');
    await once(first.service, 'exit');
    const { service, startedInMs } = await startService();
    try {
      console.log(`\nstart with an existing database: ${(startedInMs / 1000).toFixed(2)} s`);
      // One sign-in serves all measurements of this part.
      const cookie = await signIn();
      await measureReads(cookie);
      await measurePages(cookie);
      await run('scripts/measure-import.mjs', ORIGIN, cookie);
      await run('scripts/measure-scores.mjs', ORIGIN, cookie);
    } finally {
      await stop({ service });
    }
  },
  // A data folder of its own, as the one in `env` may already hold the sample school.
  years: () => measureLargeSchool({ DATA_DIR: join(folder, 'years') }),
  'years-on-a-server': async () => {
    const { startPostgres } = await import('./postgres-programs.mjs');
    const server = await startPostgres();
    // A missing server is no failure: the part ends here and the exit code stays as it was.
    if (!server) return console.log('\nno programs of PostgreSQL on this machine: a server is not measured');
    try {
      await measureLargeSchool({ DATA_DIR: join(folder, 'server'), DATABASE_URL: server.url });
    } finally {
      await server.stop();
    }
  },
  attendance: () => run('node_modules/vitest/vitest.mjs', 'bench', '--run', 'src/attendance'),
  homework: () => run('node_modules/vitest/vitest.mjs', 'bench', '--run', 'src/grades'),
  growth: () => run('node_modules/vitest/vitest.mjs', 'bench', '--run', 'src/growth'),
  display: () => run('node_modules/vitest/vitest.mjs', 'bench', '--run', 'src/display'),
  school: () => run('node_modules/vitest/vitest.mjs', 'bench', '--run', 'src/school'),
  console: () => run('node_modules/vitest/vitest.mjs', 'bench', '--run', 'src/console'),
  seating: () => run('scripts/measure-seating.mjs'),
  frames: () => run('hush-grove/measure-frames.mjs'),
};

const chosen = process.argv.slice(2);
// Parts run one after another, so that none slows another down, and in the order of PARTS whatever
// the order of the arguments. An argument such as `console/analytics` matches no part, but keeps
// the list from being empty, so nothing else runs beside it.
for (const [name, part] of Object.entries(PARTS)) {
  if (chosen.length === 0 || chosen.includes(name)) await part();
}
// `console/analytics` becomes `src/console/analytics`. Within this loop `folder` hides the
// temporary folder, which the line after it means again.
for (const folder of chosen.filter((name) => name.includes('/'))) {
  await run('node_modules/vitest/vitest.mjs', 'bench', '--run', `src/${folder}`);
}
await rm(folder, { recursive: true, force: true });
