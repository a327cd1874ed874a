import { expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import '../../hero/register';
import { decode } from '../../proto/Proto';
import { loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { InstanceWJSLLogic } from './InstanceWJSLLogic';

it('opens with the answer for whoever comes before it', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = { isConnected: () => true } as never;
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  const shown = () => {
    world.advance(300);
    return ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.INSTANCE_WJSL);
  };
  openPanel(PanelManageIdx.INSTANCE_WJSL);
  expect(shown()).toBe(false);
  InstanceWJSLLogic.recvGetInfo(decode('ProtoCampaign.CampaignEndlessInfoResp', new Uint8Array()));
  expect(shown()).toBe(true);
});
