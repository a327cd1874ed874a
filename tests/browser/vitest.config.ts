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
    // They share what they import, the game server above all.
    isolate: false,
    // Tests wait half of their time, and most of what they do runs in the browser.
    maxWorkers: availableParallelism(),
    restoreMocks: true,
    silent: 'passed-only',
  },
});
