/*
 * Checks that a value survives in memory while the device's store throws, and that the device
 * takes over again once it works.
 */
import { expect, it, vi } from 'vitest';
import { HeadlessPlatform } from './platform/HeadlessPlatform';
import { usePlatform } from './Platform';
import { setReporter } from './report';
import { storage } from './Storage';

it('keeps a value that the device cannot store until the page closes, and returns false', () => {
  const refuse = () => {
    throw new DOMException('denied', 'SecurityError');
  };
  const device = new HeadlessPlatform();
  const { store } = device;
  usePlatform(device);
  setReporter(vi.fn());
  expect(storage.setJson('locks', [1])).toBe(true);
  // The device's storage is full.
  Object.assign(device, { store: { ...store, set: refuse } });
  // The device still holds `[1]`, but the value kept in memory is read first.
  expect([storage.setJson('locks', [1, 2]), storage.getJson('locks')]).toEqual([false, [1, 2]]);
  Object.assign(device, { store: { get: refuse, set: refuse, remove: refuse } });
  expect([storage.getJson('locks'), storage.getText('music')]).toEqual([[1, 2], null]);
  Object.assign(device, { store });
  // A successful write also drops the copy in memory; otherwise `[1, 2]` would still hide the new
  // value.
  storage.setJson('locks', [3]);
  expect([storage.getJson('locks'), store.get('locks')]).toEqual([[3], '[3]']);
  storage.remove('locks');
  expect(storage.getText('locks')).toBeNull();
});
