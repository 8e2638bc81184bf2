import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';

/** Journeys use the machine's own Chromium; `npm test` finds it and names it in CHROMIUM. */
export default defineConfig({
  testDir: '.',
  testMatch: ['journeys/**/*.spec.ts', 'hush-grove/journeys/**/*.spec.ts'],
  // Each brings a browser and a service with its database: more than the machine has room for only wait for each other.
  workers: Math.min(4, Math.ceil(availableParallelism() / 2)),
  timeout: 60_000,
  // A machine that builds for many has moments in which a browser gets no time; the report names what passed late.
  retries: process.env.CI ? 2 : 0,
  use: {
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    viewport: { width: 1440, height: 900 },
    launchOptions: { executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' },
    screenshot: 'only-on-failure',
  },
});
