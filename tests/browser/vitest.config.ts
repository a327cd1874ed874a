import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    globalSetup: ['tests/browser/world.ts'],
    testTimeout: 300_000,
    hookTimeout: 60_000,
    maxWorkers: 4,
    silent: 'passed-only',
  },
});
