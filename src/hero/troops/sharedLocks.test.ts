/*
 * Plays several devices against one simulated server that lives in a plain object. Each login
 * switches the platform, hands over the server's settings and runs the comparison, then returns
 * the stored lock texts. The steps build on each other, so their order matters.
 */
import { expect, it, vi } from 'vitest';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { TemplateReader } from '../../core/TemplateReader';
import { HeadlessPlatform } from '../../engine/platform/HeadlessPlatform';
import { usePlatform } from '../../engine/Platform';
import { newestLocks } from './lockRules';
import { compareLocks, shareLocks, takeNewerLocks } from './sharedLocks';
import { ServerConfiguration } from '../../player/ServerConfiguration';

const SHIELDS = 101;

it('shares the newest locks between the devices of a player, also those that the server has missed or never received', () => {
  const server: Record<number, number> = {};
  let isCut = false;
  vi.spyOn(ServerConfiguration, 'setSystemConfiguationReq').mockImplementation((type, value) => {
    if (isCut) return;
    // Merges by the rule of `lockRules`, then answers at once, which confirms the locks to the
    // sending device.
    server[type] = newestLocks(server[type] ?? 0, Number(value));
    ServerConfiguration.settingArray = { ...server };
    takeNewerLocks();
  });
  vi.spyOn(TemplateReader, 'getTemplateArray').mockReturnValue([{ id: SHIELDS }] as never);
  const login = (device: HeadlessPlatform) => {
    // Must come first: the comparison reads and writes the storage of the current device.
    usePlatform(device);
    ServerConfiguration.settingArray = { ...server };
    compareLocks();
    return ['army', 'armyskill'].map((key) => GameLocalStorage.getItem(key + SHIELDS));
  };
  // Places 0 to 4 are refined values, 5 to 8 skills.
  const lock = (...places: number[]) =>
    shareLocks(
      SHIELDS,
      Array.from({ length: 9 }, (_lock, i) => places.includes(i)),
    );
  const phone = new HeadlessPlatform();
  const computer = new HeadlessPlatform();

  login(phone);
  lock(1, 5);
  expect(login(computer)).toEqual(['0,1,0,0,0', '1,0,0,0']);
  lock(5);
  expect(login(phone)).toEqual(['0,0,0,0,0', '1,0,0,0']);
  isCut = true;
  lock(5, 8);
  isCut = false;
  // The phone's third change outnumbers the server's second, so login sends it again.
  login(phone);
  expect(login(computer)).toEqual(['0,0,0,0,0', '1,0,0,1']);

  // Both devices have changed the locks without knowing the change of the other one.
  isCut = true;
  lock(0, 5, 8);
  isCut = false;
  login(phone);
  lock(5, 6, 8);
  // Both sides count four changes, so the locks are united: 0, 5, 8 and 5, 6, 8 give 0, 5, 6, 8.
  expect(login(computer)).toEqual(['1,0,0,0,0', '1,1,0,1']);
  expect(login(phone)).toEqual(['1,0,0,0,0', '1,1,0,1']);

  // This device has locks from before the server stored any.
  const tablet = new HeadlessPlatform();
  usePlatform(tablet);
  GameLocalStorage.setItem(`army${SHIELDS}`, '0,0,0,0,1');
  expect(login(tablet)).toEqual(['1,0,0,0,1', '1,1,0,1']);
  expect(login(phone)).toEqual(['1,0,0,0,1', '1,1,0,1']);
});
