/*
 * Runs the manor's request handlers without a real server: `handlerOf` finds a handler by request
 * name, and each call gets a fresh `Context` around the same player and a plain object with the
 * time. The player keeps his state between requests, so the steps of a test build on each other
 * and their order matters.
 */
import { expect, it } from 'vitest';
import type { RequestName } from '../src/proto/Proto';
import { attributes, FOOD, LEVEL } from './attributes';
import { Context } from './Context';
import './features/manor';
import { handlerOf } from './handlers';
import { Player } from './Player';

it('buildings take time and resources, one at a time; farms fill and are harvested once', () => {
  const player = new Player({ uid: 7, account: 'a', created: 0, slices: {} }, () => {});
  // Tests move the clock by changing `now`; nothing waits for real time.
  const server = { now: 1000 };
  const ask = (name: RequestName, request: object) =>
    handlerOf(name)!(request as never, new Context(server as never, player)) as {
      playerManor: { level: number; upgradeEndTime: number };
      acqInfo: string[];
    };
  const build = (manorId: number, buildId: number, buildLv: number) =>
    ask('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', { manorId, buildId, buildLv }).playerManor;
  Object.assign(attributes(player), { [FOOD]: 10_000, 10004: 10_000, [LEVEL]: 20 });
  expect(() => build(2, 2, 2)).toThrow(); // the hall comes first
  expect(() => build(26, 15, 1)).toThrow(); // the plot is still closed
  // The upgrade takes 60 seconds from 1000, and the level stays 1 until then.
  expect(build(1, 1, 2)).toMatchObject({ level: 1, upgradeEndTime: 1060 });
  expect(attributes(player)[FOOD]).toBe(9200);
  expect(() => build(24, 15, 1)).toThrow(); // the builders are busy
  // One second after the end of the upgrade at 1060, so the builders are free again.
  server.now = 1061;
  expect(ask('ProtoManor_ManorGetOneBuildInfoReq', { manorId: 1 }).playerManor).toMatchObject({
    level: 2,
    upgradeEndTime: 0,
  });
  // Refused above, this plot is open now that building 1 has level 2. A new building has level 0
  // while it is built.
  expect(build(26, 15, 1).level).toBe(0);

  // Read after the last build is paid for, so that the difference is only the harvest.
  const before = attributes(player)[FOOD];
  server.now = 1600;
  expect(ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 }).acqInfo).toEqual(['23_300_0_600']);
  expect(attributes(player)[FOOD]).toBe(before + 300);
  // The clock has not moved since the first harvest, so nothing has grown.
  expect(ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: 23 }).acqInfo).toEqual(['23_0_0_0']);
});

it('builds faster while the glory privilege is tried, once', () => {
  const player = new Player({ uid: 8, account: 'b', created: 0, slices: {} }, () => {});
  const server = { now: 1000 };
  const ask = (name: RequestName, request = {}) =>
    handlerOf(name)!(request as never, new Context(server as never, player));
  Object.assign(attributes(player), { [FOOD]: 10_000, 10004: 10_000, [LEVEL]: 20 });
  ask('ProtoActivity_ActivityFreeGloryPrivilegeReq');
  // 48 seconds in place of the 60 in the first test, a fifth less.
  expect(ask('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', { manorId: 1, buildId: 1, buildLv: 2 })).toMatchObject({
    playerManor: { upgradeEndTime: 1048 },
  });
  server.now += 3600;
  expect(ask('ProtoActivity_ActivityPrivilegeInfoReq')).toEqual({ freeState: 3, invalidTime: 0 });
  expect(() => ask('ProtoActivity_ActivityFreeGloryPrivilegeReq')).toThrow();
});
