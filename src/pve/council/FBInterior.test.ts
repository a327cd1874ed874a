import { expect, it, vi } from 'vitest';
import { FunctionManage } from '../../core/FunctionManage';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { catchRequests, sent } from '../../core/testing/sentRequests';
import type { UiList } from '../../engine/ui/UiList';
import type { UiText } from '../../engine/ui/UiText';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { PanelManage } from '../../ui/framework/PanelManage';
import { childAt, loadPanelCode, startPanels, viewOf } from '../../ui/framework/testing/panels';
import { CommonBuyCount } from '../../ui/widgets/CommonBuyCount';
import '../../ui/widgets/register';
import '../register';
import { InstanceYXSLLogic } from '../trials/InstanceYXSLLogic';
import { FBInteriorLogic } from './FBInteriorLogic';
import { FBInteriorID } from './interiorRules';

const { SCDB } = FBInteriorID;

it('a sweep asks for the price on its card, those of its cards included, and sweeps no more when the day turns meanwhile', async () => {
  await loadPanelCode();
  const world = startPanels();
  catchRequests();
  vi.spyOn(FunctionManage.inst, 'IsOpen').mockReturnValue(true);
  vi.spyOn(FunctionManage.inst, 'getOpenLV').mockReturnValue(1);
  vi.spyOn(VipData, 'getMaxBuyValue').mockReturnValue(2);
  vi.spyOn(VipData, 'getBuyCount').mockReturnValue(0);
  vi.spyOn(CommonBuyCount, 'getBuyCost').mockReturnValue(20);
  vi.spyOn(CharData, 'getResValue').mockReturnValue(1e6);
  const left = vi.spyOn(VipData, 'getSurplusValue').mockImplementation((_id, all) => (all ? 1 : 0));
  InstanceYXSLLogic.data.init({ starRewards: {}, trialsInfo: { 101: { id: 101, star: 3 } }, buyTimes: 0, count: 0 });
  const allCards = '101_1_1_1';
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
  left.mockReturnValue(5);
  world.tap(question.com.getChild('butn_ok_ltx'));
  expect(sent.at(-1)).toEqual([Proto.API.ProtoPlayer_PlayerInteriorMopupReq, { atkInfo: { [SCDB]: allCards } }]);
});
