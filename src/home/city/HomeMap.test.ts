/*
 * Drives a real `HomeMap` through simulated taps and events, and checks which plot or button
 * reacts. The test data puts a building on every plot, and the map hangs below the UI root so that
 * hit tests can find its parts. `city`, `world` and `map` are shared by the tests, so the setup
 * reloads the data and replaces the map before each one. Taps go to or beside the middle of the
 * stage, so a test first moves the wanted building there. After that it advances the simulated
 * time, because rings of buttons open and close through timers.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { GameDataConfig as D } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import * as prompts from '../../core/prompt';
import { SceneType } from '../../core/SceneType';
import { openIfFree } from '../../core/openWhenFree';
import { Text } from '../../core/texts';
import { stage } from '../../engine/Stage';
import type { UiObject } from '../../engine/ui/UiObject';
import { root } from '../../engine/ui/UiRoot';
import { PropertySLogic } from '../../player/PropertySLogic';
import '../../player/testing/player';
import { startPanels } from '../../ui/framework/testing/panels';
import { BuildData } from '../BuildData';
import { BuildQueue } from '../BuildQueue';
import { HomeMap } from './HomeMap';
import { plotRecord } from '../testing/plotRecord';
import '../register';
import { range } from '../rules';

// With a red dot reported for every building, the dots count as shown in the tap tests. The empty
// `onRedDotChange` means that no change of a dot reaches the map.
vi.mock('./buildingDots', () => ({ hasRedDot: () => true, onRedDotChange: () => {} }));

const NOW = 1_700_000_000;
const FIRST_FARM = 23;
const FREE_PLOTS = range(FIRST_FARM, 40);
const LOOKS = [1, 2, 3];
const city = BuildData.instance;
/**
 * The stock of 500 is what the harvest test compares with its store sizes of 501 and 500.
 */
const world = startPanels({}, { time: NOW, getCurServerTime: () => NOW, getResValue: () => 500, getBaseAttr: () => 0 });
const promptSpy = vi.spyOn(prompts, 'prompt').mockReturnValue();
let map: HomeMap;

/** Creates a city with a building on every plot. */
beforeEach(() => {
  promptSpy.mockClear();
  // Before the first test there is no map to dispose of.
  map?.dispose();
  // The last harvest lies 300 seconds before `NOW`, so production has had time to add up.
  const land = (id: number, building: number) =>
    plotRecord(id, building, 1, { foodSilverLastAcqTime: BigInt(NOW - 300) });
  const resources = range(D.BUILD_ID_NONG_TIAN, D.BUILD_ID_TIE_KUANG_CHANG);
  city.clearData();
  // In the first range the plot has the same id as its building, so tests can use a building id as
  // a land id there. The other plots take the resource buildings in turn: plot 23 has index 0 and
  // gets `BUILD_ID_NONG_TIAN`.
  city.initData([
    ...range(D.BUILD_ID_DA_DIAN, D.BUILD_ID_BATTLE).map((id) => land(id, id)),
    ...FREE_PLOTS.map((id, i) => land(id, resources[i % resources.length])),
  ]);
  map = root.addChild(new HomeMap());
  map.onDisplay();
});

/** Id of the plot that receives a tap in the middle of `thing`. */
function plotUnder(thing: UiObject): number | undefined {
  const { x, y } = thing.localToStage(thing.width / 2, thing.height / 2);
  const path = stage.input.hitPath(x, y);
  const all = [map.m_mapBuildObj, map['m_mapBuildStateObj'], map['names'].m_mapBuildName].flatMap((nodes) => [
    ...nodes,
  ]);
  // The three maps all have the plot id as their key, so the key of the entry whose node was hit
  // is the answer. It is undefined if the tap reaches no plot.
  return all.find(([, { node }]) => path.includes(node))?.[0];
}

it.each(LOOKS)('a tap on a sign above a building reaches that building: skin %i', (look) => {
  city.wearSkin(BuildData.getSkinIndexFromItem()[look - 1].id);
  // A changed skin id makes `onDisplay` tear the map down and create new signs, so the loop below
  // must read them after this call.
  map.onDisplay();
  const wrong: string[] = [];
  for (const [plot, { view }] of map['m_mapBuildStateObj']) {
    const { x, y } = city.getBuildInfoByLandID(plot)!;
    map.lookAtPoint(x, y, 0);
    const work = view.getChild('comUplevelBar');
    // A sign belongs to one page of "c_state", and the loop switches to that page before it tests
    // the sign.
    const signs: [page: number, sign: UiObject][] = [
      [0, view.getChild('com_up')],
      [0, view.getChild('img_red')],
      [0, view.getChild('text_time')],
      [0, view.getChild('mc_sleep')],
      [1, work.getChild('btn_upLevelCD')],
      [1, work.getChild('bar_uplevel')],
      [2, view.getChild('bar_harvest')],
      [3, view.getChild('btn_lock')],
    ];
    for (const [page, sign] of signs) {
      view.setPage('c_state', page);
      const { visible } = sign;
      // A sign may be hidden in the present state of its building. It is shown for the test and
      // then put back, so that it does not get in the way of the next one.
      sign.visible = true;
      const found = plotUnder(sign);
      if (found !== plot) wrong.push(`${sign.name} of ${plot} belongs to ${found}`);
      sign.visible = visible;
    }
  }
  // Comparing the whole list makes a failure name every misplaced sign instead of stopping at the
  // first.
  expect(wrong).toEqual([]);
});

