import { SceneType } from '../../src/core/SceneType';
import { withGame } from './openGame';
import type { Frames } from './page/frames';

const SECONDS = 5;
const PUSHES = 100;

export const run = (): Promise<string[]> =>
  withGame(async ({ call }) => {
    const lines: string[] = [];
    for (const [name, scene] of [
      ['on the world map', SceneType.WMAP],
      ['in the home city', SceneType.HOME],
    ] as const) {
      await call('scenes', 'enter', scene);
      const { drawing } = await call<Frames>('frames', 'watch', SECONDS * 1000);
      const undrawn = await call<number>('frames', 'undrawn', SECONDS * 60);
      lines.push(
        `at rest ${name} a frame takes ${undrawn.toFixed(4)} ms of script besides the ${drawing.toFixed(2)} ms of the renderer`,
      );
    }
    const one = await call<{ texts: number; lists: number }>('frames', 'burst', 1);
    const many = await call<{ texts: number; lists: number }>('frames', 'burst', PUSHES);
    lines.push(
      `the busiest text is set ${many.texts} times for ${PUSHES} attribute pushes in a frame (${one.texts} for one), the busiest list ${many.lists} (${one.lists})`,
    );
    return lines;
  });
