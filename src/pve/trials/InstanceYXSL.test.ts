/*
 * Checks which chapter the hero trials window selects as progress arrives, by passing replies to
 * `recvYXSLInfo` and clicking in the opened window.
 */
import { expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { CharData } from '../../player/CharData';
import { loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';
import { stagesOf } from './trialRules';

it('updates keep the selected chapter after a defeat; a victory selects the next stage', async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'IsOpenAndPrompt').mockReturnValue(true);
  vi.spyOn(CharData, 'lv', 'get').mockReturnValue(60);
  // Every stage of chapters 1 and 2 has three stars, so the next stage to win is in the third
  // chapter, at index 2.
  const stars = Object.fromEntries([...stagesOf(1), ...stagesOf(2)].map((id) => [id, { id, star: 3 }]));
  const receiveStars = (trialsInfo: typeof stars) =>
    InstanceYXSLLogic.recvYXSLInfo({ starRewards: {}, trialsInfo, buyTimes: 0, count: 0 });
  const list = () => viewOf(PanelManageIdx.INSTANCE_YXSL).getChild('lst_chapter');
  const fight = () => Object.assign(InstanceYXSLLogic.data, { curLevel: 301, isNewLevel: true });
  receiveStars(stars);
  fight();
  openPanel(PanelManageIdx.INSTANCE_YXSL, { isSceneBack: true });
  expect(list().selectedIndex).toBe(2);
  viewOf(PanelManageIdx.INSTANCE_YXSL).getChild('btn_prev').fireClick();
  // These stars still lack stage 301, so `onData` only redraws and the chapter chosen with the
  // arrow stays.
  receiveStars(stars);
  expect(list().selectedIndex).toBe(1);
  // Opening the window has reset `isNewLevel`, so it must be set again for the victory to count as
  // new.
  fight();
  receiveStars({ ...stars, 301: { id: 301, star: 1 } });
  expect(list().selectedIndex).toBe(2);
  ManageBasis.PanelManage.hidePanel(PanelManageIdx.INSTANCE_YXSL);
});
