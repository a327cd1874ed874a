/*
 * Tests the game's rules without a window: one test plays a seeded game frame by frame, steering
 * the hero by the game's own state, and the other checks the helper functions at their limits.
 */
import { expect, it } from 'vitest';
import { CoinGame, GAME_SECONDS, catchesText, touches } from './coinGame';
import { randCoin } from './coinDrops';

const rows = [
  { id: 1, type: 1, numev: 1, prop: 60, time: 3 },
  { id: 7, type: 2, numev: 1, prop: 25, time: 2 },
  { id: 9, type: 3, numev: 1, prop: 15, time: 1 },
];
const stage = { width: 1334, height: 750 };
const hero = { width: 110, height: 150 };

/** Random numbers from a fixed seed, so that each run is the same. */
function seededRandom(): () => number {
  let seed = 7;
  return () => (seed = (seed * 16807) % 2147483647) / 2147483647;
}

it('drops an item every one or two seconds for a minute, and counts the items that the hero touches', () => {
  const game = new CoinGame(rows, stage, hero, seededRandom());
  const seen = new Set<object>();
  const stuns: number[] = [];
  for (let frame = 0; !game.gameisOver; frame++) {
    // The hero runs to the lowest item.
    const next = [...game.aryCoin].sort((a, b) => b.y - a.y)[0];
    // 45 is half an item's width. The hero runs about 13 pixels per frame, so a band of 8 on
    // either side stops him from swinging around the target.
    game.m_moveType = !next ? 0 : next.x + 45 > game.heroX + 8 ? 1 : next.x + 45 < game.heroX - 8 ? -1 : 0;
    const before = game.heroX;
    const wasStunned = game.m_bYun;
    game.advance(1 / 60);
    // A stone can hit after the hero has moved in the same `advance`, so the frame in which a stun
    // begins is left out.
    if (wasStunned && game.m_bYun) {
      stuns.push(frame);
      expect(game.heroX).toBe(before);
    }
    for (const thing of game.aryCoin) seen.add(thing);
  }
  expect(game.gameTime).toBe(0);
  expect(seen.size).toBeGreaterThan(GAME_SECONDS / 2 - 5);
  expect(seen.size).toBeLessThan(GAME_SECONDS);
  expect(stuns.length).toBeGreaterThan(60);
  expect([...game.objRewards.keys()].sort()).toEqual([1, 7]);
  const caught = catchesText(game.objRewards);
  // The last items still fall to the ground and disappear, but no longer count.
  game.advance(5);
  expect([catchesText(game.objRewards), game.aryCoin]).toEqual([caught, []]);
});

it('lists catches by row id, chooses rows by weight, and counts edges that meet as a touch', () => {
  expect(catchesText(new Map([[12, 3], [7, 1]]))).toBe('7:1,12:3,'); // prettier-ignore
  expect([0, 60, 61, 100].map((chance) => randCoin(rows, chance).id)).toEqual([1, 1, 7, 9]);
  const feet = { x: 200, y: 750 };
  // The hero covers 145 to 255, and an item at 55 ends exactly at 145.
  expect([55, 54, 255, 256].map((x) => touches({ x, y: 600 }, feet, hero))).toEqual([true, false, true, false]);
});
