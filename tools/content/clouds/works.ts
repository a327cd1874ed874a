import { hashFiles } from '../files';
import type { Work } from '../kept/keptDrawings';

/** Each number gives another cloud. These are wide and have few holes. WolrdMap.xml places them over the cities. */
const SEEDS = [14, 28, 32, 37];

/** The clouds over cities of the world map that are not open yet. */
export const cloudWorks = (): Work[] =>
  SEEDS.map((seed, i) => {
    const path = `res/bg/worldMap/cloud${i + 1}.webp`;
    // The hash lets the clouds be painted again when the noise changes.
    const args = [path, seed, hashFiles(['tools/content/land/noise.ts'])];
    return { files: [path], source: 'clouds/paint.ts', name: 'paintCloud', args };
  });
