import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    globalSetup: ['tests/browser/world.ts'],
    testTimeout: 300_000,
    // A page that had to wait for the processor gets a second chance.
    retry: 1,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 90_000 } },
    // A page and what serves it keep two cores busy.
    maxWorkers: Math.max(1, Math.floor(availableParallelism() / 2)),
    restoreMocks: true,
    silent: 'passed-only',
  },
});
