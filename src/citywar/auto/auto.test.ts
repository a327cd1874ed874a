/*
 * Checks the rules behind the automatic dispatch windows: how a step changes the length of a run,
 * which levels are offered, and which slot a group gets. The tested functions take plain values
 * and lookup callbacks, so the tests need no game tables or shared state.
 */
import { expect, it } from 'vitest';
import { monsterLevel, orderedLevel, resourceLevel } from './fieldLevels';
import { keepSlots } from './keepSlots';
import { minutesAfterStep } from './runLength';

const supply = { large: 60, minutesPerTurn: 10, longest: 480, food: 1000, foodPerMinute: 10 };

// From 70 minutes, a step of 60 would reach 130 and cost 1300 of the 1000 food, so it stops at
// 100. From 100 the limit is already reached, and the same step goes on to 160.
it.each([
  ['by a small step', 30, 10, {}, 40],
  ['never below one turn', 30, -60, {}, 10],
  ['never above the longest run', 450, 60, { food: 1e6 }, 480],
  ['to the end of the food with a large step', 70, 60, {}, 100],
  ['beyond the end of the food with the next step', 100, 60, {}, 160],
  ['freely if it costs no food', 70, 60, { foodPerMinute: 0 }, 130],
])('the length of a run changes %s', (_how, minutes, delta, change, next) => {
  expect(minutesAfterStep(minutes, delta, { ...supply, ...change })).toBe(next);
});

it('reads the level of the orders; without orders it is 1', () => {
  expect(['12:12', '-1', ''].map(orderedLevel)).toEqual([12, 1, 1]);
});

it('offers only resources and monsters that research and victories have opened', () => {
  const elements = [1, 2, 3].map((lv) => ({ type: 1, lv, tid: lv }));
  expect(resourceLevel(elements, (tech) => tech < 3)).toBe(2);
  const monsters = new Map([1, 2, 3].map((lv) => [2000 + lv, { type: 2, lv, tid: lv }]));
  const strongest = (hunted: number, open: number) =>
    monsterLevel(
      hunted,
      (id) => monsters.get(id),
      (tech) => tech <= open,
    );
  // With 5 beaten, the search starts at level 6 and falls to 3, the highest row.
  expect([strongest(0, 9), strongest(1, 9), strongest(5, 9), strongest(2, 1)]).toEqual([1, 2, 3, 1]);
});

it('groups keep their slots when another group is recalled', () => {
  const group = (nUID: number) => ({ nUID }) as never;
  const look = (slots: ReturnType<typeof keepSlots>) => slots.map((one) => one?.nUID ?? 0);
  const before = keepSlots([], [1, 2, 3].map(group), 3);
  const after = keepSlots(before, [2, 3].map(group), 3);
  // In the last case group 3 sits at index 2, outside two slots, so both groups move up.
  expect([after, keepSlots(after, [2, 3, 4].map(group), 3), keepSlots(after, [2, 3].map(group), 2)].map(look)).toEqual([
    [0, 2, 3],
    [4, 2, 3],
    [2, 3],
  ]);
});
