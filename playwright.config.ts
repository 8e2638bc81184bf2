import { defineConfig } from '@playwright/test';

/** Journeys use the machine's own Chromium; `npm test` finds it and names it in CHROMIUM. */
export default defineConfig({
  testDir: '.',
  testMatch: ['journeys/**/*.spec.ts', 'hush-grove/journeys/**/*.spec.ts'],
  fullyParallel: true,
  workers: 4,
  timeout: 60_000,
  use: {
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    viewport: { width: 1440, height: 900 },
    launchOptions: { executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' },
    screenshot: 'only-on-failure',
  },
});
