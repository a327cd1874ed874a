/*
 * Connects the endless trial to the systems that the whole game shares, as a side effect of
 * importing this module. Server replies and battle results go to `InstanceWJSLLogic`, and the
 * registered callbacks later read its state when the instance list, the shop or the sweep overview
 * asks. That state may not be there yet, so the callbacks here that read `m_data` fall back to 0
 * or false.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { offerNextBattle } from '../../battle/nextBattles';
import { VipData } from '../../shop/vip/VipData';
import { shopProgress } from '../../shop/shopProgress';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { interiorModes, ModePart } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { InstanceWJSLLogic } from './InstanceWJSLLogic';
import { page, popup } from '../panelKinds';

const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_WJSL,
    _class: 'InstanceWJSL',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_WJSL,
  },
  {
    name: PanelManageIdx.INSTANCE_WJELITE,
    _class: 'InstanceWJElite',
    ...popup,
    functionID: FunctionManageIdx.INSTANCE_WJELITE,
  },
);

addHandlers({
  ProtoCampaign_CampaignEndlessInfoReq: InstanceWJSLLogic.recvGetInfo,
  ProtoCampaign_CampaignEndlessRankReq: InstanceWJSLLogic.recvGetRank,
  ProtoCampaign_CampaignEndlessSweepAwayReq: InstanceWJSLLogic.recvSweepAway,
  ProtoCampaign_CampaignEndlessResetReq: InstanceWJSLLogic.recvReset,
  ProtoCampaign_CampaignEndlessGetRewardReq: InstanceWJSLLogic.recvGetBoxReward,
  ProtoCampaign_CampaignEndlessSkipPassReq: InstanceWJSLLogic.recvSkipCombat,
  ProtoCampaign_CampaignGetEndlessEliteReq: InstanceWJSLLogic.recvCampainGElessElite,
  ProtoCampaign_CampaignBuyEliteTimesReq: InstanceWJSLLogic.recvCampaignBuyElite,
  ProtoCampaign_CampaignGetEliteRewardReq: InstanceWJSLLogic.recvCampainReward,
  ProtoCampaign_CampaignEliteSweepReq: InstanceWJSLLogic.recvSweepReward,
});
addHooks({ InstanceWJSLLogic: () => InstanceWJSLLogic.inst });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_WJSL, InstanceWJSLLogic.recvArenaBattle);
offerNextBattle(BattleType.COMBAT_TYPE_FB_WJSL, {
  possible: ({ instId }) => InstanceWJSLLogic.hasNext(instId),
  // The finished battle is not passed on, so `onChallenge` has to find the next stage from the
  // trial's own state.
  start: (_battle, skips) => InstanceWJSLLogic.onChallenge(true, skips),
});
instanceEntries.set(FunctionManageIdx.INSTANCE_WJSL, {
  attemptsLeft: InstanceWJSLLogic.getResetCount,
  hasRedDot: InstanceWJSLLogic.isShowRedDot,
  requestPending: InstanceWJSLLogic.sendInitMsg,
});
// Passed as a function so that the shop gets the record of the moment, not the one at load time.
shopProgress.set(GameDataConfig.SHOP_TYPE_SSMJ, () => InstanceWJSLLogic.m_data?.maxPass ?? 0);
interiorModes.set(FBInteriorID.SSMJ, {
  purchase: BattleType.COMBAT_TYPE_WJ_ELITE,
  // Any part other than the two named ones gets the sum: 2 normal and 3 elite sweeps give 5.
  attemptsLeft(part, withPurchases) {
    if (part === ModePart.NORMAL_STAGES) return normalSweepsLeft();
    if (part === ModePart.ELITE_STAGES) return eliteSweepsLeft(withPurchases);
    return normalSweepsLeft() + eliteSweepsLeft(withPurchases);
  },
  // The entry looks itself up only when called, after `set` has stored it, so the `!` holds.
  // Purchases count here, even if no attempt is left without them.
  canSweep: (part) => interiorModes.get(FBInteriorID.SSMJ)!.attemptsLeft(part, true) > 0,
  hasProgress: (part) =>
    part === ModePart.ELITE_STAGES ? InstanceWJSLLogic.isMopupFun() : !!InstanceWJSLLogic.m_data?.maxPass,
});

/** The normal stages can be swept once up to the player's record, and again after a reset. */
function normalSweepsLeft(): number {
  const trial = InstanceWJSLLogic.m_data;
  const canSweepNow = !!trial?.canSweep;
  // However many resets are left, they add one sweep at most, and none without a record, as there
  // would be no stage to sweep. With a sweep open now, 3 resets and a record of 40, the result is
  // 1 + 1 = 2.
  const canReset = InstanceWJSLLogic.getResetCount() > 0 && !!trial?.maxPass;
  return Number(canSweepNow) + Number(canReset);
}

function eliteSweepsLeft(withPurchases: boolean): number {
  const canSweep = InstanceWJSLLogic.getCanSWeep(withPurchases);
  // Remaining attempts count for nothing while `getCanSWeep` refuses.
  return canSweep ? VipData.getSurplusValue(BattleType.COMBAT_TYPE_WJ_ELITE, withPurchases) : 0;
}

/**
 * Adds the windows registered above to the shared `PanelTypes` at compile time only.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
