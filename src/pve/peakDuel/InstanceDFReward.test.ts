/*
 * Tests the daily reward window by opening it as a panel, tapping its refresh button and moving a
 * simulated clock forward. Both tests replace the gold check, so that `raiseRate` isn't stopped by
 * a lack of gold.
 */
import { expect, it } from 'vitest';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import '../../player/testing/player';
import { Proto } from '../../proto/Proto';
import { isShown, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import { rewardRecord } from '../monsterHunt/huntReward';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';
import './register';

it('a new day closes the question whether to pay for a better daily reward', async () => {
  await loadPanelCode();
  const world = startPanels({}, { isShortOfGold: () => false });
  // The price of 50 together with a `messageID` makes `raiseRate` ask first. With a price of 0 it
  // would run the handler directly, and no question would open.
  openPanel(PanelManageIdx.INSTANCE_DFREWARDS, {
    starTotalNum: 9,
    refreshCost: 50,
    maxPer: 2,
    messageID: MessageBoxID.GWLR_REFRESH,
  });
  viewOf(PanelManageIdx.INSTANCE_DFREWARDS).getChild('btn_refresh').fireClick();
  world.advance(1000);
  // Proves that the question was open before the reset; otherwise the last check would pass even
  // if it had never appeared.
  expect(isShown(PanelManageIdx.COMMON_MESSAGEBOX)).toBe(true);
  GameEventManager.event(GameEventType.EVERY_DAY_RESET);
  world.advance(1000);
  expect(isShown(PanelManageIdx.COMMON_MESSAGEBOX)).toBe(false);
});

it('the rate of the daily reward can be raised again if the first reply is lost', async () => {
  await loadPanelCode();
  const world = startPanels({}, { isShortOfGold: () => false });
  catchRequests();
  const { API } = Proto;
  for (const [record, code] of [
    [InstanceDFDJLogic.rewardRecord, API.ProtoDianFeng_DianFengRateRefreshReq],
    [rewardRecord(), API.ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq],
  ] as const) {
    openPanel(PanelManageIdx.INSTANCE_DFREWARDS, { ...record, starTotalNum: 9 });
    // The second tap comes without a reply to the first. The count for this code must go from 1 to
    // 2, so a window that waited for the reply would fail here.
    for (const time of [1, 2]) {
      viewOf(PanelManageIdx.INSTANCE_DFREWARDS).getChild('btn_refresh').fireClick();
      world.advance(1000);
      expect(sent.filter(([asked]) => asked === code)).toHaveLength(time);
    }
  }
});
