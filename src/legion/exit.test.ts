/*
 * Opens three legion windows, delivers a member list without any members, and checks that only the
 * legion list stays open.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { catchRequests } from '../core/testing/sentRequests';
import '../player/testing/player';
import { isShown, loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import { CityData } from '../worldmap/CityData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { partOf } from '../core/testing/partOf';
import './register';

it('closes all windows for members when the player is dismissed from the legion', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  Object.assign(ManageBasis, { CityData: CityData.inst });
  LegionData.inst.m_nID = 7;
  const open = [P.LEGION_LIST_WND, P.LEGION_MISSION, P.LEGION_MISSION_SEE_REWARD];
  for (const id of open) {
    openPanel(id, { normalReward: '', perfectReward: '' });
    // Lets time pass after each opening, before the next window is opened.
    world.advance(500);
  }
  // Without this check the test could also pass if the two member windows had never opened.
  expect(open.map(isShown)).toEqual([true, true, true]);
  // The empty list stands for the dismissal, as the player is no longer in it.
  LegionLogic.recvGetMember(partOf({ members: [] }));
  expect(open.map(isShown)).toEqual([true, false, false]);
});
