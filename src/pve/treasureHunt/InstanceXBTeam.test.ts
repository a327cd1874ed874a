/*
 * Plays a move in the treasure hunt's map window without a server: replies go straight into
 * `InstanceXBLogic`, and requests are collected in `sent`. The state is kept in
 * `InstanceXBLogic.inst`, not in the window, so it outlasts closing, and the second half builds on
 * the first.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import '../../fieldmap/register';
import '../../hero/register';
import { decode, Proto } from '../../proto/Proto';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { InstanceXBLogic } from './InstanceXBLogic';
import { partOf } from '../../core/testing/partOf';

it('a step interrupted by closing the window is completed when it opens again; without a map, the map is requested', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = partOf({ isConnected: () => true, canSend: () => true });
  // For floor 3, the first two of the eight rows become '00100' and the others '00000'.
  const map = (floor: number, index: number) => ({
    floor,
    index,
    exinfos: Array.from({ length: 8 }, (_, row) => (row < floor - 1 ? '00100' : '00000')),
    val: 0,
    buffs: '',
    curinfos: [],
  });
  const { inst } = InstanceXBLogic;
  InstanceXBLogic.recvGetInfo({
    ...decode('ProtoCampaign.CampaignExplorationInfoResp', new Uint8Array()),
    sweep: 0,
    power: 64,
    isInFb: 1,
    maxFid: 3,
  });
  InstanceXBLogic.recvGetFBInfo({ fbData: map(3, 3), npcInfo: {}, npcDesc: {} });
  const open = () => {
    openPanel(PanelManageIdx.INSTANCE_XB_TEAM);
    world.advance(300);
  };
  open();
  // With `finish` 0, `runNextRow` moves the rows instead of opening the result.
  InstanceXBLogic.recvStepRow({ finish: 0, fbData: map(4, 3), awards: [] });
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.INSTANCE_XB_TEAM);
  world.advance(100);
  open();
  // Leaves room for the 30 frames before `continueMove` and for the row movement.
  world.advance(8000);
  expect([inst.m_fbData!.curFloor, inst.m_nextData]).toEqual([4, null]);
  // After a new login, the result of a step can arrive before the map.
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.INSTANCE_XB_TEAM);
  inst.m_fbData = null;
  InstanceXBLogic.recvStepRow({ finish: 0, fbData: map(5, 3), awards: [] });
  // The first `open` already requested the map, so without this the check below would pass on that
  // old request.
  sent.length = 0;
  open();
  expect(sent.map(([code]) => code)).toContain(Proto.API.ProtoCampaign_CampaignExplorationFbReq);
});
