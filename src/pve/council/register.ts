/*
 * Runs once when the module loads and connects the council to the rest of the program. It
 * registers the windows, the message handlers, the hooks and an entry with a red dot in the
 * instance list. It also adds the legion boss as one of the council's modes, whose attempts, stage
 * and teams come from the legion and VIP data each time they are asked for.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addHandlers, addHooks } from '../../core/features';
import { LegionBossData } from '../../legion/LegionBossData';
import { LegionData } from '../../legion/LegionData';
import { VipData } from '../../shop/vip/VipData';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { bossTeams } from '../bossTeams';
import { FBInteriorCardSetParam } from './FBInteriorCardSetParam';
import { FBInteriorLogic } from './FBInteriorLogic';
import { byAttempts, interiorModes } from './interiorModes';
import { FBInteriorID } from './interiorRules';
import { recvPlayerInteriorMopupReq } from './interiorSweeps';

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * Shared by the three popups; the main window sits on the panel layer instead and is tied to a
 * function ID.
 */
const council = { resName: ['ImperialHouse', 'Common', 'Head'], parentID: POPUPLAYER };
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.FB_INTERIOR,
    _class: 'FBInterior',
    resName: ['ImperialHouse', 'Common', 'Head'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.INTERIOR,
  },
  {
    name: PanelManageIdx.FB_INTERIOR_CARD_SET,
    _class: 'FBInteriorCardSet',
    ...council,
    record: () => new FBInteriorCardSetParam(),
  },
  {
    name: PanelManageIdx.FB_INTERIOR_CHALLENGE,
    _class: 'FBInteriorChallenge',
    ...council,
  },
  {
    name: PanelManageIdx.FB_INTERIOR_XB,
    _class: 'FBInteriorXB',
    ...council,
  },
);

addHandlers({
  ProtoPlayer_PlayerGetInteriorInfoReq: FBInteriorLogic.recvPlayerGetInteriorInfoReq,
  ProtoPlayer_PlayerInteriorMopupReq: recvPlayerInteriorMopupReq,
});
addHooks({ FBInteriorLogic });
instanceEntries.set(FunctionManageIdx.INTERIOR, { hasRedDot: FBInteriorLogic.isShowRedDot });
/**
 * Evaluated at each call, since the player may join or leave a legion. Without a legion,
 * `canKillBoss` is not called.
 */
const canHuntBoss = () => LegionData.isHaveLegion() && LegionBossData.canKillBoss();
interiorModes.set(
  FBInteriorID.JTSL,
  byAttempts(BattleType.COMBAT_TYPE_LEGION_BOSS, {
    // A player without a legion has 0 attempts, whatever the VIP data counts.
    attemptsLeft: (_part, withPurchases) =>
      LegionData.isHaveLegion() ? VipData.getSurplusValue(BattleType.COMBAT_TYPE_LEGION_BOSS, withPurchases) : 0,
    canSweep: canHuntBoss,
    // The stage is 0 while there is no boss info.
    stage: () => LegionBossData.BossMainInfo?.instId ?? 0,
    isStageFixed: true,
    teams: bossTeams,
  }),
);

/**
 * Merges the types of the windows above into `PanelTypes`, so a window added to that call needs no
 * edit here.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
