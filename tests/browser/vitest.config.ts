import { availableParallelism, loadavg } from 'node:os';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import unitTests from '../../vitest.config.ts';

/** The slowest test files start first: one that started last would run alone at the end. */
const LONGEST_FILES = ['lessons', 'tutorial', 'modes', 'gallery', 'cityWar', 'campaign', 'home', 'armies'];

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLong = ({ moduleId }: TestSpecification) =>
      LONGEST_FILES.some((name) => moduleId.endsWith(`/${name}.test.ts`));
    const sorted = await super.sort(files);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

/** Whether the command line names a test file. Then a developer waits for the result, so tests should fail sooner. */
const isFileNamed = !/^-|vitest\.config\.ts$/.test(process.argv.at(-1)!);
/** On Windows `loadavg` always returns 0, so a Windows machine never counts as calm. */
const isCalm = isFileNamed && process.platform !== 'win32' && loadavg()[0] < availableParallelism() / 2;
/**
 * Milliseconds to wait for a change in the page. The long limit is for busy machines; a test that succeeds never waits
 * longer than needed.
 */
const patience = isCalm ? 20_000 : 90_000;
/**
 * Limits only for tests that hang. Each single wait has its own shorter limit, so a slow test may finish. A page that hangs
 * fails sooner: see `endIfHanging` in Game.ts.
 */
const LONGEST_TEST_MS = 10 * 60_000;
const LONGEST_HOOK_MS = 2 * 60_000;

export default defineConfig({
  // Without these plugins the module cache would not notice a changed tsconfig.json.
  plugins: unitTests.plugins,
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    sequence: { sequencer: LongestFirst },
    globalSetup: ['tests/browser/world.ts'],
    testTimeout: LONGEST_TEST_MS,
    // On a busy machine a page may time out: repeat its test once.
    retry: isCalm ? 0 : 1,
    hookTimeout: LONGEST_HOOK_MS,
    expect: { poll: { timeout: patience } },
    provide: { patience },
    // Test files share their imported modules, so that the game server is not loaded again for each file.
    isolate: false,
    // More memory for young objects saves garbage collection, V8 optimizes only functions that run often, and each
    // process gets only one helper thread.
    execArgv: ['--max-semi-space-size=64', '--interrupt-budget=3000000', '--v8-pool-size=1'],
    // Keeps compiled modules for the next run, so that tests start 10 s earlier.
    experimental: { fsModuleCache: true },
    // Tests wait half of the time, and most of their work runs in the browser. So there can be one worker for each
    // processor.
    maxWorkers: availableParallelism(),
    restoreMocks: true,
    silent: 'passed-only',
  },
});