it('the queue strip opens after a tutorial, but not after every login', () => {
  const queue = new BuildQueue();
  queue.onDisplay();
  const isOpenAfter = (type: GameEventType) => {
    GameEventManager.event(type);
    return queue.view.getController('c_queue_open').selectedIndex === 0;
  };
  const { GUIDE_PLAY, GUIDE_OVER } = GameEventType;
  // The three events reach the same strip in this order. The first `GUIDE_OVER` has no
  // `GUIDE_PLAY` before it, as after a login, and leaves the strip closed. The last one follows a
  // `GUIDE_PLAY` and opens it.
  expect([GUIDE_OVER, GUIDE_PLAY, GUIDE_OVER].map(isOpenAfter)).toEqual([false, false, true]);
  queue.dispose();
});

it('the open queue strip does not cover the building in the middle or the buttons around it', () => {
  const queue = root.addChild(new BuildQueue());
  queue.view.setPage('c_queue_open', 0);
  queue.view.setPage('c_build_back', 3);
  map['eventSeeBuildOpen'](FIRST_FARM);
  // The ring opens only after the view has moved to the farm, so its buttons are not in place
  // before this time has passed.
  world.advance(1000);
  const { view } = map['m_mapBuildStateObj'].get(FIRST_FARM)!;
  const ring = map.getBuildFunWindow()!.m_comLayer;
  const free = [map.m_mapBuildObj.get(FIRST_FARM)!.view, view.getChild('bar_harvest'), ring.getChild('btn_fun1')];
  // Checks the four corners, since a strip that covers just an edge would be missed by a test of
  // the middle.
  for (const thing of free)
    for (const x of [0, thing.width])
      for (const y of [0, thing.height]) {
        const corner = thing.localToStage(x, y);
        expect(stage.input.hitPath(corner.x, corner.y)).not.toContain(queue.node);
      }
  queue.dispose();
});

it('no panel opens by itself while the buttons of a building are open', () => {
  // The map was added to the root directly, so the panel manager has to be told to return it.
  vi.spyOn(ManageBasis.PanelManage, 'getPanelById').mockReturnValue(map);
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.HOME });
  const isOpen = () => {
    world.advance(5000);
    return openIfFree('news', () => true);
  };
  // This first result shows that nothing else blocks the panel, so the later `false` must come
  // from the open ring.
  expect(isOpen()).toBe(true);
  map['eventSeeBuildOpen'](FIRST_FARM);
  expect(isOpen()).toBe(false);
});

// With a stock of 500, a store of 501 has room for one more, and the tap harvests without opening
// a ring (0). A store of 500 is full, so the tap opens the ring of the farm and prompts instead.
it.each([
  ['harvests it while the warehouse has room', 501, 0, []],
  ['names the full store and opens its buttons', 500, FIRST_FARM, [[Text.STORES_FULL, 'Food']]],
])('a tap on a farm with a ready harvest %s', (_, room, opened, words) => {
  PropertySLogic.data.mapTotal.sfood = room;
  // The replaced method only counts the calls, so no real harvest starts.
  const harvest = vi.spyOn(map['m_mapBuildStateObj'].get(FIRST_FARM)!, 'onClickHarvest').mockReturnValue();
  const { x, y } = city.getBuildInfoByLandID(FIRST_FARM)!;
  map.lookAtPoint(x, y, 0);
  world.click(stage.width / 2, stage.height / 2);
  world.advance(1000);
  expect([harvest.mock.calls.length, map.getBuildFunWindow()?.land?.landID ?? 0, promptSpy.mock.calls]).toEqual([
    opened ? 0 : 1,
    opened,
    words,
  ]);
});

it('a second tap on a building leaves its buttons open at any interval; a tap beside it closes them', () => {
  const { x, y } = city.getBuildInfoByLandID(D.BUILD_ID_DA_DIAN)!;
  map.lookAtPoint(x, y, 0);
  const openAfter = (wait: number, aside = 0) => {
    world.click(stage.width / 2 + aside, stage.height / 2);
    world.advance(wait);
    return map.getBuildFunWindow()?.land?.landID ?? 0;
  };
  const hall = D.BUILD_ID_DA_DIAN;
  // The calls run from left to right, and each wait is also the gap before the next tap. The gaps
  // run from 50 to 600 ms, so quick double taps and slow separate ones are both covered.
  expect([openAfter(50), openAfter(143), openAfter(250), openAfter(600), openAfter(600)]).toEqual(Array(5).fill(hall));
  // The tap 160 to the side may land on a neighbour and open its ring, so the test only requires
  // that the hall's ring is gone.
  expect(openAfter(600, 160)).not.toBe(hall);
});

it('the middle of the map stays in place when the window shrinks and grows again', () => {
  const { x, y } = city.getBuildInfoByLandID(D.BUILD_ID_DA_DIAN)!;
  map.lookAtPoint(x, y, 0);
  const before = map.m_homeMap.localToStage(x, y);
  const { width, height } = stage;
  stage.resize(width, height / 3, 1);
  // The middle of the stage depends on its height, so the positions can be compared only once the
  // old size is back.
  stage.resize(width, height, 1);
  expect(map.m_homeMap.localToStage(x, y)).toEqual(before);
});
