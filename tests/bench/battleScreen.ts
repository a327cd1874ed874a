import { sampleSetup } from '../../src/battle/testing/sampleBattle';
import { withGame } from './openGame';
import type { Counts } from './page/fights';
import type { Frames } from './page/frames';

const BATTLES = 2;
const LARGEST = { seed: 1, heroes: 6, troops: true, waves: 3, special: true, level: 60 };
/** Battles before the object counts are compared: one compiles the code, and one fills caches. */
const WARM_UP_BATTLES = 2;

/** Measures battles in a browser, with drawing. */
export const run = (): Promise<string[]> =>
  withGame(async ({ call }) => {
    const lines: string[] = [];
    // The last battle has the same heroes as the first one. So their object counts differ only by what the battles
    // between them have left behind.
    const seeds = [
      ...Array.from({ length: WARM_UP_BATTLES }, () => 0),
      ...Array.from({ length: BATTLES - 1 }, (_, i) => i + 1),
      0,
    ];
    const after = await call<Counts[]>(
      'fights',
      'leftovers',
      seeds.map((seed) => sampleSetup({ seed, special: true })),
      1000,
    );
    const grown = Object.entries(after.at(-1)!).map(
      ([what, count]) => `${what} ${count - after[WARM_UP_BATTLES - 1][what as keyof Counts]}`,
    );
    lines.push(`grown by ${BATTLES} battles: ${grown.join(', ')}`);
    if (process.env.VERBOSE) for (const one of after) lines.push(JSON.stringify(one));
    // The battles above have compiled the code, so these battles need no warm-up.
    for (const [name, options] of [
      ['a usual battle', { seed: 1 }],
      ['the largest battle', LARGEST],
    ] as const) {
      const { count, median, drawing } = await call<Frames>('fights', 'measureBattle', sampleSetup(options), 4000);
      lines.push(
        `${name} at double speed takes ${median.toFixed(1)} ms of script a frame in the middle, ${drawing.toFixed(1)} of them to draw (${count} frames)`,
      );
    }
    return lines;
  });
