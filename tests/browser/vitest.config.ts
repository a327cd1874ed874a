import { availableParallelism, loadavg } from 'node:os';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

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

export default defineConfig({
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    sequence: { sequencer: LongestFirst },
    globalSetup: ['tests/browser/world.ts'],
    testTimeout: 300_000,
    // A page that had to wait for the processor gets a second chance.
    retry: isCalm ? 0 : 1,
    hookTimeout: 120_000,
    expect: { poll: { timeout: patience } },
    provide: { patience },
    // They share what they import, the game server above all.
    isolate: false,
    // Tests wait half of their time, and most of what they do runs in the browser.
    maxWorkers: availableParallelism(),
    restoreMocks: true,
    silent: 'passed-only',
  },
});
