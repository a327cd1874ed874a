import { expect, it } from 'vitest';
import { EventDispatcher } from './EventDispatcher';

it('passes bound arguments first and spreads an array over the arguments', () => {
  const bus = new EventDispatcher();
  const heard: unknown[][] = [];
  const owner = {};
  const listener = (...args: unknown[]) => heard.push(args);
  bus.on('e', owner, listener, ['x']);
  bus.event('e', ['a', 'b']);
  bus.event('e', { o: 1 });
  bus.event('e');
  expect(heard).toEqual([['x', 'a', 'b'], ['x', { o: 1 }], ['x']]);
});

it('replaces an earlier registration, and ignores changes while an event is being sent', () => {
  const bus = new EventDispatcher();
  const heard: string[] = [];
  const owner = {};
  const late = () => heard.push('late');
  const second = () => heard.push('second');
  const first = () => {
    heard.push('first');
    bus.off('e', owner, second);
    if (heard.length === 1) bus.on('e', owner, late);
  };
  bus.on('e', owner, first).on('e', owner, second).on('e', owner, first);
  bus.on('e', owner, second);
  // Registering `first` and then `second` again has moved both to the end, in this order.
  bus.event('e');
  expect(heard).toEqual(['first']);
  bus.event('e');
  expect(heard).toEqual(['first', 'first', 'late']);
  bus.on('e', null, () => false);
  expect(bus.event('e')).toBe(true);
  bus.offAllCaller(owner);
  expect(bus.event('e')).toBe(false);
});

it('delivers nested events, calls a `once` listener once, and continues after a listener that throws', () => {
  const bus = new EventDispatcher();
  const heard: string[] = [];
  bus.once('outer', null, () => {
    heard.push('a');
    bus.event('inner');
  });
  bus.on('inner', null, () => heard.push('inner'));
  bus.on('outer', null, () => {
    throw new Error('broken on purpose');
  });
  bus.on('outer', null, () => heard.push('b'));
  bus.event('outer');
  bus.event('outer');
  expect(heard).toEqual(['a', 'inner', 'b', 'b']);
});
