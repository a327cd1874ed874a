import { expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { stage } from '../../engine/Stage';
import { LegionData } from '../../legion/LegionData';
import { decode } from '../../proto/Proto';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { CityWarLogic } from '../CityWarLogic';
import '../register';
import { CityWarData } from './CityWarData';
import { CityWarDialog } from './CityWarDialog';
import { partOf } from '../../core/testing/partOf';

it('scrolls to the nearest group if none is in view, and follows the player’s own group until he drags the view', async () => {
  await loadPanelCode();
  const world = startPanels({}, { lv: 50, GuideDone: [] });
  catchRequests();
  Object.assign(ManageBasis.classes, { LegionData });
  const cityData = (CityWarLogic.cityWarData = new CityWarData());
  cityData.data = Object.assign(decode('ProtoCityWar.CityWarEnterResp', new Uint8Array()), {
    cityId: 4,
    warType: 1,
    myType: 1,
    batEndTime: -1,
  });
  openPanel(PanelManageIdx.CITY_WAR_DLG, { cityData });
  world.advance(100);
  const field = childAt(viewOf(PanelManageIdx.CITY_WAR_DLG), 'com_field');
  // Replaces the group under the same key, so each call moves one group rather than adding
  // another. The 3000 ms give the scrolling time to finish before the position is read.
  const viewWhenOwnGroupIsAt = (x: number, self = true) => {
    const own = { x, data: { self }, frameLoop: () => {} };
    CityWarDialog.inst!.com_battleField.groupDisUnits.set('1', partOf(own));
    world.advance(3000);
    return Math.round(field.x);
  };
  const middle = stage.width / 2;
  const y = stage.height / 2;
  expect(viewWhenOwnGroupIsAt(1600, false)).toBe(Math.round(middle - 1600));
  // The view stays put: with the field at middle - 1600, a group at 1500 appears 100 pixels left
  // of the middle.
  expect(viewWhenOwnGroupIsAt(1500, false), 'he is in view').toBe(Math.round(middle - 1600));
  // The own group is in the left part of the screen, so that the city is in view too.
  const groupX = 360;
  expect(viewWhenOwnGroupIsAt(1000)).toBe(groupX - 1000);
  // A click without movement must not end the following.
  world.click(middle, y);
  expect(viewWhenOwnGroupIsAt(1200)).toBe(groupX - 1200);
  world.drag(middle, y, middle + 200, y);
  const chosen = viewWhenOwnGroupIsAt(1200);
  // Following would give 360 - 1200 = -840. The drag goes 200 pixels to the right, and more than
  // 100 of them must remain.
  expect(chosen).toBeGreaterThan(groupX - 1100);
  expect(viewWhenOwnGroupIsAt(1600)).toBe(chosen);
});
