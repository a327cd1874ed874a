/*
 * Runs the rules of the city without a server: plot records go into `BuildData`, and the tests
 * read back plots, harvests, queues, bonuses and events. The same three buildings are loaded
 * before each test, but listeners and character data are not reset there, so some tests undo their
 * own changes. The last test drives automatic building with timer events and checks which requests
 * follow, and in what order.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { catchRequests, sent } from '../core/testing/sentRequests';
import type { World } from '../engine/testing/headless';
import { startPanels } from '../ui/framework/testing/panels';
import { bonusPercent } from '../player/bonusSources';
import { PropertySLogic } from '../player/PropertySLogic';
import { Proto } from '../proto/Proto';
import { BuildData } from './BuildData';
import { HomeScene } from './city/HomeScene';
import { ManorLogic } from './ManorLogic';
import { TechLogic } from './tech/TechLogic';
import { plotRecord } from './testing/plotRecord';
import { toNextBuilding } from './toNextBuilding';
import '../player/testing/player';

const NOW = 1_700_000_000;
const city = BuildData.instance;
const plots = (kind: number) => city.getBuildArrayByBuildID(kind).map(({ landID }) => landID);

let world: World;

beforeAll(() => {
  world = startPanels({}, { lv: 50, time: NOW, getCurServerTime: () => NOW, getResValue: () => 500 });
});

beforeEach(() => {
  city.clearData();
  // The farm was last harvested 300 seconds ago, which is enough for a harvest. A later test loads
  // it with 299 seconds, which is not.
  city.initData([
    plotRecord(1, D.BUILD_ID_DA_DIAN, 1),
    plotRecord(2, D.BUILD_ID_XUE_YUAN, 1),
    plotRecord(23, D.BUILD_ID_NONG_TIAN, 1, { foodSilverLastAcqTime: BigInt(NOW - 300) }),
  ]);
});

describe('the city', () => {
  it('opens plots with the great hall, and shows only the next ones as closed', () => {
    // Plot 23 is in neither list because the farm stands on it. With level 2 of the hall, 26 and
    // 27 change from closed to open, and 28 to 31 become the next closed ones.
    expect([plots(D.BUILD_ID_KONG_DI), plots(D.BUILD_ID_NEXT_KONG_DI)]).toEqual([
      [24, 25],
      [26, 27],
    ]);
    const onLevelUp = vi.fn();
    GameEventManager.once(E.BUILD_UPLEVEL, null, onLevelUp);
    city.updateData(plotRecord(1, D.BUILD_ID_DA_DIAN, 2));
    expect(onLevelUp).toHaveBeenCalledWith({ landID: 1 });
    expect([plots(D.BUILD_ID_KONG_DI), plots(D.BUILD_ID_NEXT_KONG_DI)]).toEqual([
      [24, 25, 26, 27],
      [28, 29, 30, 31],
    ]);
  });

  it('plays the prosperity animation for a new level, but not for a building that is rebuilt', () => {
    const shines = vi.fn();
    // The function is also its own caller, so `offAllCaller` can remove this listener without
    // touching others.
    GameEventManager.on(E.BOOM_UPDATE, shines, shines);
    // Without this removal the next record would just repeat level 1 of an existing farm. Now it
    // puts a building on an empty plot, which must not count as a new level.
    city.removeBuild(23);
    city.updateData(plotRecord(23, D.BUILD_ID_NONG_TIAN, 1));
    expect(shines).not.toHaveBeenCalled();
    city.updateData(plotRecord(23, D.BUILD_ID_NONG_TIAN, 2, { addProsperity: 5n }));
    expect(shines).toHaveBeenCalledExactlyOnceWith({ landID: 23 });
    GameEventManager.offAllCaller(shines);
  });

  it('shows a harvest or the next building to upgrade for a link, as soon as the map is loaded', () => {
    const seen = vi.fn();
    GameEventManager.on(E.BUILD_SEE_BUILD_OPEN, seen, seen);
    Object.assign(ManageBasis.classes, { BuildData });
    const scene = new HomeScene();
    scene.jumpTo(new Map([['bd_viewbytype', '1001_harvest']]));
    // A whole second passes without the event, and yet the jump is not lost: it is carried out
    // soon after the map counts as shown.
    world.advance(1000);
    expect(seen).not.toHaveBeenCalled();
    vi.spyOn(ManageBasis.PanelManage, 'IsPanelShow').mockImplementation((id) => id === PanelManageIdx.HOME_MAP);
    world.advance(200);
    // The map is on screen now, so this jump raises its event at once, and the listener can be
    // removed directly after it.
    scene.jumpTo(new Map([['bd_next', '1']]));
    GameEventManager.offAllCaller(seen);
    expect(seen.mock.calls).toEqual([
      [23, '', false, true],
      [1, 'btn_fun2'],
    ]);
  });

  it('is loaded again for a new skin, also when the skin dialog has been closed', () => {
    const changeScene = vi.fn();
    Object.assign(ManageBasis.SceneManage, { changeScene });
    vi.spyOn(ManageBasis.PanelManage, 'showPanel').mockReturnValue(true);
    const scene = new HomeScene();
    scene.SceneEnable();
    GameEventManager.event(E.HOME_BUILD_SKIN_UPDATE);
    expect(changeScene).toHaveBeenCalledExactlyOnceWith(SceneType.HOME, true);
    // A disabled scene must stop listening. Otherwise a skin change while the player is somewhere
    // else would load the city and take him there.
    scene.SceneDisable();
    GameEventManager.event(E.HOME_BUILD_SKIN_UPDATE);
    expect(changeScene).toHaveBeenCalledOnce();
  });

  it('suggests an empty plot while no building can be upgraded', () => {
    const opened = vi.fn();
    GameEventManager.once(E.BUILD_OPEN, null, opened);
    Object.assign(ManageBasis.CharData, { lv: 5 });
    // This list has no record for plot 23, so the farm is gone and its plot is the empty one to
    // suggest.
    city.initData([plotRecord(1, D.BUILD_ID_DA_DIAN, 2), plotRecord(2, D.BUILD_ID_XUE_YUAN, 2)]);
    toNextBuilding();
    // The level is restored before the assertion, because a failing `expect` throws and would
    // leave level 5 to the tests that follow.
    Object.assign(ManageBasis.CharData, { lv: 50 });
    expect(opened).toHaveBeenCalledWith(23);
  });

  it('checks required buildings separately from resources', () => {
    expect(BuildData.isLevelupNotcontainRes(2)).toBe(false);
    city.updateData(plotRecord(1, D.BUILD_ID_DA_DIAN, 2));
    expect([BuildData.isLevelupNotcontainRes(2), BuildData.isLevelup(2)]).toEqual([true, false]);
    // The first entry is the required level 2 of the hall, which is now reached. The other two
    // need 800 of a resource while the stock is 500. That is why the check without resources
    // passes and `isLevelup` does not.
    expect(BuildData.getBuildUpLevelNeedItem(2).map(({ type, need_value, ok }) => [type, need_value, ok])).toEqual([
      [1, 2, true],
      [4, 800, false],
      [4, 800, false],
    ]);
  });

  it('includes building levels in the bonuses for production and for construction time', () => {
    city.updateData(plotRecord(1, D.BUILD_ID_DA_DIAN, 3));
    city.updateData(plotRecord(4, D.BUILD_ID_TAX, 10));
    expect([bonusPercent('mPer', 'mmoneyPer'), bonusPercent('mPer', 'mfoodPer'), bonusPercent('btPer')]).toEqual([
      30, 0, 2,
    ]);
  });

  it('has no harvest on a farm while the warehouse has no room for its food', () => {
    const farm = city.getBuildInfoByLandID(23)!;
    // The stock is 500, so a capacity of 500 leaves no room, while 501 leaves room for one unit,
    // and that is enough. `beforeEach` does not reset the capacity: leave it above 500, because
    // the next test expects a harvest on this farm.
    PropertySLogic.data.mapTotal.sfood = 500;
    expect(farm.isHarvest()).toBe(false);
    PropertySLogic.data.mapTotal.sfood = 501;
    expect(farm.isHarvest()).toBe(true);
  });

  it('has the right queues and harvests, also after its data is loaded again', () => {
    const farm = city.getBuildInfoByLandID(23)!;
    expect([farm.isHarvest(), city.isHarvest(), city.m_buildQueAry]).toEqual([true, true, [true, false]]);
    city.initData([
      plotRecord(1, D.BUILD_ID_DA_DIAN, 1, { upgradeEndTime: BigInt(NOW + 60), upgradeQueue: 1 }),
      plotRecord(23, D.BUILD_ID_NONG_TIAN, 2, { foodSilverLastAcqTime: BigInt(NOW - 299) }),
    ]);
    // Loading again updates the existing cell, so a reference such as `farm` stays valid. Plot 2
    // has no record in the new list and disappears.
    expect(city.getBuildInfoByLandID(23)).toBe(farm);
    expect([
      farm.level,
      farm.isHarvest(),
      city.getBuildInfoByLandID(2),
      city.getBuildQueue()[0],
      city.m_buildQueAry[0],
    ]).toEqual([2, false, undefined, 1, false]);
    expect(city.getBuildInfoByLandID()!.isUplevelFree()).toBe(true);
  });
});

it('automatic building loads the city after a refusal or a pause, and tries again some minutes later', () => {
  const { CharData } = ManageBasis;
  Object.assign(ManageBasis.classes, { TechLogic });
  Object.assign(ManageBasis, { DataStatistics: { BuildingUpload() {} } });
  // Requests are caught before the login is handled, so that those it may cause end up in `sent`
  // too.
  catchRequests();
  ManorLogic.receiveLogin();
  const answer = (level: number) =>
    ManorLogic.recvGetManorInfo({
      buildingSkinId: 0,
      totalManorLineNum: 1,
      playerManorList: { playerManor: [plotRecord(1, D.BUILD_ID_DA_DIAN, level)], manorHeroStation: [] },
    });
  answer(1);
  BuildData.m_nAutoCreateEndTime = NOW + 9999;
  // Moves the clock to a time counted from NOW, not from the previous call, and then fires one
  // tick. The clock must change first, because the tick is handled with the time it finds.
  const after = (seconds: number) => {
    Object.assign(CharData, { time: NOW + seconds });
    sent.length = 0;
    GameEventManager.event(E.EVENT_PUBLIC_TIMER_1S);
    return sent.map(([code]) => code);
  };
  const BUILD = Proto.API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq;
  const LOOK = Proto.API.ProtoManor_ManorGetManorInfoReq;
  expect(after(0)).toEqual([BUILD]);
  GameEventManager.event(E.REQUEST_FAILED, [sent[0][0], 3, null]);
  expect(sent.slice(1).map(([code]) => code)).toEqual([LOOK]);
  // The calls run from left to right and build on each other. The ticks at 60 and 600 come after
  // long gaps, which count as a pause, so the city is loaded first. At 2 and 61 there was no such
  // gap, and the refusal at 0 still holds back a new order. At 601 that wait is over and building
  // is tried again.
  expect([after(2), after(60), after(61), after(600), after(601)]).toEqual([[], [LOOK], [], [LOOK], [BUILD]]);
  // Timers of a hidden page may run only once a minute.
  for (const [minute, level] of [
    [11, 2],
    [12, 3],
  ]) {
    expect(after(60 * minute)).toEqual([LOOK]);
    // The answer to the request sets off the next order by itself, without another tick. So
    // building goes on even when ticks are a minute apart and each of them looks like a pause.
    answer(level);
    // The first entry is still the request for the city from `after`, so the comparison starts at
    // the second.
    expect(sent.slice(1).map(([code]) => code)).toEqual([BUILD]);
  }
});
