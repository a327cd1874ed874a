/*
 * Checks the panel that lists heroes with the cities where they can be challenged or visited:
 * which heroes it lists and in what order, what a row shows, and which city it opens for a hero.
 * Tests describe cities as short tuples, `open` stores them in the map that the mocked world data
 * hands to the panel, and the assertions read the list or a row. The map, the item counts and the
 * filter buttons are shared by the tests, so the order of setup and cleanup matters.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { World } from '../../engine/testing/headless';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { PanelManage } from '../../ui/framework/PanelManage';
import { loadPanelCode, startPanels, table } from '../../ui/framework/testing/panels';
import { HeroData } from './HeroData';
import { HeroDataClass } from './HeroDataClass';
import type { HeroFragmentDropTotal } from './HeroFragmentDropTotal';
import '../register';

const SOUL = 70001;
/**
 * Progress in a city: whether the player has won the city, whether he has beaten its hero, free visits left, paid
 * visits left.
 */
type City = [passValid: boolean, passHeroValid: boolean, baifangFreeTimes: number, baifangTimes: number];

let world: World;
/**
 * The mocked `WCityDataS` is this very map, so tests fill, change and clear it in place.
 */
const cities = new Map<number, object>();
const opened: unknown[] = [];
const itemCounts: Record<number, number> = {};

beforeAll(async () => {
  await loadPanelCode();
  // Hero 1001 has two cities, which gives his row and `GoTo` a choice to make. City 6 has no hero
  // and must add no row.
  world = startPanels({
    City: table(
      'id name heroId freetime',
      [1, 'A', 1001, 2],
      [2, 'B', 1001, 2],
      [3, 'C', 1002, 2],
      [4, 'D', 1003, 2],
      [5, 'E', 1008, 2],
      [6, 'F', '', 0],
    ),
  });
  Object.assign(ManageBasis.classes, {
    VipData: { getVipAnyTimes: () => 5 },
    WorldMapData: {
      WCityDataS: cities,
      // A city without an entry counts as not cleared, like city 5 in the first test.
      getCityIsClearance: (id: number) => !!(cities.get(id) as { passValid?: boolean } | undefined)?.passValid,
    },
  });
  vi.spyOn(PanelManage.inst, 'getPanelUIParam').mockImplementation(() => ({}) as never);
  vi.spyOn(CharData, 'getResValue').mockImplementation((id) => itemCounts[Number(id)] ?? 0);
});

beforeEach(() => {
  PanelManage.inst.hideAllNoMainUI();
  cities.clear();
  opened.length = 0;
  // The first test makes hero 1001 owned at star 10, which must not carry over. `itemCounts` is
  // not reset here.
  HeroData.clearData();
});

function open(all: Record<number, City>): HeroFragmentDropTotal {
  // `Object.entries` turns the ids into strings, but the map is read with numbers.
  for (const [id, [passValid, passHeroValid, baifangFreeTimes, baifangTimes]] of Object.entries(all))
    cities.set(Number(id), { passValid, passHeroValid, baifangFreeTimes, baifangTimes });
  PanelManage.inst.showPanel(PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL);
  world.advance(50);
  return PanelManage.inst.getPanelById(PanelManageIdx.HERO_FRAGMENT_DROP_TOTAL)!;
}

const rowOf = (panel: HeroFragmentDropTotal, index: number) =>
  (panel.m_comBase.findChild('list_hero') as { rowAt(index: number): UiComponent }).rowAt(index);

it('lists heroes of cleared cities, first those who can be challenged or visited for free', () => {
  // City 3 has a free visit, so 1002 comes before 1001, who has just paid visits left in city 1.
  // City 4 is not cleared, so 1003 is missing.
  const panel = open({ 1: [true, true, 0, 2], 2: [true, true, 0, 0], 3: [true, true, 1, 5], 4: [false, false, 2, 5] });
  expect(panel.HeorIDArr).toEqual([1002, 1001]);
  panel.m_comBase.getChild('btn_no').selected = false;
  panel.UpData();
  expect(panel.HeorIDArr).toEqual([1002, 1003, 1001, 1008]);
  panel.m_comBase.setPage('c_type', 1);
  panel.UpData();
  expect(panel.HeorIDArr).toEqual([1008]);
  panel.m_comBase.setPage('c_type', 0);
  HeroData.getHero()[1001] = Object.assign(new HeroDataClass(), { id: 1001, uid: 5, star: 10 });
  panel.m_comBase.getChild('btn_own').selected = true;
  panel.UpData();
  expect(panel.HeorIDArr).toEqual([1001]);
  expect(rowOf(panel, 0).findChild('bar_progress')).toMatchObject({ value: 1, max: 1, text: 'Highest Star' });
  panel.m_comBase.getChild('btn_own').selected = false;
  // Puts the filters back, as the next tests open the panel without setting them.
  panel.m_comBase.getChild('btn_no').selected = true;
});

it('shows the souls for the next star, and what each city offers', () => {
  itemCounts[SOUL] = 3;
  const row = rowOf(open({ 1: [true, true, 0, 2], 2: [true, false, 2, 5] }), 0);
  expect(row.getChild('bar_progress').value).toBe(3);
  // City 1 has a beaten hero and no free visits and gets page 0. City 2 has an unbeaten hero and
  // gets page 1, which the whole row then takes too.
  const states = [0, 1].map((i) => row.getChild('list_city').rowAt(i)!.findController('c_state')!.selectedIndex);
  expect([states, row.findController('c_state')!.selectedIndex]).toEqual([[0, 1], 1]);
});

it('offers the visits of a new day as soon as the server has sent them', () => {
  const state = () => rowOf(panel, 0).findController('c_state')!.selectedIndex;
  const panel = open({ 1: [true, true, 0, 0] });
  expect(state()).toBe(0);
  Object.assign(cities.get(1)!, { baifangFreeTimes: 2, baifangTimes: 5 });
  // `state` is read without `world.advance` in between, so the row must change while the event is
  // handled.
  GameEventManager.eventMsg(Proto.API.ProtoInstance_InstanceGetInstInfoReq);
  expect(state()).toBe(1);
});

// A waiting challenge or a free visit in city 2 wins over two paid visits in city 1. If no city
// offers anything, the first one opens.
it.each<[string, Record<number, City>, number | undefined]>([
  ['a waiting challenge', { 1: [true, true, 0, 2], 2: [true, false, 0, 5] }, 2],
  ['free visits', { 1: [true, true, 0, 2], 2: [true, true, 1, 5] }, 2],
  ['visits', { 1: [true, true, 0, 0], 2: [true, true, 0, 1] }, 2],
  ['a cleared city', { 1: [true, true, 0, 0], 2: [true, true, 0, 0] }, 1],
  ['a city that is still fought for', { 1: [false, false, 0, 0] }, 1],
  ['nothing', {}, undefined],
])('opens %s', (_name, all, cityId) => {
  const panel = open(all);
  panel.m_comBase.getChild('btn_no').selected = false;
  panel.UpData();
  // Replaced after `open`, which needs the real `showPanel`. `push` returns the new length, so the
  // mock reports success.
  const show = vi.spyOn(PanelManage.inst, 'showPanel').mockImplementation((...call) => opened.push(call) > 0);
  panel.GoTo(1001);
  show.mockRestore();
  panel.m_comBase.getChild('btn_no').selected = true;
  expect(opened).toEqual(cityId ? [[PanelManageIdx.MAP_HEROFIGHTING, expect.objectContaining({ cityId }), null]] : []);
});
