/*
 * Opens the announcement on a simulated screen and checks that a single tap near the top edge
 * closes it.
 */
import { expect, it } from 'vitest';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { stage } from '../../engine/Stage';
import { PanelManage } from '../../ui/framework/PanelManage';
import { isShown, loadPanelCode, startPanels } from '../../ui/framework/testing/panels';
import '../register';
import '../../player/testing/player';

it('a tap anywhere closes the announcement of a chapter, even beside its picture', async () => {
  await loadPanelCode();
  const world = startPanels();
  stage.resize(1024, 768);
  // Closing runs `onHide`, which asks this class about a season's result; `false` keeps another
  // panel from opening.
  Object.assign(ManageBasis.classes, { CrossSettlementLogic: { inst: { isShowSettlement: () => false } } });
  PanelManage.inst.showPanel(PanelManageIdx.SERVER_MISSION_POP);
  // A tap during the animation would only stop it, so time passes before the single click.
  world.advance(3000);
  world.click(stage.width / 2, 5);
  expect(isShown(PanelManageIdx.SERVER_MISSION_POP)).toBe(false);
});
