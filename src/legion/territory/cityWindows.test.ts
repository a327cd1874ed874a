/*
 * Checks how two windows about a fortress react to its owner, to the clock and to a war. The tests
 * share one city object, which the mocked getCityInfo returns, so a test changes that object and
 * the windows read the change from it. An open window needs a game event after such a change.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests } from '../../core/testing/sentRequests';
import { CharData } from '../../player/CharData';
import '../../player/testing/player';
import { childAt, loadPanelCode, pageOf, startPanels, viewOf } from '../../ui/framework/testing/panels';

import { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, WarType } from '../../worldmap/cityRules';
import { LegionData } from '../LegionData';
import '../register';

const FORTRESS = 5;
const OWN = 7;
const OTHERS = 8;
const city = new CityCellData();

beforeEach(async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  const m_temCity = TemplateReader.getTemplateById(TemplateReader.CITY, FORTRESS);
  // Changes the shared object in place, since the mock below returns that same object. Fields that
  // are not listed here, such as the state of a war, keep what an earlier test assigned.
  Object.assign(city, { m_nCityID: FORTRESS, m_temCity, m_nLegionID: OTHERS });
  Object.assign(LegionData.inst, { m_nID: OWN });
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
});

it("switches to defence when the player's legion conquers the city while the window is open", () => {
  openPanel(P.LEGION_MAP_CITY_DISPATCH_WND, { cityID: FORTRESS });
  const window = viewOf(P.LEGION_MAP_CITY_DISPATCH_WND);
  // A function, so that page and button are read afresh before and after the conquest.
  const look = () => [pageOf(window, 'c_side'), childAt(window, 'btn_atk').enabled];
  expect(look()).toEqual([0, true]);
  city.m_nLegionID = OWN;
  GameEventManager.event(GameEventType.CITY_UPDATE, [FORTRESS]);
  expect(look()).toEqual([1, false]);
});

it('updates the time until the next declaration of war every second', () => {
  const now = CharData.time;
  // Holds the clock still, so that the time left depends only on `passed`: 60 - 15 gives 00:00:45.
  // After 60 seconds the text has no time to match, hence undefined.
  const clock = vi.spyOn(CharData, 'time', 'get').mockReturnValue(now);
  LegionData.inst.m_nDeclareWarNextTime = now + 60;
  openPanel(P.LEGION_MAP_CITY_OPERATE_WND, { cityID: FORTRESS });
  const text = childAt(viewOf(P.LEGION_MAP_CITY_OPERATE_WND), 'com_window/text_des');
  const look = () => /\d\d:\d\d:\d\d/.exec(text.text)?.[0];
  const times = [0, 15, 60].map((passed) => {
    clock.mockReturnValue(now + passed);
    GameEventManager.event(GameEventType.EVENT_PUBLIC_TIMER_1S);
    return look();
  });
  expect(times).toEqual(['00:01:00', '00:00:45', undefined]);
});

it('lets every legion send defenders to a fortress that computer enemies attack', () => {
  const attack = { m_nState: CityState.FOUGHT_FOR, m_nWarType: WarType.NPC, m_strAtkName: 'Raiders' };
  Object.assign(city, attack);
  LegionData.inst.m_aryLegionBarracksArmy = [{ m_nPlayerUID: 1 }] as never;
  openPanel(P.LEGION_MAP_CITY_OPERATE_WND, { cityID: FORTRESS });
  const window = viewOf(P.LEGION_MAP_CITY_OPERATE_WND);
  const send = childAt(window, 'com_window/btn_dispatch');
  expect([childAt(window, 'com_window/btn_declare_war').effectivelyVisible, send.effectivelyVisible]).toEqual([
    false,
    true,
  ]);
  send.event('click');
  // Page 1 is the defence, though the fortress still belongs to the other legion.
  expect(pageOf(viewOf(P.LEGION_MAP_CITY_DISPATCH_WND), 'c_side')).toBe(1);
});
