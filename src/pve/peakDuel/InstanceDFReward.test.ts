import { expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import '../../player/testing/player';
import { isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import './register';

it('the question whether to pay for a better reward of the day goes with that day', async () => {
  await loadPanelCode();
  const world = startPanels({}, { isShortOfGold: () => false });
  openPanel(PanelManageIdx.INSTANCE_DFREWARDS, {
    starTotalNum: 9,
    refreshCost: 50,
    maxPer: 2,
    messageID: MessageBoxID.GWLR_REFRESH,
  });
  viewOf(PanelManageIdx.INSTANCE_DFREWARDS).getChild('btn_refresh').fireClick();
  world.advance(1000);
  expect(isShown(PanelManageIdx.COMMON_MESSAGEBOX)).toBe(true);
  GameEventManager.event(GameEventType.EVERY_DAY_RESET);
  world.advance(1000);
  expect(isShown(PanelManageIdx.COMMON_MESSAGEBOX)).toBe(false);
});
