import { expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests } from '../../core/testing/sentRequests';
import { CharData } from '../../player/CharData';
import '../../shop/register';
import { PanelManage } from '../../ui/framework/PanelManage';
import { loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';

const { TURNOVER, COMMON_MESSAGEBOX, RECHARGE_DLG } = PanelManageIdx;

it('the clock waits for whoever lacks gold for a card, while he is asked and while he pays', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  openPanel(TURNOVER, { type: 1, dropStr: '3:1:1,3:1:2,3:1:3,3:1:4,3:1:5' });
  world.advance(1000);
  GameEventManager.event(GameEventType.BEGION_TURN_OVER);
  world.advance(1500);
  const left = () => Number(viewOf(TURNOVER).getChild('text_cutdown').text);
  const before = left();
  CharData.isShortOfGold(1e9);
  world.advance(60_000);
  const [{ com }] = PanelManage.inst.getPanelById(COMMON_MESSAGEBOX)!.BoxShowMap.values();
  world.tap(com.getChild('butn_ok_ltx'));
  world.advance(60_000);
  expect([PanelManage.inst.IsPanelShow(RECHARGE_DLG), left()]).toEqual([true, before]);
  PanelManage.inst.hidePanel(RECHARGE_DLG);
  world.advance(3000);
  expect(left()).toBe(before - 3);
});
