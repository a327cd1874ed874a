/*
 * Plays through the reward card window with simulated time and a test connection, above all where
 * waiting, lost requests and late replies meet. `layCards` opens the window and shows the cards,
 * and `shuffle` continues until they can be tapped. The tests share `connection`, `stage` and
 * `sent`, so they undo or clear what would disturb the next one.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { ActivityPrivilegeLogic } from '../../activity/ActivityPrivilegeLogic';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { catchRequests, connection, sent } from '../../core/testing/sentRequests';
import { stage } from '../../engine/Stage';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import '../../shop/register';
import { PanelManage } from '../../ui/framework/PanelManage';
import { loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import '../../ui/widgets/register';
import '../register';

const { TURNOVER, COMMON_MESSAGEBOX, RECHARGE_DLG } = PanelManageIdx;

async function layCards() {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  ManageBasis.GameSocket = connection;
  openPanel(TURNOVER, { type: 1, dropStr: '3:1:1,3:1:2,3:1:3,3:1:4,3:1:5' });
  world.advance(1000);
  // The window stays hidden and its countdown idle until this event calls `start`.
  GameEventManager.event(GameEventType.BEGION_TURN_OVER);
  return world;
}

it('the countdown stops while the player is asked to buy gold, buys it, is disconnected or has left the page', async () => {
  const world = await layCards();
  // Stops halfway between two ticks, so that the 3000 ms at the end contain exactly three.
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
  connection.connected = false;
  world.advance(60_000);
  connection.connected = true;
  stage.setShown(false);
  world.advance(60_000);
  stage.setShown(true);
  world.advance(3000);
  expect(left()).toBe(before - 3);
});

async function shuffle() {
  const world = await layCards();
  viewOf(TURNOVER).getChild('btn_begin').fireClick();
  // Covers the fold of 500 ms and the mixing animation, during which the view ignores taps.
  world.advance(5000);
}

it.each([false, true])(
  'free cards lost with the connection are requested again after reconnecting (all free: %s)',
  async (isFree) => {
    // Must precede `layCards`, because `onDisplay` fixes the number of free cards.
    const privilege = vi.spyOn(ActivityPrivilegeLogic, 'isRYTX').mockReturnValue(isFree);
    onTestFinished(() => privilege.mockRestore());
    await shuffle();
    sent.length = 0;
    // Also ends the countdown; otherwise the failure would only let the player go on, without a
    // new request.
    viewOf(TURNOVER).getChild('btn_end').fireClick();
    const [[code]] = sent;
    GameEventManager.event(GameEventType.REQUEST_FAILED, [code, -1]);
    expect(sent.map(([one]) => one)).toEqual([code, code]);
  },
);

it('a card opens when its reply arrives after a reconnection', async () => {
  await shuffle();
  const card = viewOf(TURNOVER).getChild('com_cardani').getChild('com_card3');
  card.fireClick();
  // The failed request must stay pending until the missed messages are in. If `requestedCards`
  // were emptied now, the reply would open the first closed card, `com_card0`, instead of the
  // tapped one.
  connection.isCaughtUp = false;
  const { ProtoCampaign_CampaignAcqOneTurnoverReq: ONE } = Proto.API;
  GameEventManager.event(GameEventType.REQUEST_FAILED, [ONE, -1]);
  GameEventManager.eventMsg(ONE, '3:1:4');
  // Page 2 is `Side.FACE`.
  expect(card.getController('c1').selectedIndex).toBe(2);
  connection.isCaughtUp = true;
});
