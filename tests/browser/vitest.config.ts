import { availableParallelism, loadavg } from 'node:os';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import unitTests from '../../vitest.config.ts';

/** Whoever began one of these last would wait for it alone. */
const LONGEST = ['lessons', 'tutorial', 'modes', 'gallery', 'cityWar', 'campaign', 'home', 'armies'];

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLong = ({ moduleId }: TestSpecification) => LONGEST.some((name) => moduleId.endsWith(`/${name}.test.ts`));
    const sorted = await super.sort(files);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

/** Whoever names files waits for them: where nothing else runs, what does not come soon does not come at all. */
const hasNames = !/^-|vitest\.config\.ts$/.test(process.argv.at(-1)!);
/** Windows does not tell its load. */
const isCalm = hasNames && process.platform !== 'win32' && loadavg()[0] < availableParallelism() / 2;
/** A busy machine is slow; who waits for what happens loses nothing by waiting long. */
const patience = isCalm ? 20_000 : 90_000;
/** Only ends what hangs: each wait of a test has its own limit, so a test that still makes progress goes on. */
const HANGS = 30 * 60_000;

export default defineConfig({
  // Without them the cache of modules would not notice a changed tsconfig.json.
  plugins: unitTests.plugins,
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    sequence: { sequencer: LongestFirst },
    globalSetup: ['tests/browser/world.ts'],
    testTimeout: HANGS,
    // A page that had to wait for the processor gets a second chance.
    retry: isCalm ? 0 : 1,
    hookTimeout: HANGS,
    expect: { poll: { timeout: patience } },
    provide: { patience },
    // They share what they import, the game server above all.
    isolate: false,
    // What the game server makes for one answer is short-lived: with more room for young objects less of it is collected.
    execArgv: ['--max-semi-space-size=64'],
    // Keeps compiled modules for the next run: the first tests begin 10 s earlier.
    experimental: { fsModuleCache: true },
    // Tests wait half of their time, and most of what they do runs in the browser.
    maxWorkers: availableParallelism(),
    restoreMocks: true,
    silent: 'passed-only',
  },
});
