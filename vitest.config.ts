import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: { include: ['src/**/*.test.{ts,tsx}', 'hush-grove/**/*.test.ts'], testTimeout: 20_000 },
});
