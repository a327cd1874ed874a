import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { resolve } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { defineConfig } from 'vitest/config';

// Megabytes for young objects in each worker. With the default of 16, garbage collection takes twice as long.
setFlagsFromString('--max-semi-space-size=64');
const compilerOptions = readFileSync('tsconfig.json', 'utf8');

export default defineConfig({
  // Every file of tests loads it anew: as one file it takes a sixth of the time that its 700 modules take.
  resolve: { alias: [{ find: /^pixi\.js(\/.*)?$/, replacement: resolve('node_modules/pixi.js/dist/pixi.mjs') }] },
  plugins: [
    {
      name: 'compiler-options',
      // `fsModuleCache` does not look at tsconfig.json, which changes how modules are compiled.
      configureVitest: ({ experimental_defineCacheKeyGenerator }) =>
        experimental_defineCacheKeyGenerator(() => compilerOptions),
    },
  ],
  test: {
    include: ['src/**/*.test.ts', 'server/**/*.test.ts', 'tools/**/*.test.ts'],
    environment: './src/engine/testing/environment.ts',
    // A file costs a third less than in a thread of its own.
    pool: 'vmThreads',
    // A single worker would run all files as one, each with what the others have left.
    maxWorkers: Math.max(2, availableParallelism() - 1),
    setupFiles: ['src/engine/testing/node.ts', 'src/core/testing/sameLuck.ts'],
    // Busy machines are slow.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
    silent: 'passed-only',
    // Keeps compiled modules in node_modules/.experimental-vitest-cache for the next run.
    experimental: { fsModuleCache: true },
  },
});
