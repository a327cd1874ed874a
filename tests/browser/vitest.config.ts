import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    globalSetup: ['tests/browser/world.ts'],
    testTimeout: 300_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 90_000 } },
    // Pages wait more than they work.
    maxWorkers: availableParallelism(),
    // Each test starts a server of its own; its code is loaded once.
    isolate: false,
    restoreMocks: true,
    silent: 'passed-only',
  },
});
