/*
 * Runs `GameAniBase` without a display: a stub serves atlas files, and the tests advance frames
 * and loading by hand to check when animations load, start, end and stop.
 */
import { Container } from 'pixi.js';
import { beforeEach, expect, it } from 'vitest';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { Callback } from '../../engine/Callback';
import { startHeadless } from '../../engine/testing/headless';
import { GameAniBase } from './GameAniBase';

const { UNIT_BEHAVIOR_STAND: STAND, UNIT_BEHAVIOR_ATTACK: ATTACK, DIR_RIGHT, DIR_LEFT, DIR_UP } = BattleConfig;
const world = startHeadless();
const frames = Array.from({ length: 4 }, () => ({ x: 0, y: 0, w: 4, h: 4 }));
const sequences = Object.fromEntries(
  ['stand', 'attack', 'die'].flatMap((move) => [0, 1, 2, 3, 4].map((direction) => [`${move}_${direction}`, frames])),
);
let requestedUrls: string[] = [];

beforeEach(() => {
  requestedUrls = [];
  world.platform.files = (url) => {
    requestedUrls.push(url);
    return url.endsWith('.atlas')
      ? JSON.stringify({ image: 'figure.png', width: 10, height: 10, frames, sequences })
      : 'picture';
  };
});

async function unit(id: number): Promise<GameAniBase> {
  const ani = new Container().addChild(new GameAniBase());
  ani.setData(id, DIR_RIGHT, STAND, 5, 5, 50);
  // Standing does not block turning, so this change joins the pending `resChange`, which then sees
  // only the left direction.
  ani.dir = DIR_LEFT;
  world.frame();
  await world.settle();
  return ani;
}

it('loads once for several changes, plays an attack once, and mirrors directions to the left', async () => {
  const ani = await unit(1);
  // One atlas and its picture.
  expect(requestedUrls).toHaveLength(2);
  expect([ani.ani.playing, ani.ani.loop, ani.ani.scale.x]).toEqual([true, true, -1]);
  let ends = 0;
  ani.playAni(
    ATTACK,
    DIR_RIGHT,
    Callback.of(null, () => ends++),
  );
  world.frame();
  // Ignored, because `IsDirNeglect` keeps the direction during an attack.
  ani.dir = DIR_UP;
  // Four frames of 50 ms take about 200 ms, so 1000 ms would reveal a repeated ending.
  world.advance(1000, 50);
  expect([ends, ani.ani.playing, ani.dir, ani.loop]).toEqual([1, false, DIR_RIGHT, true]);
  // The behavior is unchanged, so its setter returns early; `playAni` itself schedules the restart
  // and sets `_loop` to false again.
  ani.playAni(
    ATTACK,
    DIR_RIGHT,
    Callback.of(null, () => ends++),
  );
  world.advance(1000, 50);
  expect(ends).toBe(2);
  ani.behavior = STAND;
  world.frame();
  expect([ani.ani.playing, ani.ani.loop, ani.lastBehavior]).toEqual([true, true, ATTACK]);
});

it('resumes at the paused frame, and ignores an atlas that loads too late', async () => {
  const ani = await unit(2);
  world.advance(110, 50);
  ani.pause();
  const { index } = ani.ani;
  world.advance(500, 50);
  expect(ani.ani.index).toBe(index);
  ani.resume();
  expect([ani.ani.index, ani.ani.playing]).toEqual([index, true]);
  ani.res = 3;
  world.frame();
  // Empties `_resUrl` while the atlas is loading, so its URL no longer matches in
  // `createAnimation`.
  ani.clean();
  await world.settle();
  expect(ani.ani.frames).toBeNull();
});
