import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync } from 'node:fs';
import { mkdtemp, rename, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { promisify } from 'node:util';
import { type APIResponse, test as base, expect, type Locator, type Page } from '@playwright/test';
import { lockFolder } from '../src/service/database/folder-lock.mjs';
import { type Platform, servePlatforms } from '../src/service/platforms/stand-in/serve.ts';

export { expect };

/** Below the ports that any connection is given: one could take it while the service starts. */
async function freePort(): Promise<number> {
  const port = 20_000 + Math.floor(Math.random() * 12_000);
  const probe = createServer();
  const isFree = await new Promise<boolean>((resolve) => {
    probe.once('error', () => resolve(false));
    probe.listen(port, '127.0.0.1', () => resolve(true));
  });
  if (!isFree) return freePort();
  await new Promise((resolve) => probe.close(resolve));
  return port;
}

async function isUp(origin: string, service: ChildProcess): Promise<void> {
  for (let tries = 0; tries < 600; tries += 1) {
    if (service.exitCode !== null) throw new Error(`The service ended with code ${service.exitCode}.`);
    const answer = await fetch(`${origin}/api/auth/config`).catch(() => null);
    if (answer?.ok) return;
    await pause(100);
  }
  throw new Error('The service did not start within a minute.');
}

export interface Workbench {
  origin: string;
  /** Its data. */
  folder: string;
  stop(): Promise<unknown>;
  /** The next one with the same data, once this one is stopped. */
  startAgain(): Promise<Workbench>;
  /** Stops it and removes its data. */
  remove(): Promise<void>;
}

async function run(folder: string, settings: NodeJS.ProcessEnv = {}): Promise<Workbench> {
  const port = await freePort();
  const program = ['--import', './scripts/end-with-parent.mjs', 'dist/service/main.js'];
  const origin = `http://127.0.0.1:${port}`;
  const own = { PORT: String(port), DATA_DIR: folder, DATABASE_URL: '' };
  const env = { ...process.env, SITE_URL: origin, ...settings, ...own };
  const service = spawn(process.execPath, program, { stdio: ['ignore', 'ignore', 'pipe'], env });
  service.stderr.pipe(process.stderr);
  const ended = once(service, 'exit');
  const stop = () => {
    // Requests of pages that are gone break off, and the service would report each of them.
    service.stderr.unpipe().resume();
    service.kill('SIGTERM');
    return ended;
  };
  await isUp(origin, service);
  return {
    origin,
    folder,
    stop,
    startAgain: () => run(folder, settings),
    async remove() {
      await stop();
      // Its database may end a moment later, and still write.
      await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** The school's today. */
export const today = () => new Intl.DateTimeFormat('sv-SE', { timeZone: 'Asia/Shanghai' }).format();

/**
 * Making a database takes many seconds, copying one takes none. The sample is that of its day: lessons, rolls and
 * homework are laid around it. The next build removes what was made.
 */
async function madeBefore(withSample: boolean): Promise<string> {
  const made = join('dist/service', withSample ? `sample-data-${today()}` : 'empty-data');
  if (existsSync(made)) return made;
  const release = await lockFolder('dist/service');
  if (!release) {
    // Another worker makes one.
    await pause(100 + Math.random() * 100);
    return madeBefore(withSample);
  }
  try {
    if (!existsSync(made)) await make(made, withSample);
  } finally {
    release();
  }
  return made;
}

async function make(made: string, withSample: boolean) {
  const unfinished = await mkdtemp(`${made}-`);
  if (withSample) {
    const env = { ...process.env, DATA_DIR: unfinished, DATABASE_URL: '' };
    await promisify(execFile)(process.execPath, ['scripts/sample.mjs'], { env });
  } else {
    const workbench = await run(unfinished);
    await workbench.stop();
  }
  await rename(unfinished, made);
}

/** A running workbench as `npm start` gives it, with an empty database or with the sample school in it. */
export async function startWorkbench(withSample = false, settings?: NodeJS.ProcessEnv): Promise<Workbench> {
  const folder = await mkdtemp(join(tmpdir(), 'kelan-journey-'));
  // The service that made it may have ended before it could take its lock away.
  const filter = (path: string) => !basename(path).startsWith('lock-');
  cpSync(await madeBefore(withSample), folder, { recursive: true, filter });
  return run(folder, settings);
}

interface OfWorker {
  withSample: boolean;
  settings: NodeJS.ProcessEnv;
  workbenchOf(file: string): Promise<Workbench>;
}

/**
 * Each file has a workbench of its own, and its tests run in their order: none depends on what ran elsewhere before.
 * `test.use({ withSample: true })` in a file puts the sample school into it, `settings` are what its installation
 * names in the environment.
 */
export const test = base.extend<{ origin: string }, OfWorker>({
  withSample: [false, { scope: 'worker', option: true }],
  settings: [{}, { scope: 'worker', option: true }],
  workbenchOf: [
    async ({ withSample, settings }, use) => {
      let last: { file: string; workbench: Workbench } | undefined;
      await use(async (file) => {
        if (last?.file !== file) {
          await last?.workbench.remove();
          last = { file, workbench: await startWorkbench(withSample, settings) };
        }
        return last.workbench;
      });
      await last?.workbench.remove();
    },
    { scope: 'worker' },
  ],
  origin: [
    async ({ workbenchOf, browser }, use, { file }) => {
      await use((await workbenchOf(file)).origin);
      // Pages that a test opened elsewhere would go on asking the service.
      for (const context of browser.contexts()) await context.close();
    },
    { timeout: 90_000 },
  ],
  baseURL: ({ origin }, use) => use(origin),
});

/** The test, with a workbench for which these speak as the platforms outside; `settings` are what it needs beside them. */
export const testWithPlatforms = (platforms: Record<string, Platform>, settings: NodeJS.ProcessEnv = {}) =>
  test.extend<object, Pick<OfWorker, 'settings'>>({
    settings: [
      // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what the fixture needs
      async ({}, use) => {
        const { address, stop } = await servePlatforms(platforms);
        // On another site than the workbench, as the real ones: browsers hold cookies back between them.
        await use({ ...settings, PLATFORMS_URL: address.replace('127.0.0.1', 'localhost') });
        stop();
      },
      { scope: 'worker' },
    ],
  });

/** A phone number that no other test uses. */
export const newPhone = () => `139${String(Math.floor(Math.random() * 1e8)).padStart(8, '0')}`;

/** The newest text or mail that the local outbox holds for a phone or address. */
export async function newestMessage(page: Page, recipient: string): Promise<string> {
  const answer = await page.request.get('/dev/outbox.json');
  const messages: { recipient: string; text: string }[] = await answer.json();
  const message = messages.find((sent) => sent.recipient === recipient);
  if (!message) throw new Error(`The outbox holds nothing for ${recipient}.`);
  return message.text;
}

/** Signs a new teacher in, or the one of the phone, without the screens for it. */
export async function signIn(page: Page, phone = newPhone()): Promise<string> {
  const answered = async (answer: Promise<APIResponse>) => expect(await answer).toBeOK();
  // As a browser that the service names anew: one that it knows gets no second code within a minute.
  await page.context().clearCookies({ name: 'kelan_browser' });
  await answered(page.request.get('/api/auth/config'));
  const auth = '/api/kelvo/v1/auth/phone';
  await answered(page.request.post(`${auth}/send-code`, { data: { phone } }));
  const code = (await newestMessage(page, phone)).match(/\d{6}/)?.[0];
  await answered(page.request.post(`${auth}/login`, { data: { phone, code } }));
  return phone;
}

export const loginDialog = (page: Page) => page.getByRole('dialog', { name: '登录课岚网' });
export const agreementDialog = (page: Page) => page.getByRole('dialog', { name: '同意课岚网协议' });

/** Signs in on the screens for it; whoever is new gets an account. */
export async function signInByCode(page: Page, phone: string) {
  await loginDialog(page).getByRole('tab', { name: '验证码登录' }).click();
  await page.getByLabel('手机号').fill(phone);
  const newest = () => newestMessage(page, phone).catch(() => '');
  const before = await newest();
  await page.getByRole('button', { name: '获取验证码' }).click();
  await expect(page.getByLabel('验证码', { exact: false }).last()).toBeFocused();
  await expect.poll(newest).not.toBe(before); // operators have their answer first
  await page.keyboard.type((await newest()).match(/\d{6}/)?.[0] ?? '');
  await page.keyboard.press('Enter');
  await agreementDialog(page).getByRole('button', { name: '确认' }).click();
  await expect(loginDialog(page)).toHaveCount(0);
}

/** In a window of its own: a tab behind another draws once a second only, and each press there would wait for it. */
export async function openWindow(page: Page): Promise<Page> {
  const opened = page.context().waitForEvent('page');
  await page.evaluate(() => void open('about:blank', '', 'popup,noopener'));
  return opened;
}

/** Changes to another account of the teacher; the page is loaded afresh for it. */
export async function changeAccount(page: Page, name: string) {
  await page.getByRole('button', { name: '打开个人信息与设置' }).click();
  await page.getByRole('menuitem', { name: '打开账号管理' }).click();
  const loaded = page.waitForEvent('load');
  await page.getByRole('menuitemradio', { name }).click();
  await loaded;
}

/** In the operators' console: answers the question who she is, with the code on her phone. */
export async function verify(page: Page, phone: string) {
  const dialog = page.getByRole('dialog', { name: '验证后台操作' });
  await dialog.getByRole('button', { name: '发送验证码' }).click();
  await expect(dialog.getByLabel('短信验证码')).toBeFocused();
  await page.keyboard.type((await newestMessage(page, phone)).match(/\d{6}/)?.[0] ?? '');
  await page.keyboard.press('Enter');
  await expect(dialog).toHaveCount(0);
}

export async function createClass(page: Page, name = '初二3班'): Promise<void> {
  await page.request.post('/api/kelvo/v1/roster/classes', { data: { name, code: `2026-${name}` } });
}

/** Invites a colleague to the class that is open, and answers the link. */
export async function inviteColleague(page: Page): Promise<string> {
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto('/workbench/class/collaboration');
  await page.getByRole('button', { name: '邀请教师' }).click();
  await page.getByRole('button', { name: '生成邀请链接' }).click();
  await page.getByRole('button', { name: '复制邀请链接' }).click();
  await expect(page.getByRole('button', { name: '已复制' })).toBeVisible();
  return page.evaluate(() => navigator.clipboard.readText());
}

export async function middleOf(one: Locator): Promise<{ x: number; y: number }> {
  const box = await one.boundingBox();
  return { x: (box?.x ?? 0) + (box?.width ?? 0) / 2, y: (box?.y ?? 0) + (box?.height ?? 0) / 2 };
}

/** A finger on the screen; lifted, it touches no point. */
export async function finger(page: Page) {
  const session = await page.context().newCDPSession(page);
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
}
