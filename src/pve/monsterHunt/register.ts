/*
 * Plugs the monster hunt into the shared registries when it is imported, and exports nothing
 * itself. Panels are declared with a loader function, so their code is imported only when that
 * function is called. Replies are routed by request name to their handlers. The entries for the
 * instance list and the interior modes hold functions instead of values, so each call reads the
 * current state of `InstanceGWLRLogic.inst`.
 */
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addHandlers, addHooks } from '../../core/features';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { interiorModes } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { recvRefreshDayRewardRate, hunterDayRewardResp } from './huntReward';
import { InstanceGWLRLogic } from './InstanceGWLRLogic';
import { InstanceGWLRUpgradeData } from './InstanceGWLRUpgradeData';
import { FIRST_LEVEL } from './hunterRules';
import { page, popup } from '../panelKinds';

const { POPUPLAYER } = PanelManageLayer;
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_GWLR,
    _class: 'InstanceGWLR',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_GWLR,
  },
  {
    name: PanelManageIdx.INSTANCE_GWLR_EXAM,
    _class: 'InstanceGWLRExam',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_GWLR_UPGRADE,
    _class: 'InstanceGWLRUpgrade',
    resName: ['FuBen', 'Common'],
    parentID: POPUPLAYER,
    // A factory, so no record is created at import time.
    record: () => new InstanceGWLRUpgradeData(),
  },
);

addHandlers({
  ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq: InstanceGWLRLogic.mounterHunterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq: InstanceGWLRLogic.getPlayerHunterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq: InstanceGWLRLogic.summonMonsterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq: InstanceGWLRLogic.refreshMonsterHunterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq: InstanceGWLRLogic.recvTreasureReturnMonster,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq: recvRefreshDayRewardRate,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq: hunterDayRewardResp,
});
addHooks({ InstanceGWLRLogic: () => InstanceGWLRLogic.inst });
instanceEntries.set(FunctionManageIdx.INSTANCE_GWLR, {
  attemptsLeft: () => InstanceGWLRLogic.inst.getSummonNum(),
  hasRedDot: () => InstanceGWLRLogic.inst.isShowRedPoint(),
  requestPending: () => InstanceGWLRLogic.inst.sendInitMsg(),
});
/**
 * The comparison is strict: a player still at `FIRST_LEVEL` counts as not having hunted, which
 * also rules out sweeping below.
 */
const hasHunted = () => InstanceGWLRLogic.inst.level > FIRST_LEVEL;
interiorModes.set(FBInteriorID.GWLR, {
  attemptsLeft: () => InstanceGWLRLogic.inst.getSummonNum(),
  // Needs both conditions: with 0 summons left this is false, however high the hunter level is.
  canSweep: () => hasHunted() && InstanceGWLRLogic.inst.getSummonNum() > 0,
  hasProgress: hasHunted,
  overflows: (sweeps) => InstanceGWLRLogic.inst.hunterDoesExperienceOverflow(sweeps),
});

/**
 * Exists for the type checker alone. It merges the panels declared above into the shared
 * `PanelTypes`, which is why the result of `addPanels` is kept in a constant.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
