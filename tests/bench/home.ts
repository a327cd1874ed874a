import { SceneType } from '../../src/core/SceneType';
import { landsOf } from '../../server/home/city';
import { withGame } from './openGame';
import type { ObjectCounts } from './page/visits';

const VISITS = 20;
const FIELD = 14;
const HOUSES = 15;
const WOOD = 16;
const STONE = 17;
const IRON = 18;
const PLOTS = [23, 24, 25, 26, 27, 28, 29, 34, 35, 36, 37, 38, 39, 40];

/**
 * Measures the home city with a building on every plot: the script time per frame, and the objects that visits leave
 * behind.
 */
export const run = (): Promise<string[]> =>
  withGame(async ({ server, call }) => {
    const player = [...server.everyone].find((one) => one.player)!.player!;
    const lands = landsOf(player);
    const now = Math.floor(server.now);
    for (const land of Object.values(lands)) land.level = 9;
    PLOTS.forEach((id, i) => {
      const build = [FIELD, HOUSES, WOOD, STONE, IRON][i % 5];
      lands[id] = { build, level: 5, end: 0, queue: 0, harvested: now - 400 * (i % 3) };
    });
    Object.assign(lands[PLOTS[0]], { end: now + 9000, queue: 1 });
    Object.assign(lands[PLOTS[1]], { end: now + 9000, queue: 2 });
    await call('visits', 'renewCity');
    await call('scenes', 'enter', SceneType.HOME);
    const { buildings, figures } = await call<{ buildings: number; figures: number }>('visits', 'waitForPeople');
    const frame = await call<number>('frames', 'undrawn', 600);
    const drawn = await call<number>('frames', 'drawn');
    const [before, after] = await call<[ObjectCounts, ObjectCounts]>('visits', 'visitRepeatedly', VISITS);
    return [
      `a frame of the home city with ${buildings} buildings and ${figures} people takes ${frame.toFixed(3)} ms of script besides drawing, ${drawn.toFixed(2)} ms with it`,
      `after ${VISITS} visits there are ${after.objects - before.objects} more objects, ${after.nodes - before.nodes} more nodes, ${after.timers - before.timers} more timers and ${after.listeners - before.listeners} more listeners`,
    ];
  });
