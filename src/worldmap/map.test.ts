/*
 * Runs the world map in a headless world and checks where it comes to rest, which windows open and
 * what the nodes of the cities show. The usual order is `clear` for the player's progress, a
 * requested jump, then `enter`, which builds the map; after that `world` advances time and sends
 * taps and drags. The tests share `world`, `map` and `player`. `beforeEach` resets the map, the
 * windows and the level, but not the records in `CityData`, so tests that add such records remove
 * them at their end.
 */
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx as Idx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { stage } from '../engine/Stage';
import { loader } from '../engine/Loader';
import type { World } from '../engine/testing/headless';
import { root } from '../engine/ui/UiRoot';
import { decode } from '../proto/Proto';
import { PanelManage } from '../ui/framework/PanelManage';
import { isShown, loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import '../legion/register';
import './register';
import { TemplateReader } from '../core/TemplateReader';
import { LegionData } from '../legion/LegionData';
import { CityCellData } from './CityCellData';
import { CityData } from './CityData';
import { CityState, WarType } from './cityRules';
import { stageId } from './rules';
import { WMap_City } from './WMap_City';
import { WorldMap } from './WorldMap';
import { WMapCitySelectData } from './WMapCitySelectData';
import { WorldMapData } from './WorldMapData';
import { partOf } from '../core/testing/partOf';
import '../player/testing/player';

let world: World;
let map: WorldMap | null = null;
/**
 * The getter installed in `beforeAll` reads this object, so a test changes the player's level by
 * assigning `player.lv`.
 */
const player = { lv: 50 };
const ARMY = { m_nState: CityState.FOUGHT_FOR, m_nWarType: WarType.NPC, m_strAtkName: 'Raiders' };

/**
 * Replaces all progress: cities 1 to `cities` get three stars for each stage, later ones none.
 * After `clear(3)`, city 4 is therefore the next one to conquer.
 */
function clear(cities: number): void {
  WorldMapData.clearData();
  for (let id = 1; id <= cities; id++)
    WorldMapData.getCityFBTM(id).forEach((_, i) => WorldMapData.setMapCityInstStar(stageId(id, i + 1), 3));
}

/**
 * Index 0 puts the map below whatever `root` already holds, so that windows stay on top of it. A
 * jump that should happen on opening must be requested before this call.
 */
function enter(): WorldMap {
  map = new WorldMap();
  root.addChildAt(map, 0);
  map.onDisplay();
  world.frame();
  return map;
}

/** Id of the city in the middle of the screen, or undefined. */
const centred = () =>
  [...map!.CityShowMap].find(([, node]) => {
    // The origin of a node is its city's point on the map. Less than 2 pixels from the middle of
    // the stage counts as centred, which allows for rounding.
    const { x, y } = node.localToStage(0, 0);
    return Math.hypot(x - stage.width / 2, y - stage.height / 2) < 2;
  })?.[0];

beforeAll(async () => {
  await loadPanelCode();
  world = startPanels();
  Object.defineProperty(ManageBasis.CharData, 'lv', { get: () => player.lv });
  Object.assign(ManageBasis.SceneManage, { CurrSceneID: SceneType.WMAP });
  Object.assign(ManageBasis.classes, { WorldMapData });
  ManageBasis.CityData = CityData.inst;
  // No picture counts as published, so `tileUrls` in `mapBackground.ts` filters out all ground
  // tiles.
  vi.spyOn(loader.published, 'knows').mockReturnValue(false);
});

// `map` becomes null after its disposal, because a test that never calls `enter` would otherwise
// leave the same map to be disposed of a second time.
beforeEach(() => {
  map?.dispose();
  map = null;
  PanelManage.inst.hideAllNoMainUI();
  WorldMap.clearData();
  player.lv = 50;
});

describe('moving to a city', () => {
  // The request is made while no map exists, so it has to be kept until `enter`. Without the
  // second argument the city is centred, but its window stays closed.
  it('a jump from another scene is executed when the map opens', () => {
    clear(7);
    WorldMap.MapMoveToCity(5);
    enter();
    expect([centred(), isShown(Idx.MAP_CITYOPERATIONG)]).toEqual([5, false]);
  });

  it('a jump with a selection moves the map and opens the city', () => {
    clear(3);
    WorldMap.MapMoveToCity(4, true);
    enter();
    // 900 ms is longer than the movement of the map takes, so the window that follows it has had
    // time to open.
    world.advance(900);
    expect([centred(), isShown(Idx.MAP_CITYHEROUI)]).toEqual([4, true]);
  });

  // Columns: the button that a link wants to highlight, the city, its state in words, the expected
  // window, and the button that this window receives as `flash`.
  it.each([
    ['btn_hero', 3, 'cleared with all stars', Idx.MAP_CITYOPERATIONG, 'btn_hero'],
    ['btn_hero', 4, 'without some stars', Idx.MAP_CITYHEROUI, 'btn_hero'],
    ['btn_hero', 5, 'not cleared', Idx.MAP_CITYHEROUI, ''],
    ['btn_chapter', 4, 'without some stars', Idx.MAP_CITYHEROUI, 'btn_chapter'],
  ])('a link to %s of city %i, %s, opens the right window', (button, city, _state, panel, blinking) => {
    clear(3);
    // Must follow `clear`, which would erase these stars. One star per stage makes city 4 cleared
    // but improvable, and leaves city 5 as the next one.
    WorldMapData.getCityFBTM(4).forEach((_, i) => WorldMapData.setMapCityInstStar(stageId(4, i + 1), 1));
    WMapCitySelectData.WMapComFlash = button;
    const opens = vi.spyOn(PanelManage.inst, 'showPanel');
    WorldMap.MapMoveToCity(city, true);
    enter();
    world.advance(900);
    // The request is used up: `WMapComFlash` is empty again, and the window has its own copy in
    // `panelData.flash`.
    expect([isShown(panel), WMapCitySelectData.WMapComFlash]).toEqual([true, '']);
    expect(PanelManage.inst.getPanelById(panel)!.panelData!.flash).toBe(blinking);
    // If no button blinks, a prompt gives the reason.
    expect(opens.mock.calls.some(([id]) => id === Idx.COMMON_PROMPT_TEXT)).toBe(!blinking);
    opens.mockRestore();
  });

  it('a tap on the mark over the next city opens it', () => {
    clear(3);
    const view = enter();
    world.advance(900);
    world.tap(view.CityShowMap.get(4)!.CityUPArr[3].findChild('mark')!);
    world.advance(900);
    expect(isShown(Idx.MAP_CITYHEROUI)).toBe(true);
  });

  it('a city above the player’s level shows where to get experience', () => {
    clear(3);
    player.lv = 1;
    const view = enter();
    // The spy answers for `showPanel`, so no window really opens, and the list of calls shows that
    // exactly one was asked for.
    const asked = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
    view.SelectCity(4);
    world.advance(900);
    expect(asked.mock.calls.map(([id]) => id)).toEqual([Idx.COMMON_ITEM_ACCESSPOPUP]);
    asked.mockRestore();
  });

  it('a tap on another city drops the button that a link wanted to highlight', () => {
    clear(3);
    player.lv = 1;
    const view = enter();
    // At level 1 the link to city 4 cannot reach its button. The later tap on city 3 must not
    // inherit 'btn_war', so that window has to receive an empty `flash`.
    WMapCitySelectData.WMapComFlash = 'btn_war';
    WorldMap.MapMoveToCity(4, true);
    world.advance(900);
    PanelManage.inst.hideAllNoMainUI();
    const city = view.CityShowMap.get(3)!.Lcity;
    world.tap(city);
    world.advance(900);
    expect(PanelManage.inst.getPanelById(Idx.MAP_CITYOPERATIONG)!.panelData!.flash).toBe('');
  });

  it('a far city is reached within 700 ms', () => {
    clear(8);
    WorldMap.MapMoveToCity(1);
    enter().MoveToCity(6);
    // The two steps bracket the end of the movement: it still runs at 640 ms and is over at 640 +
    // 120 = 760 ms.
    world.advance(640);
    expect(WorldMap.IsMoveToCity).toBe(true);
    world.advance(120);
    expect([WorldMap.IsMoveToCity, centred()]).toEqual([false, 6]);
  });
});

// 4 pixels still count as a tap, so city 5 stays centred and no event is fired. 60 pixels are a
// drag, which fires one event and takes the city out of the middle.
it.each([
  [4, false],
  [60, true],
])('a press that moves %i pixels drags the map: %s', (distance, drag) => {
  clear(8);
  WorldMap.MapMoveToCity(5);
  enter();
  const moved = vi.fn();
  GameEventManager.on(GameEventType.WORLDMAP_MOVE, null, moved);
  world.drag(500, 600, 500 + distance, 600);
  expect(moved).toHaveBeenCalledTimes(drag ? 1 : 0);
  world.frame();
  world.frame();
  expect([WorldMapData.inst.MapMove, centred()]).toEqual([false, drag ? undefined : 5]);
  GameEventManager.off(GameEventType.WORLDMAP_MOVE, null, moved);
});

describe('after a city has been cleared', () => {
  // Plays two visits: the first with three cleared cities, the second with four, so that the map
  // finds a newly cleared city. The listener is added between them and thus counts only the second
  // visit.
  const win = () => {
    clear(3);
    enter();
    map!.dispose();
    clear(4);
    const opened = vi.fn();
    GameEventManager.on(GameEventType.SHOW_CITY_COMPELETED, null, opened);
    enter();
    // The test enters the map without a change of scene, so it has to fire this event itself.
    GameEventManager.event(GameEventType.SCENE_JUMP_ANIMATION_HIDE);
    return opened;
  };

  // A city without a cloud of its own counts as uncovered, and so does one whose cloud is hidden
  // or has faded to an alpha of 0.
  const citiesUnderClouds = () =>
    WorldMapData.PreCityData.filter(({ cloud }) => {
      const picture = cloud ? WorldMapData.WMapCloudCom!.findChild(cloud) : null;
      return picture?.visible && picture.alpha > 0;
    }).map(({ id }) => id);

  it('shows its tribute first, then opens the next city', () => {
    const opened = win();
    // `slice(5)` leaves out the first five cities. Before the animation city 5 is covered as well;
    // afterwards only these later ones are.
    const lastCities = WorldMapData.PreCityData.slice(5).map(({ id }) => id);
    expect(citiesUnderClouds()).toEqual([5, ...lastCities]);
    expect(isShown(Idx.MAP_PEOPLERTRIBUTE)).toBe(true);
    // Time alone must not start the opening: it waits until the window with the tribute is closed.
    world.advance(1500);
    expect(opened).not.toHaveBeenCalled();
    PanelManage.inst.hidePanel(Idx.MAP_PEOPLERTRIBUTE);
    world.advance(6000);
    expect(opened).toHaveBeenCalledOnce();
    expect([WorldMap.OpenCityIDX, map!.MapSpecialEffects, map!.touchable, map!.CityShowMap.has(5)]).toEqual([
      4,
      false,
      true,
      true,
    ]);
    expect(citiesUnderClouds()).toEqual(lastCities);
  });

  it('a jump waits until the opening animation has ended', () => {
    const opened = win();
    PanelManage.inst.hidePanel(Idx.MAP_PEOPLERTRIBUTE);
    // The next test shows that the animation is still running after 700 ms, so this jump arrives
    // in the middle of it. It must neither stop the animation nor get lost.
    world.advance(700);
    WorldMap.MapMoveToCity(3);
    world.advance(6000);
    expect(opened).toHaveBeenCalledOnce();
    expect([map!.MapSpecialEffects, map!.touchable, centred()]).toEqual([false, true, 3]);
  });

  it('an interrupted animation counts as seen', () => {
    win();
    PanelManage.inst.hidePanel(Idx.MAP_PEOPLERTRIBUTE);
    world.advance(700);
    expect(map!.MapSpecialEffects).toBe(true);
    // Leaving the map early must not make the animation play again on the next visit.
    map!.dispose();
    enter();
    world.advance(1000);
    expect([WorldMap.OpenCityIDX, map!.MapSpecialEffects]).toEqual([4, false]);
  });
});

// Columns: case, fields of the city's record, expected page of `CStatus`, expected page of
// `CFaction`, and text of the warning. The player's legion is 7; a city of legion 8 gets owner
// page 2, one of legion 1 page 3.
it.each([
  ['a city of the own legion', { m_nLegionID: 7 }, 0, 1, ''],
  ['a city to which the legion is called', { m_nLegionID: 8, m_nFire: 1 }, 0, 2, 'Rally'],
  ['a city that another legion attacks', { m_nLegionID: 8, m_nState: CityState.FOUGHT_FOR }, 2, 2, 'City War'],
  ['a city that an NPC army attacks', { m_nLegionID: 1, ...ARMY }, 2, 3, 'Raiders'],
])('shows the owner of a city and the threat to it: %s', (_, state, status, owner, warning) => {
  clear(8);
  LegionData.inst.m_nID = 7;
  const row = TemplateReader.getTemplateById(TemplateReader.CITY, 5);
  // The record must be in place before `enter`, because the pages are read right after the map has
  // opened.
  CityData.inst.m_mapCity.set(5, Object.assign(new CityCellData(), { m_nCityID: 5, m_temCity: row }, state));
  WorldMap.MapMoveToCity(5);
  const { ControllerType, CityUPArr } = enter().CityShowMap.get(5)!;
  expect([
    ControllerType[WMap_City.CStatus],
    ControllerType[WMap_City.CFaction],
    CityUPArr[2].findChild('txt_warningName')?.text,
  ]).toEqual([status, owner, warning]);
  CityData.inst.m_mapCity.clear();
});

it('a burning city in an animation has no empty warning sign', () => {
  clear(8);
  WMap_City.Attack_City_ID3 = new Set([5]);
  WorldMap.MapMoveToCity(5);
  const { ControllerType } = enter().CityShowMap.get(5)!;
  // Reset before the expectation, so that a failure cannot leave this static field set for later
  // tests.
  WMap_City.Attack_City_ID3 = null;
  expect([ControllerType[WMap_City.CStatus], ControllerType[WMap_City.CWarning]]).toEqual([2, 0]);
});

it('an ignored war stays out of the lists until it ends or the legion is called there', () => {
  clear(8);
  // Decoding zero bytes gives a message with default values, over which each update lays its
  // changes. Every update thus describes the whole city, and `{}` means that the war is over.
  LegionData.inst.m_nID = 7;
  const receiveCity = (change: object) =>
    CityData.inst.update(
      Object.assign(decode('ProtoFaction.CityInfo', new Uint8Array()), { cityId: 5, factionId: 7 }, change),
    );
  const lists = () => CityData.inst.isNoIgnoreFire().map(({ length }) => length);
  const war = { cityStatus: CityState.FOUGHT_FOR };
  receiveCity(war);
  const city = CityData.inst.getCityInfo(5)!;
  city.m_ignoreFire = true;
  // The steps in order: more defenders, a call to the legion, plain war, peace, war again. The
  // comparison `change === war` is by identity, so the flag is set again after the plain war and
  // not after the copies made with a spread.
  const counts = [{ ...war, defNum: 3 }, { ...war, fire: 1 }, war, {}, war].map((change) => {
    receiveCity(change);
    const now = lists();
    if (change === war) city.m_ignoreFire = true;
    return now;
  });
  // The ignored war stays hidden when defenders join, but the call brings the city into the first
  // list. After peace, the new war appears in the third list although the previous one was
  // ignored.
  expect(counts).toEqual([
    [0, 0, 0],
    [1, 0, 0],
    [0, 0, 1],
    [0, 0, 0],
    [0, 0, 1],
  ]);
  CityData.inst.m_mapCity.clear();
});

// `way` is the length of the drag in pixels, and 0 makes it a tap. `opened` lists the windows that
// both icons together ask for.
it.each([
  ['outside a season taps on its yield and stock reach the city', false, 0, [Idx.MAP_CITYOPERATIONG]],
  ['in a season they open their own windows', true, 0, [Idx.LEGION_MAP_HARVEST, Idx.COMMON_ITEM_VIEWINFOPOPUP]],
  ['a drag that begins on them moves the map', true, 60, []],
])('icons beside a city: %s', (_, isSeason, way, opened) => {
  clear(8);
  ManageBasis.CrossServerLogic = partOf({ isCrossService: () => isSeason, scopeType: 1 });
  const city = { m_nCityID: 5, m_nSpecialtyItemID: 1, resourceMaxNum: () => 100 };
  CityData.inst.m_mapCity.set(5, Object.assign(new CityCellData(), city));
  WorldMap.MapMoveToCity(5);
  const { CityUPArr } = enter().CityShowMap.get(5)!;
  world.advance(1000);
  const asked = vi.spyOn(PanelManage.inst, 'showPanel').mockReturnValue(true);
  for (const part of [CityUPArr[7].findChild('lod')!, CityUPArr[8].findChild('title')!]) {
    // The position is read anew for each icon, because the drag on the first one may have moved
    // the map.
    const { x, y } = part.localToStage(part.width / 2, part.height / 2);
    world.drag(x, y, x + way, y);
    world.advance(1000);
  }
  const panels = asked.mock.calls.map(([id]) => id);
  asked.mockRestore();
  CityData.inst.m_mapCity.clear();
  // All shared state is restored before the expectation, so a failure here does not affect the
  // following tests.
  ManageBasis.CrossServerLogic = null as never;
  expect(panels).toEqual(opened);
});

it('hides the name of a city while a button covers it', () => {
  clear(8);
  vi.spyOn(PanelManage.inst, 'IsPanelShow').mockImplementation((id) => id === Idx.MAIN_INTERFACE);
  // The bar covers the heights from 640 to 750. The drags end at 560 and 40, so the pointer itself
  // stays above it.
  const bar = { x: 0, y: 640, width: 1334, height: 110 };
  Object.assign(ManageBasis.classes, {
    MainInterface: { getRect: (group: string) => (group === 'gro_menu_down' ? [bar] : null) },
  });
  WorldMap.MapMoveToCity(5);
  const { ControllerType } = enter().CityShowMap.get(5)!;
  // The city starts in the middle, is pulled down by 260 pixels behind the bar, and is then pushed
  // back up by the same distance: uncovered, covered, uncovered.
  const seen = [0, 260, -260].map((way) => {
    world.drag(300, 300, 300, 300 + way);
    return ControllerType.c_covered;
  });
  vi.mocked(PanelManage.inst.IsPanelShow).mockRestore();
  expect(seen).toEqual([0, 1, 0]);
});

it('a node that is reused for another city keeps nothing of the old one', () => {
  clear(8);
  WorldMap.MapMoveToCity(8);
  const node = enter().CityShowMap.get(8)!;
  const look = () => [...node.children].flatMap((child) => [child.visible, child.text, child.icon]);
  node.initCity(1);
  node.onDisplay();
  // Read before the second node is set up, because `fresh` can be the same node when `CityHideArr`
  // is empty.
  const taken = look();
  const fresh = WorldMap.CityHideArr.pop() ?? node;
  fresh.initCity(1);
  fresh.onDisplay();
  expect(taken).toEqual([...fresh.children].flatMap((child) => [child.visible, child.text, child.icon]));
});

// Legion 7 has already declared war on city 1; `atkName` carries the legion's id as text. The
// records of cities 2 and 18 differ only in their id, yet only city 2 could be kept together with
// city 1.
it('a legion at war is warned before it fights for a second city that it could not keep', () => {
  const [FIRST, NEXT, FAR] = [1, 2, 18];
  const OWN = 7;
  const { inst } = CityData;
  inst.clearData();
  Object.assign(LegionData.inst, { m_nID: OWN });
  inst.init({
    citys: [FIRST, NEXT, FAR].map((cityId) => ({
      ...decode('ProtoFaction.CityInfo', new Uint8Array()),
      cityId,
      ...(cityId === FIRST && { cityStatus: CityState.DECLARED, warType: WarType.LEGION, atkName: `${OWN}` }),
    })),
  });
  const mayKeep = (cityId: number) => inst.isCityRoute(cityId, inst.warsBefore(cityId));
  expect([FIRST, NEXT, FAR].map(mayKeep)).toEqual([true, true, false]);
  inst.clearData();
});
