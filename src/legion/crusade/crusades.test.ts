/*
 * Drives the crusade windows through `openPanel`, simulated taps and a server reply passed
 * straight to `LegionLogic`, then checks what is shown, selected or requested. `beforeEach` starts
 * the panels, sets the clock to 9:00 today and makes `getCityInfo` return one `city` for any id,
 * so a test can alter that city before it opens a window.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import { TimeUtil } from '../../core/TimeUtil';
import { HOUR } from '../../core/day';
import type { UiList } from '../../engine/ui/UiList';
import type { World } from '../../engine/testing/headless';
import { CharData } from '../../player/CharData';
import '../../player/testing/player';
import { decode, Proto } from '../../proto/Proto';
import { childAt, isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import '../register';

const CITY = 5;
let world: World;
let city: CityCellData;

beforeEach(async () => {
  await loadPanelCode();
  world = startPanels();
  catchRequests();
  vi.spyOn(CharData, 'time', 'get').mockReturnValue(TimeUtil.getTodayTimeStamp(0) + 9 * HOUR);
  // A copy, so that the shared table row keeps its values. The zeros drop the demands for an
  // earlier city and a legion level.
  const m_temCity = { ...TemplateReader.getTemplateById(TemplateReader.CITY, CITY)!, preCity: 0, factionlv: 0 };
  city = Object.assign(new CityCellData(), { m_nCityID: CITY, m_temCity });
  vi.spyOn(CityData.inst, 'getCityInfo').mockReturnValue(city);
  LegionData.inst.m_nID = 7;
  Object.assign(ManageBasis.classes, { WorldMapData: { getCityIsClearance: () => true } });
});

it('does not offer hours for a city for which another officer has planned a crusade meanwhile', () => {
  // Books 14:00 today for the player's own legion. This one plan leaves no possible hour on either
  // day, so `onDisplay` returns false.
  city.m_mapTFInfo.set(CharData.time + 5 * HOUR, LegionData.inst.m_nID);
  openPanel(P.LEGION_TF_SELECT_TIME, { param: String(CITY) });
  expect(isShown(P.LEGION_TF_SELECT_TIME)).toBe(false);
});

it('selects the linked crusade even if the list arrives after the window has opened', () => {
  const crusadeRecord = (crusadeCityUid: number, cityId: number) => ({
    ...decode('ProtoFactionCrusadeCity.CrusadeCityInfo', new Uint8Array()),
    crusadeCityUid: BigInt(crusadeCityUid),
    cityId,
    startTime: BigInt(CharData.time + HOUR),
  });
  openPanel(P.LEGION_TF, { tab: CITY });
  world.advance(300);
  // The other city comes first, so simply taking the first entry would request uid 1 instead of 2.
  LegionLogic.recvFactionCrusadeCityGetCrusadeCityInfo({
    crusadeCityInfos: [crusadeRecord(1, CITY + 1), crusadeRecord(2, CITY)],
    firstCityIds: [],
  });
  expect(sent.at(-1)).toEqual([Proto.API.ProtoFactionCrusadeCity_CrusadeGetDetailReq, { crusadeCityUid: 2 }]);
});

it('keeps the previous selection when an hour that is over is tapped', () => {
  openPanel(P.LEGION_TF_SELECT_TIME, { param: String(CITY) });
  world.advance(300);
  const hours = childAt<UiList>(viewOf(P.LEGION_TF_SELECT_TIME), 'lst_time');
  // At 9:00 the hour 9 already counts as over, while 10 and 12 are free. The tap on 9 leaves
  // `hour` at 12, and `update` sets the list's selection back to it.
  const lit = [10, 12, 9].map((hour) => {
    hours.scrollToView(hour);
    world.tap(hours.rowAt(hour)!);
    return hours.selectedIndex;
  });
  expect(lit).toEqual([10, 12, 12]);
});
