/*
 * Runs the war council windows against a simulated panel world and records requests instead of
 * relying on a server. The first test follows a sweep from the price on its card through the
 * confirmation to the request. The second clicks the sweep button of a challenge task that the
 * remaining climbs cannot complete. Both set up mocks and data before opening a window, because
 * drawing already reads them.
 */
import { expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { UiList } from '../../engine/ui/UiList';
import type { UiText } from '../../engine/ui/UiText';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, loadPanelCode, rowOf, startPanels, table, viewOf } from '../../ui/framework/testing/panels';
import { CommonBuyCount } from '../../ui/widgets/CommonBuyCount';
import '../../ui/widgets/register';
import '../register';
import { ChallengeTaskData } from '../challengeTasks/ChallengeTaskData';
import { InstanceWJSLLogic } from '../endlessTrial/InstanceWJSLLogic';
import { InstanceYXSLLogic } from '../trials/InstanceYXSLLogic';
import { FBInteriorLogic } from './FBInteriorLogic';
import { FBInteriorID } from './interiorRules';
import { partOf } from '../../core/testing/partOf';

const { SCDB } = FBInteriorID;

it('a sweep asks for the price shown on its card, and a new day in between does not make the order larger', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  // Any level below `NEVER_OPEN_LEVEL` (999) keeps the modes in the window's list.
  vi.spyOn(FunctionManage.inst, 'getOpenLV').mockReturnValue(1);
  vi.spyOn(VipData, 'getMaxBuyValue').mockReturnValue(2);
  vi.spyOn(VipData, 'getBuyCount').mockReturnValue(0);
  vi.spyOn(CommonBuyCount, 'getBuyCost').mockReturnValue(20);
  vi.spyOn(CharData, 'getResValue').mockReturnValue(1e6);
  // The second argument selects the count: 1 when `all` is set, otherwise 0.
  const left = vi.spyOn(VipData, 'getSurplusValue').mockImplementation((_id, all) => (all ? 1 : 0));
  InstanceYXSLLogic.data.init({ starRewards: {}, trialsInfo: { 101: { id: 101, star: 3 } }, buyTimes: 0, count: 0 });
  const allCards = '101_1_1_1';
  // Stores the sweep setting that the request must repeat at the end. The expiry lies 1000 seconds
  // ahead, and the time is floored because `BigInt` throws on a fraction.
  FBInteriorLogic.recvPlayerGetInteriorInfoReq({
    interior: { settings: { [SCDB]: allCards }, expire: BigInt(Math.floor(CharData.time) + 1000) },
  });
  openPanel(P.FB_INTERIOR);
  world.advance(1000);
  const card = childAt<UiList>(viewOf(P.FB_INTERIOR), 'lis_item').children.find(({ name }) => name === `mode_${SCDB}`);
  const price = childAt<UiText>(card as never, 'text_cost').text;
  world.tap(childAt(card as never, 'btn_ok'));
  world.advance(1000);
  const [question] = PanelManage.inst.getPanelById(P.COMMON_MESSAGEBOX)!.BoxShowMap.values();
  expect([price, question.com.getChild('content').text]).toEqual(['140', 'Spend 140 gold?']);
  // Raises the remaining attempts while the question is still open, as a new day would. The order
  // confirmed next must still be the one priced at 140.
  left.mockReturnValue(5);
  world.tap(question.com.getChild('butn_ok_ltx'));
  // Compares the last request only, since opening the window may have sent others. The setting
  // must arrive unchanged.
  expect(sent.at(-1)).toEqual([Proto.API.ProtoPlayer_PlayerInteriorMopupReq, { atkInfo: { [SCDB]: allCards } }]);
});

it('a task that needs more climbs than are left shows a message and offers no purchase', async () => {
  await loadPanelCode();
  const { INSTANCE_WJSL: funId } = FunctionManageIdx;
  const key = 'id funid type param rewards name desc desc1';
  // The values follow the column order in `key`. `goalOf` reads `win:2` as the counter `win` with
  // a goal of 2.
  const world = startPanels({ MissionChallenge: table(key, [1, funId, 0, 'win:2', '3:10002:1', 'Climb', '', '']) });
  catchRequests();
  // Both tests share this array, and an imported binding cannot be reassigned, so it is emptied in
  // place. The final check expects no request at all.
  sent.length = 0;
  ChallengeTaskData.inst.update({ funId, data: { 0: { value: {}, state: [] } } });
  InstanceWJSLLogic.m_data = partOf({ maxPass: 5, canSweep: true });
  vi.spyOn(InstanceWJSLLogic, 'getResetCount').mockReturnValue(0);
  openPanel(P.FB_INTERIOR_CHALLENGE);
  world.advance(300);
  // Spying starts after the window has opened, so that its own opening is not among the recorded
  // calls.
  const shows = vi.spyOn(PanelManage.inst, 'showPanel');
  // `drawTask` attaches a click handler only if `sweepsFor` returns sweeps. The expected message
  // therefore also proves that the button was active.
  childAt(rowOf(viewOf(P.FB_INTERIOR_CHALLENGE), 'lis_item', 0), 'btn_push').dispatch('click');
  expect([shows.mock.calls.map(([id]) => id), sent]).toEqual([[P.COMMON_PROMPT_TEXT], []]);
});
