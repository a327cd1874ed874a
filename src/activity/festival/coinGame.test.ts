import { expect, it } from 'vitest';
import { CoinGame, randCoin, SECONDS, tally, touches } from './coinGame';

const rows = [
  { id: 1, type: 1, numev: 1, prop: 60, time: 3 },
  { id: 7, type: 2, numev: 1, prop: 25, time: 2 },
  { id: 9, type: 3, numev: 1, prop: 15, time: 1 },
];
const stage = { width: 1334, height: 750 };
const hero = { width: 110, height: 150 };

/** Chance from a fixed row of numbers, so that each run is the same. */
function fixed(): () => number {
  let seed = 7;
  return () => (seed = (seed * 16807) % 2147483647) / 2147483647;
}

it('lets a thing fall every second or two for a minute, and counts what the hero meets', () => {
  const game = new CoinGame(rows, stage, hero, fixed());
  const seen = new Set<object>();
  const stuns: number[] = [];
  for (let frame = 0; !game.gameisOver; frame++) {
    // He runs under the lowest thing.
    const next = [...game.aryCoin].sort((a, b) => b.y - a.y)[0];
    game.m_moveType = !next ? 0 : next.x + 45 > game.heroX + 8 ? 1 : next.x + 45 < game.heroX - 8 ? -1 : 0;
    const before = game.heroX;
    const wasStunned = game.m_bYun;
    game.advance(1 / 60);
    if (wasStunned && game.m_bYun) {
      stuns.push(frame);
      expect(game.heroX).toBe(before);
    }
    for (const thing of game.aryCoin) seen.add(thing);
  }
  expect(game.gameTime).toBe(0);
  expect(seen.size).toBeGreaterThan(SECONDS / 2 - 5);
  expect(seen.size).toBeLessThan(SECONDS);
  expect(stuns.length).toBeGreaterThan(60);
  expect([...game.objRewards.keys()].sort()).toEqual([1, 7]);
  const caught = tally(game.objRewards);
  game.advance(5);
  expect(tally(game.objRewards)).toBe(caught);
});

it('tells catches by row, chances by weight, and touches at the edge', () => {
  expect(tally(new Map([[12, 3], [7, 1]]))).toBe('7:1,12:3,'); // prettier-ignore
  expect([0, 60, 61, 100].map((chance) => randCoin(rows, chance).id)).toEqual([1, 1, 7, 9]);
  const feet = { x: 200, y: 750 };
  expect([55, 54, 255, 256].map((x) => touches({ x, y: 600 }, feet, hero))).toEqual([true, false, true, false]);
});
