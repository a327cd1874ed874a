/*
 * Connects the hero trials to the rest of the game: their logic class, their panel, the replies
 * and battle results they handle, and what the instance list, the shop and the interior modes ask
 * about them. The code runs on import. The functions handed over here read the player's data only
 * when they are called, so their answers follow his progress.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks, provide } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { offerNextBattle } from '../../battle/nextBattles';
import { VipData } from '../../shop/vip/VipData';
import { shopProgress } from '../../shop/shopProgress';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { byAttempts, interiorModes } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { page } from '../panelKinds';
import { InstanceYXSLData } from './InstanceYXSLData';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';

const classes = provide({ InstanceYXSLLogic });
/**
 * The dynamic import keeps the panel code from being loaded by the registration itself.
 */
const panels = addPanels(() => import('../panels'), {
  name: PanelManageIdx.INSTANCE_YXSL,
  _class: 'InstanceYXSL',
  ...page,
  functionID: FunctionManageIdx.INSTANCE_HERO_CHAPTER,
  record: () => new InstanceYXSLData(),
});

addHandlers({
  ProtoCampaign_CampaignGetHeroTrialsInfoReq: InstanceYXSLLogic.recvYXSLInfo,
  ProtoCampaign_CampaignHeroTrialsMopupReq: InstanceYXSLLogic.recvHeroTrialsMopup,
  ProtoCampaign_CampaignAcceptHeroTrialsRewardReq: InstanceYXSLLogic.recvHeroTrialsReward,
});
addHooks({ InstanceYXSLLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_YXSL, InstanceYXSLLogic.recvArenaBattle);
offerNextBattle(BattleType.COMBAT_TYPE_FB_YXSL, {
  // After a battle in stage 105 this looks at stage 201, which must be unlocked and never won.
  possible: () => InstanceYXSLLogic.data.getCanChallengeMore(),
  start: InstanceYXSLLogic.onClickChallengeMore,
});
instanceEntries.set(FunctionManageIdx.INSTANCE_HERO_CHAPTER, {
  attemptsLeft: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_FB_YXSL),
  hasRedDot: () => InstanceYXSLLogic.data.isShowRedPointList(),
});
shopProgress.set(GameDataConfig.SHOP_TYPE_FB_YXSL, () => InstanceYXSLLogic.data.maxUnlockChapter);
interiorModes.set(
  FBInteriorID.SCDB,
  byAttempts(BattleType.COMBAT_TYPE_FB_YXSL, {
    canSweep: () => !!InstanceYXSLLogic.data.getMaxCanBatchLevel(),
    // Stage ids are chapter * 100 + place, so the highest id is the furthest stage with all stars:
    // 302 comes before 205. Without such a stage the id is 0, and `canSweep` is false.
    stage: () => InstanceYXSLLogic.data.getMaxCanBatchLevel()?.id ?? 0,
    furtherSettings: '0_0',
  }),
);

declare module '../../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
