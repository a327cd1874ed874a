/*
 * Connects the peak duels to the rest of the game as a side effect of being imported. It registers
 * the panels, the handlers for server replies, the offer of a next battle, the entry in the
 * instance list and the callback for purchases. Apart from the panels, all of these lead to
 * `InstanceDFDJLogic`, which holds the state they share.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { addHandlers, addHooks } from '../../core/features';
import { offerNextBattle } from '../../battle/nextBattles';
import { VipLogic } from '../../shop/vip/VipLogic';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { common, page, popup } from '../panelKinds';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';
import { InstanceDFDetailData } from './InstanceDFDetailData';
import { InstanceDFRewardData } from './InstanceDFRewardData';

const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_DFDJ,
    _class: 'InstanceDF',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_DFDJ,
  },
  {
    name: PanelManageIdx.INSTANCE_DFDETAIL,
    _class: 'InstanceDFDetail',
    ...popup,
    // A function and not a finished object, so that every call gives a new record with the default
    // values.
    record: () => new InstanceDFDetailData(),
  },
  {
    name: PanelManageIdx.INSTANCE_DFREWARDS,
    _class: 'InstanceDFReward',
    ...common,
    record: () => new InstanceDFRewardData(),
  },
  {
    name: PanelManageIdx.INSTANCE_RANK,
    _class: 'InstanceDFRank',
    ...popup,
  },
);

// The shorthand makes the class name the key of the hook, so renaming the class changes the key
// too.
addHooks({ InstanceDFDJLogic });
// The methods are passed without their class, so a `this` inside them is not bound by this code.
addHandlers({
  ProtoDianFeng_DianFengGetInfoReq: InstanceDFDJLogic.recvDianFengInfo,
  ProtoDianFeng_DianFengMopUpReq: InstanceDFDJLogic.recvDianFengMopUp,
  ProtoDianFeng_DianFengTodayAwardInfoReq: InstanceDFDJLogic.recvDianFengReward,
  ProtoDianFeng_DianFengRateRefreshReq: InstanceDFDJLogic.recvGetDianFengRateFresh,
  ProtoDianFeng_DianFengDarwTodayAwardReq: InstanceDFDJLogic.recvGetDianFengAeward,
  ProtoDianFeng_DianFengRankInfoReq: InstanceDFDJLogic.recvDianFengRank,
});
offerNextBattle(BattleType.COMBAT_TYPE_FB_DFDJ, {
  possible: InstanceDFDJLogic.isNewBattle,
  start: InstanceDFDJLogic.getBattle,
});
instanceEntries.set(FunctionManageIdx.INSTANCE_DFDJ, {
  attemptsLeft: InstanceDFDJLogic.DFLeftTime,
  hasRedDot: InstanceDFDJLogic.isShowRedPoint,
  requestPending: InstanceDFDJLogic.sendInitMsg,
});
// `count` replaces the stored number and isn't added to it.
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_DFDJ, ({ count }) => (InstanceDFDJLogic.refreshTimes = count));

/**
 * Exists for the type checker only: it merges the types of the panels above into the shared
 * `PanelTypes`.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
