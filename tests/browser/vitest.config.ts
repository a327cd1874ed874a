import { availableParallelism } from 'node:os';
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

export default defineConfig({
  test: {
    root: '.',
    include: ['tests/browser/**/*.test.ts'],
    sequence: { sequencer: LongestFirst },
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
