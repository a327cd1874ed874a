/*
 * Checks the arithmetic of cart rewards and the animation that searches for a cart. The animation
 * runs on the shared timer, which the test advances by hand.
 */
import { expect, it } from 'vitest';
import { timer } from '../engine/Timers';
import { CartRoll } from './CartRoll';
import { cargo, hoursOf, rateOf } from './escortRules';

it('adds up the rewards of a cart and rounds them up, without counting rounding errors', () => {
  // Item 1:2 adds up to 120 and becomes 180; the single 4:9 becomes 1.5 and is rounded up to 2.
  expect(cargo(['1:2:100,1:3:50', '1:2:20,4:9:1'], 1.5)).toBe('1:2:180,1:3:75,4:9:2');
  expect(cargo(['3:1:10,3:2:1', ''], 1.2 * 2)).toBe('3:1:24,3:2:3');
  expect(cargo(['3:1:100'], 1.1)).toBe('3:1:110');
  expect([0, 3, 9].map((carts) => rateOf('1,1.1,1.2,1.3', carts))).toEqual([1, 1.3, 1.3]);
  expect(hoursOf('12-14', 86_400)).toEqual([{ startTime: 129_600, endTime: 136_800 }]);
});

it('the search animation never shows a worse cart than the old one, and stops at the new one', () => {
  const visited: number[] = [];
  let stopped = false;
  new CartRoll((quality) => visited.push(quality)).start(3, 3, () => (stopped = true));
  // The limit of 300 steps ends the loop even if the callback never comes.
  for (let i = 0; i < 300 && !stopped; i++) timer._update(20);
  expect(stopped).toBe(true);
  expect(visited.slice(0, 6)).toEqual([4, 5, 3, 4, 5, 3]);
  expect(visited.length).toBeGreaterThan(12);
  expect(visited.at(-1)).toBe(3);
});
