/*
 * Importing this module connects the mode "breaking the ranks" to the game: its panel, hooks,
 * reply handlers, battle result, list entries and purchase callback. Replies go to
 * `InstanceBZLLLogic`, which keeps them in `data`, and the entries read the number of sweeps left
 * from there.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventType } from '../../core/GameEventType';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addHandlers, addHooks } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { VipLogic } from '../../shop/vip/VipLogic';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { InstanceBZLLLogic } from './InstanceBZLLLogic';
import { interiorModes } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';

const { PANELLAYER } = PanelManageLayer;
const panels = addPanels(() => import('../panels'), {
  name: PanelManageIdx.INSTANCE_BZLL,
  _class: 'InstanceBZLL',
  resName: ['FuBen', 'Common', 'SceneSwitch'],
  parentID: PANELLAYER,
  functionID: FunctionManageIdx.INSTANCE_BZLL,
});

addHooks({ InstanceBZLLLogic });
// The methods are passed without their class. This works because they name `InstanceBZLLLogic` and
// do not use `this`.
addHandlers({
  ProtoCampaign_CampaignArmyCopyInfoReq: InstanceBZLLLogic.recvInstanceBZLLGetInfo,
  ProtoCampaign_CampaignArmyTimeCheckReq: InstanceBZLLLogic.recvInstanceBZLLGetTimes,
  ProtoCampaign_CampaignArmyCopyMopUpReq: InstanceBZLLLogic.recvInstanceBZLLMopup,
});
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_BZLL, InstanceBZLLLogic.recvBZLLChallenge);
instanceEntries.set(FunctionManageIdx.INSTANCE_BZLL, {
  // Reads the count through the class at each call, because `clearData` replaces the `data`
  // object; a kept reference would go on showing the old count.
  attemptsLeft: () => InstanceBZLLLogic.data.surplusMopUpCount,
  hasRedDot: InstanceBZLLLogic.isShowRedDot,
  requestPending: InstanceBZLLLogic.sendInitMsg,
});
interiorModes.set(FBInteriorID.BZLL, {
  attemptsLeft: () => InstanceBZLLLogic.data.surplusMopUpCount,
  canSweep: () => InstanceBZLLLogic.data.surplusMopUpCount > 0,
  hasProgress: () => true,
});
// `count` replaces the number of sweeps left and is not added to it: with 2 left and a `count` of
// 5, the result is 5.
VipLogic.onPurchase.set(
  BattleType.COMBAT_TYPE_FB_BZLL,
  ({ count }) => (InstanceBZLLLogic.data.surplusMopUpCount = count),
);

declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
  interface EventData {
    [GameEventType.INSTANCE_BZLL_MOPUP]: [rewards: string[]];
  }
}
