// Opens every page of a teacher and of the office in a large school, asks again for all that these pages have read, and
// says what takes longer than a request may:  node scripts/measure-requests.mjs http://127.0.0.1:4173
import { chromium } from '@playwright/test';
import { runnerImport } from 'vite';

const MOST_MS = 50;
const TURNS = 5;
const SETTLE_MS = 1500;
/** Sessions that large-school.sql has made. */
const PEOPLE = { teacher: 'large-school-1', office: 'large-school-2' };
const STUDENT = '/class/roster/:id';
const [origin] = process.argv.slice(2);

const { module } = await runnerImport('./src/core/registries/routes.ts', { configFile: false, logLevel: 'error' });
const pages = module.RouteRegistry.all.filter(
  ({ status, shell, path }) =>
    status === 'LIVE' && !/^p/.test(shell ?? '') && (path === STUDENT || !path.includes(':')),
);

const selection = ({ accountId, roleId }) => ({
  ...(accountId && { 'x-kelvo-account-context': accountId }),
  ...(roleId && { 'x-kelvo-role-context': roleId }),
});

async function ask(cookie, { path, ...context }) {
  const from = performance.now();
  const answer = await fetch(origin + path, { headers: { cookie, ...selection(context) } });
  const size = (await answer.arrayBuffer()).byteLength;
  return { ms: performance.now() - from, status: answer.status, size };
}

/** Every read that these pages ask for, with the page that asks first. */
async function collectReads(browser, token) {
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, locale: 'zh-CN' });
  await context.addCookies([{ name: 'kelan_session', value: token, url: origin }]);
  const reads = new Map();
  let opened = '';
  const note = (read) => {
    const key = JSON.stringify([read.path, read.accountId ?? '', read.roleId ?? '']);
    if (!reads.has(key)) reads.set(key, { ...read, page: opened });
  };
  const page = await context.newPage();
  page.on('request', async (request) => {
    const { pathname, search } = new URL(request.url());
    if (request.method() !== 'GET' || !pathname.startsWith('/api/')) return;
    const headers = request.headers();
    const [accountId, roleId] = [headers['x-kelvo-account-context'], headers['x-kelvo-role-context']];
    note({ path: pathname + search, accountId, roleId });
  });
  // What travels with the page is asked for, too.
  page.on('response', async (response) => {
    if (response.request().resourceType() !== 'document') return;
    const text = await response.text().catch(() => '');
    const [, answers] = /id="first-answers">(.*?)<\/script>/s.exec(text) ?? [];
    for (const { path, accountId, roleId } of JSON.parse(answers ?? '[]')) note({ path, accountId, roleId });
  });
  let studentId = '';
  for (const { path } of pages) {
    opened = path;
    await page.goto(`${origin}/workbench${path.replace(':id', studentId)}`);
    await page.waitForTimeout(SETTLE_MS);
    studentId ||= await page
      .locator('tbody tr a[href*="/class/roster/"]')
      .first()
      .getAttribute('href', { timeout: 1 })
      .then(
        (href) => href.split('/').at(-1),
        () => '',
      );
  }
  await context.close();
  return [...reads.values()];
}

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' });
const measured = [];
for (const [who, token] of Object.entries(PEOPLE)) {
  const cookie = `kelan_session=${token}`;
  for (const read of await collectReads(browser, token)) {
    await ask(cookie, read);
    const turns = [];
    for (let turn = 0; turn < TURNS; turn++) turns.push(await ask(cookie, read));
    turns.sort((a, b) => a.ms - b.ms);
    measured.push({ who, ...read, ...turns[TURNS >> 1] });
  }
}
await browser.close();

const slow = measured.filter(({ ms }) => ms > MOST_MS).sort((a, b) => b.ms - a.ms);
console.log(`\n${measured.length} requests of ${pages.length} pages, ${slow.length} over ${MOST_MS} ms`);
for (const { who, path, page, ms, size } of slow) {
  const address = path.replaceAll(/[0-9a-f-]{36}/g, '…');
  console.log(
    `${ms.toFixed(0).padStart(6)} ms ${(size / 1000).toFixed(0).padStart(6)} kB  ${who.padEnd(8)}${address}   (${page})`,
  );
}
