import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test as base, expect, type Page } from '@playwright/test';

export { expect };

async function freePort(): Promise<number> {
  const probe = createServer();
  await new Promise<void>((resolve) => probe.listen(0, '127.0.0.1', resolve));
  const address = probe.address();
  await new Promise((resolve) => probe.close(resolve));
  return address && typeof address === 'object' ? address.port : 0;
}

async function isUp(origin: string, service: ChildProcess): Promise<void> {
  for (let tries = 0; tries < 200; tries += 1) {
    if (service.exitCode !== null) throw new Error(`The service ended with code ${service.exitCode}.`);
    const answer = await fetch(`${origin}/api/auth/config`).catch(() => null);
    if (answer?.ok) return;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error('The service did not start within 20 seconds.');
}

/** Each worker has a running workbench of its own, as `npm start` gives it, with an empty database. */
export const test = base.extend<object, { origin: string }>({
  origin: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of the surroundings from this pattern.
    async ({}, use) => {
      const folder = await mkdtemp(join(tmpdir(), 'kelan-journey-'));
      const port = await freePort();
      const service = spawn(process.execPath, ['dist/service/main.js'], {
        stdio: ['ignore', 'ignore', 'inherit'],
        env: { ...process.env, PORT: String(port), DATA_DIR: folder, DATABASE_URL: '' },
      });
      const origin = `http://127.0.0.1:${port}`;
      await isUp(origin, service);
      await use(origin);
      const ended = new Promise((resolve) => service.once('exit', resolve));
      service.kill('SIGTERM');
      await ended;
      await rm(folder, { recursive: true, force: true });
    },
    { scope: 'worker', timeout: 30_000 },
  ],
  baseURL: ({ origin }, use) => use(origin),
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
