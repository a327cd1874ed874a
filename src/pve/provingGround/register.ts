/*
 * Importing this module connects the proving grounds to the rest of the game. Server replies fill
 * the static chapter data of `InstanceJDZYLogic`, and the callbacks given to the battle, instance
 * list and council modules read that data or the remaining attempts whenever they are called.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks, provide } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { offerNextBattle } from '../../battle/nextBattles';
import { VipData } from '../../shop/vip/VipData';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { byAttempts, interiorModes } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { page } from '../panelKinds';
import { InstanceJDZYLogic } from './InstanceJDZYLogic';

const classes = provide({ InstanceJDZYLogic });
const panels = addPanels(() => import('../panels'), {
  name: PanelManageIdx.INSTANCE_JDZY,
  _class: 'InstanceJDZY',
  ...page,
  functionID: FunctionManageIdx.INSTANCE_CLASSIC,
});

// These methods are passed without their class, which works because they name `InstanceJDZYLogic`
// instead of using `this`.
addHandlers({
  ProtoCampaign_CampaignClassicInstanceInfoReq: InstanceJDZYLogic.recvInstanceJDZYGetInfo,
  ProtoCampaign_CampaignClassicSweepAwayReq: InstanceJDZYLogic.recvSweepAway,
});
addHooks({ InstanceJDZYLogic: () => InstanceJDZYLogic.inst });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_JDZY, InstanceJDZYLogic.recvArenaBattle);
offerNextBattle(BattleType.COMBAT_TYPE_FB_JDZY, {
  possible: () => !!InstanceJDZYLogic.nextSection,
  // `nextSection` is computed anew at each access, so it is tested again here: without attempts
  // left it is undefined, and no fight opens.
  start: () => InstanceJDZYLogic.nextSection && InstanceJDZYLogic.fight(InstanceJDZYLogic.nextSection),
});
instanceEntries.set(FunctionManageIdx.INSTANCE_CLASSIC, {
  attemptsLeft: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_FB_JDZY),
  hasRedDot: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_FB_JDZY) > 0,
});
interiorModes.set(
  FBInteriorID.JDZY,
  byAttempts(BattleType.COMBAT_TYPE_FB_JDZY, {
    // The id is 0 when no chapter is open today or `nMaxPassID` has no section row.
    canSweep: () => InstanceJDZYLogic.getMopUpID() > 0,
    stage: InstanceJDZYLogic.getMopUpID,
    isStageFixed: true,
  }),
);

declare module '../../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
