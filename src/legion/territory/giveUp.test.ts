/*
 * Plays two rounds of taps in the window for giving up cities, with three cities that count as the
 * legion's own. After each round the ticked rows and the counter must agree.
 */
import { expect, it, vi } from 'vitest';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiList } from '../../engine/ui/UiList';
import '../../player/testing/player';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { LegionData } from '../LegionData';
import '../register';

it('shows the selected cities, also after "All" and when the window opens again', async () => {
  await loadPanelCode();
  const world = startPanels();
  vi.spyOn(LegionData, 'isHaveLegion').mockReturnValue(true);
  vi.spyOn(CityCellData.prototype, 'isMyLegion').mockReturnValue(true);
  vi.spyOn(CityData.inst, 'getAllCity').mockReturnValue(
    new Map([11, 12, 13].map((id) => [id, Object.assign(new CityCellData(), { m_nCityID: id })])),
  );
  // In the first round "All" ticks 11, 12 and 13, then the tap on 12 unticks it, which leaves 2/3.
  // The second expects only 13, so no tick may survive the reopening.
  for (const [taps, ticked] of [
    [
      ['btn_all', 'city_12'],
      ['city_11', 'city_13'],
    ],
    [['city_13'], ['city_13']],
  ]) {
    openPanel(P.LEGION_GIVE_UP);
    world.advance(500);
    const window = viewOf(P.LEGION_GIVE_UP);
    const rows = childAt<UiList>(window, 'list_city').children as UiButton[];
    for (const name of taps) {
      // The button "All" is no row of the list, so it is looked up in the window instead.
      const target = rows.find((row) => row.name === name) ?? window.getChild(name);
      world.tap(target);
      world.advance(500);
    }
    // Keeps the order of the rows, so `ticked` must list the names in that order too.
    expect(rows.flatMap(({ name, selected }) => (selected ? name : []))).toEqual(ticked);
    expect(childAt(window, 'text_num').text).toBe(`Chosen: ${ticked.length}/3`);
  }
});
