/*
 * Connects the expedition to the rest of the program by filling shared registries when the module
 * loads. Server replies and battle results go to `InstanceYXYZLogic`, whose `data` then answers
 * the questions of the instance list, the war council and the offer of a next battle. Its methods
 * are passed unbound, which works because they name the class instead of using `this`.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { offerNextBattle } from '../../battle/nextBattles';
import { VipLogic } from '../../shop/vip/VipLogic';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { interiorModes, ModePart } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { InstanceYXYZLogic } from './InstanceYXYZLogic';
import { page, popup } from '../panelKinds';

const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_YXYZ,
    _class: 'InstanceYXYZ',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_YXYZ,
  },
  {
    name: PanelManageIdx.INSTANCE_YXYZ_SHOP,
    _class: 'InstanceYXYZShop',
    ...popup,
  },
);

addHooks({ InstanceYXYZLogic });
addHandlers({
  ProtoCampaign_CampaignHeroExpeditionInfoReq: InstanceYXYZLogic.recvYXYZInfo,
  ProtoCampaign_CampaignExpeditionPassRewardReq: InstanceYXYZLogic.recvCampaignExpeditionPassRewardResp,
  ProtoCampaign_CampaignExpeditionSweepAwayReq: InstanceYXYZLogic.recvExpeditionSweepAway,
});
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_YXYZ, InstanceYXYZLogic.sendYXYZInfo);
offerNextBattle(BattleType.COMBAT_TYPE_FB_YXYZ, {
  possible: () => !InstanceYXYZLogic.data.isAllPass,
  start: InstanceYXYZLogic.fight,
});
// The callbacks read `data` anew on each call, because `clearData` replaces the object.
instanceEntries.set(FunctionManageIdx.INSTANCE_YXYZ, {
  attemptsLeft: () => InstanceYXYZLogic.data.resetsLeft,
  hasRedDot: () => InstanceYXYZLogic.data.isShowRedP(),
  requestPending: InstanceYXYZLogic.sendInitMsg,
});
interiorModes.set(FBInteriorID.YXYZ, {
  attemptsLeft() {
    const { data } = InstanceYXYZLogic;
    // Adds one if `isCanBatch()` holds now, and one more if a reset is left and the check also
    // holds for `resetsLeft`. With both true the result is 1 + 1 = 2.
    return Number(data.isCanBatch()) + Number(data.resetsLeft > 0 && data.isCanBatch(data.resetsLeft));
  },
  // The entry is looked up at the time of the call, when `set` has already stored it.
  canSweep: () => interiorModes.get(FBInteriorID.YXYZ)!.attemptsLeft(ModePart.ALL, false) > 0,
  hasProgress: () => InstanceYXYZLogic.data.maxPass >= 0,
});
// The count from the purchase replaces the old one; it is not added to it.
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_YXYZ, ({ count }) => (InstanceYXYZLogic.data.resetCount = count));

declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
