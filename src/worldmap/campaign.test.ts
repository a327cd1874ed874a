/*
 * Feeds progress records shaped like the server's reply into `WorldMapData` and checks what can be
 * read back: next city, last cleared city, stars and claimed boxes. The helpers build the records
 * from the real stage counts of the cities, and `receive` loads them as a complete list. Victories
 * and claims then arrive through the reply handlers of `WorldMapLogic`, so handler and stored
 * progress are tested together. The last test checks the fill of the star bar on its own.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { startPanels } from '../ui/framework/testing/panels';
import { stageId } from './rules';
import { barValue } from './WMapCityHeroUI';
import { WorldMapData } from './WorldMapData';
import { WorldMapLogic } from './WorldMapLogic';
import { partOf } from '../core/testing/partOf';

const CITIES = 24;
const stagesOf = (city: number) => WorldMapData.getCityFBTM(city).length;
const won = (city: number, stars = 3) => Array.from({ length: stagesOf(city) }, () => stars);
/**
 * A city counts as cleared by its number of star entries, not by their values, so one entry too
 * few leaves it open. `more` comes last and can override any field.
 */
const info = (cityId: number, commStar: number[], more = {}) => ({
  cityId,
  commStar,
  ordinaryStar: [],
  passValid: commStar.length >= stagesOf(cityId),
  passHeroValid: false,
  baifangTimes: 0,
  freeTimes: 0,
  passtime: 1,
  stepReward: false,
  starRewards: '0,0,0',
  ...more,
});
const receive = (...infos: ReturnType<typeof info>[]) =>
  WorldMapData.initData({
    instInfoMap: Object.fromEntries(infos.map((one) => [one.cityId, one])),
    instlose: 0,
  });
const cleared = (count: number) => Array.from({ length: count }, (_, i) => info(i + 1, won(i + 1)));
const battle = (type: number, instId: number, star: number) =>
  WorldMapLogic.recvInstBattle(partOf({ type, instId, star }));

// `void` drops the result, because Vitest would run a function returned here as a teardown.
beforeAll(() => void startPanels());
beforeEach(() => WorldMapData.clearData());

// Places count from 0 and ids from 1: after three cities the last cleared one has place 2 and id
// 3. With every city cleared, both places are 24 and no stage is left, hence 0.
it.each([
  ['nothing won', 0, { place: 0, clearedPlace: -1, clearedId: 0, city: 1, stage: stageId(1, 1) }],
  ['three cities', 3, { place: 3, clearedPlace: 2, clearedId: 3, city: 4, stage: stageId(4, 1) }],
  ['every city', CITIES, { place: CITIES, clearedPlace: CITIES, clearedId: CITIES, city: CITIES, stage: 0 }],
])('finds the next and the last cleared city: %s', (_, count, expected) => {
  receive(...cleared(count));
  expect({
    place: WorldMapData.getMaxCityPid(),
    clearedPlace: WorldMapData.getMaxCityClearancePid(),
    clearedId: WorldMapData.getMaxCityClearanceId(),
    city: WorldMapData.getMaxCityId(),
    stage: WorldMapData.getFbId(),
  }).toEqual(expected);
});

it('ignores cities after the first one that is not cleared', () => {
  receive(...cleared(3), info(4, [3]), info(5, won(5)), info(6, won(6)));
  expect([...WorldMapData.WCityDataS.keys()]).toEqual([1, 2, 3, 4]);
  expect([1, 4, 5].map((id) => WorldMapData.getCityIsOpen(id))).toEqual([true, true, false]);
});

it('a new list fills the existing object of a city again', () => {
  receive(info(1, [1]));
  const held = WorldMapData.WCityDataS.get(1)!;
  receive(info(1, [3, 2], { baifangTimes: 2 }));
  expect(WorldMapData.WCityDataS.get(1)).toBe(held);
  expect([held.commStarAll, held.AlreadyBaifangTimes]).toEqual([5, 2]);
});

it('the last stage opens the next city at once; later victories keep the time of the first one', () => {
  receive(...cleared(1), info(2, won(2).slice(1)));
  const last = stageId(2, stagesOf(2));
  battle(100, last, 2);
  expect([WorldMapData.getMaxCityId(), WorldMapData.getMaxCityClearanceId()]).toEqual([3, 2]);
  const city = WorldMapData.WCityDataS.get(2)!;
  const first = city.passtime;
  // Moves the clock on, so that a second write of `passtime` would show.
  Object.assign(ManageBasis.CharData, { time: first + 1000 });
  battle(100, last, 1);
  expect([city.commStar.at(-1), city.passtime]).toEqual([2, first]);
});

it('a defeat is reported and changes nothing', () => {
  receive(...cleared(1));
  const listener = vi.fn();
  GameEventManager.on(GameEventType.WPRLDMAP_HERO_FIGHTING, null, listener);
  GameEventManager.on(GameEventType.WORLDMAP_CITY_MAINLINE_Battle, null, listener);
  battle(105, 90400101, 0);
  battle(100, stageId(2, 1), 0);
  // Zero stars still raise the event; only the stored progress stays as it was.
  expect(listener).toHaveBeenCalledTimes(2);
  expect([WorldMapData.WCityDataS.size, WorldMapData.WCityDataS.get(1)!.ordinaryStar]).toEqual([1, []]);
});

it('claiming all star boxes claims those that are reached', () => {
  // 3 + 3 + 1 = 7 stars reach the second box but not the third, and the first is already claimed.
  receive(info(1, [3, 3, 1], { starRewards: '1,0,0' }));
  const city = WorldMapData.WCityDataS.get(1)!;
  expect(city.StarIsAllRewards()).toBe(1);
  WorldMapLogic.recvInstanceGetStarReward({ cityId: 1, pos: -1, reward: '' });
  expect([city.starRewards, city.StarIsAllRewards(), city.StarRewardsAll()]).toEqual([['1', '1', '0'], -1, false]);
});

// Each box takes an equal part of the bar: 9 stars fill the first half, then (9 - 6) / (15 - 6) of
// the second, 50 + 16.67.
it.each([
  [[6, 15], 9, 66.67],
  [[9], 9, 100],
  [[3, 6, 9], 0, 0],
  [[3, 6, 9], 4, 44.44],
])('star boxes at %j and %i stars fill the bar to %f percent', (tiers, stars, value) => {
  expect(barValue(tiers, stars)).toBeCloseTo(value, 2);
});
