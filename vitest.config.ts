/*
 * Runs the tests of both source trees after one shared setup.
 */
import { defineConfig } from 'vitest/config';

/**
 * Any non-empty CI, even "false", gives failed tests one retry.
 */
export default defineConfig({
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'hush-grove/**/*.test.ts'],
    globalSetup: 'src/service/test-server.ts',
    testTimeout: 60_000,
    retry: process.env.CI ? 1 : 0,
  },
});
