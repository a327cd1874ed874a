import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'tools/**/*.test.ts'],
    environment: 'node',
    // They start with a third less work than processes.
    pool: 'threads',
    setupFiles: ['src/engine/testing/node.ts'],
    // Busy machines are slow.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    silent: 'passed-only',
  },
});
