/*
 * Deletes the functions in a separate context, lets `addMissing` put them back and compares their
 * results with fixed answers.
 */
import { runInNewContext } from 'node:vm';
import { expect, it } from 'vitest';
import { addMissing } from './olderPhones';

it('adds the missing functions of lists, texts and objects on older phones', () => {
  // Without the deletions `addMissing` would find the names present and add nothing.
  const world = runInNewContext(`
    for (const list of [Array, Object.getPrototypeOf(Uint8Array)])
      for (const name of ['at', 'findLast', 'findLastIndex']) delete list.prototype[name];
    delete String.prototype.at;
    delete Object.hasOwn;
    delete globalThis.structuredClone;
    globalThis`);
  addMissing(world);
  const answers = runInNewContext(
    `[
       [[1, 2, 3].at(-1), [1, 2, 3].at(0), [].at(-1), 'abc'.at(-2), new Uint8Array([7, 8]).at(-1)],
       [[1, 2, 3, 4].findLast((one) => one < 3), [1, 2].findLast((one) => one > 2), [1, 2, 1].findLastIndex((one) => one === 1)],
       [Object.hasOwn({ a: 1 }, 'a'), Object.hasOwn({}, 'toString'), Object.keys([1]).length],
     ].join('|')`,
    world,
  );
  const data = { list: [1, { two: 2 }], map: new Map([[3, [4]]]) };
  const copied = world.structuredClone(data);
  expect(copied).toEqual(data);
  // Equal content is not enough: the inner object and list must be new ones.
  expect([copied.list[1] === data.list[1], copied.map.get(3) === data.map.get(3)]).toEqual([false, false]);
  // `join` writes undefined as nothing: `[].at(-1)` leaves the gap in '3,1,,b,8'.
  expect(answers).toBe('3,1,,b,8|2,,2|true,false,1');
});
