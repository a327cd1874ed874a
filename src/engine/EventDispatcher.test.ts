/*
 * Checks which arguments listeners receive, how registrations are replaced or removed, and that
 * one failing listener does not stop the others. Each test has its own dispatcher, and its
 * listeners write to an array, so the order and the number of calls are compared together.
 */
import { expect, it } from 'vitest';
import { EventDispatcher } from './EventDispatcher';

it('passes bound arguments first and spreads an array over the arguments', () => {
  const bus = new EventDispatcher();
  const calls: unknown[][] = [];
  const owner = {};
  const listener = (...args: unknown[]) => calls.push(args);
  bus.on('e', owner, listener, ['x']);
  bus.event('e', ['a', 'b']);
  bus.event('e', { o: 1 });
  bus.event('e');
  expect(calls).toEqual([['x', 'a', 'b'], ['x', { o: 1 }], ['x']]);
});

it('replaces an earlier registration, and ignores changes while an event is being sent', () => {
  const bus = new EventDispatcher();
  const calls: string[] = [];
  const owner = {};
  const late = () => calls.push('late');
  const second = () => calls.push('second');
  const first = () => {
    calls.push('first');
    // The running send still walks the old list: `second` is skipped because it is marked as
    // removed, and `late` is only in the new list.
    bus.off('e', owner, second);
    if (calls.length === 1) bus.on('e', owner, late);
  };
  bus.on('e', owner, first).on('e', owner, second).on('e', owner, first);
  bus.on('e', owner, second);
  // Registering `first` and then `second` again has moved both to the end, in this order.
  bus.event('e');
  expect(calls).toEqual(['first']);
  bus.event('e');
  expect(calls).toEqual(['first', 'first', 'late']);
  bus.on('e', null, () => false);
  // `first` returns undefined, which counts as handled, so the listener that returns false does
  // not decide the result.
  expect(bus.event('e')).toBe(true);
  bus.offAllCaller(owner);
  expect(bus.event('e')).toBe(false);
});

it('delivers nested events, calls a `once` listener once, and continues after a listener that throws', () => {
  const bus = new EventDispatcher();
  const calls: string[] = [];
  bus.once('outer', null, () => {
    calls.push('a');
    bus.event('inner');
  });
  bus.on('inner', null, () => calls.push('inner'));
  bus.on('outer', null, () => {
    throw new Error('broken on purpose');
  });
  bus.on('outer', null, () => calls.push('b'));
  bus.event('outer');
  bus.event('outer');
  // The nested event finishes before `b` is called. The second send lacks `a`, whose listener was
  // removed before its first call.
  expect(calls).toEqual(['a', 'inner', 'b', 'b']);
});
