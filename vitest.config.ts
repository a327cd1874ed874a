// Keeps this package's native library loaded until the end. Otherwise the library is unloaded with the last test thread
// that has used it, and the process crashes when it ends: Node's helper threads still call the library.
import '@resvg/resvg-js';
import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { resolve } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { defineConfig } from 'vitest/config';

// Megabytes for young objects in each worker. With the default of 16, garbage collection takes twice as long.
setFlagsFromString('--max-semi-space-size=64');
// Each test file compiles its functions anew. By default V8 optimizes them so early that it seldom pays off, which takes
// a sixth of the processor time.
setFlagsFromString('--interrupt-budget=3000000');
const compilerOptions = readFileSync('tsconfig.json', 'utf8');

export default defineConfig({
  // Every test file loads PixiJS anew. As a single file that takes a sixth of the time of its 700 modules.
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
    // Starts a test file in a third less time than a thread for each file.
    pool: 'vmThreads',
    // With a single worker all test files would share one process, with the state that earlier files have left.
    maxWorkers: Math.max(2, availableParallelism() - 1),
    setupFiles: ['src/engine/testing/node.ts', 'src/core/testing/sameLuck.ts'],
    // Milliseconds. The long limits are for busy machines.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
    silent: 'passed-only',
    // Keeps compiled modules in node_modules/.experimental-vitest-cache for the next run.
    experimental: { fsModuleCache: true },
  },
});
