/*
 * Connects the treasure hunt to the rest of the game as a side effect of being loaded; it exports
 * no values. The windows are listed by class name beside a function that imports their code, while
 * the logic class is imported directly and supplies the handlers for server replies and battle
 * results. What the instance list, the shop and the interior modes get are functions, so they read
 * the player's state when called, not at load.
 */
import { BattleType } from '../../core/BattleType';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addHandlers, addHooks, provide } from '../../core/features';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { shopProgress } from '../../shop/shopProgress';
import { addPanels } from '../../ui/framework/addPanels';
import { instanceEntries } from '../InstanceListLogic';
import { FBInteriorLogic } from '../council/FBInteriorLogic';
import { interiorModes } from '../council/interiorModes';
import { FBInteriorID } from '../council/interiorRules';
import { page, popup } from '../panelKinds';
import { InstanceXBLogic } from './InstanceXBLogic';
import { XBResultInfosData } from './XBResultInfosData';
import { XBSelectTeamData } from './XBSelectTeamData';

const { POPUPLAYER } = PanelManageLayer;
const classes = provide({ InstanceXBLogic });
/**
 * The window code is imported only when the function in the first argument runs. That is why the
 * classes appear as strings: importing them here would load them at once.
 */
const panels = addPanels(
  () => import('../panels'),
  {
    name: PanelManageIdx.INSTANCE_XB_SHOP,
    _class: 'InstanceXBShop',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_XB,
    _class: 'InstanceXB',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_XB,
  },
  {
    name: PanelManageIdx.INSTANCE_XB_TEAM,
    _class: 'InstanceXBTeam',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_XB,
  },
  {
    name: PanelManageIdx.INSTANCE_XB_SELECT_TEAM,
    _class: 'InstanceXBSelectTeam',
    ...popup,
    // A function, so each call makes a fresh record instead of sharing one object.
    record: () => new XBSelectTeamData(),
  },
  {
    name: PanelManageIdx.INSTANCE_XB_RESULT,
    _class: 'InstanceXBResult',
    ...popup,
    showsPrizes: 'last',
    record: () => new XBResultInfosData(),
  },
  {
    name: PanelManageIdx.INSTANCE_XB_HELP,
    _class: 'InstanceXBHelp',
    resName: ['FuBen', 'Common'],
    parentID: POPUPLAYER,
  },
);

addHandlers({
  ProtoCampaign_CampaignExplorationInfoReq: InstanceXBLogic.recvGetInfo,
  ProtoCampaign_CampaignExplorationFbReq: InstanceXBLogic.recvGetFBInfo,
  ProtoCampaign_CampaignExplorationNpcInfoReq: InstanceXBLogic.recvGetNpcHpInfo,
  ProtoCampaign_CampaignExplorationStepRowReq: InstanceXBLogic.recvStepRow,
  ProtoCampaign_CampaignExplorationSweepReq: InstanceXBLogic.recvSweepAway,
  ProtoCampaign_CampaignExplorationBuyPowerReq: InstanceXBLogic.recvBuyPower,
  ProtoCampaign_CampaignExplorationCreTeamReq: InstanceXBLogic.recvCreTeam,
  ProtoCampaign_CampaignExplorationGetTeamReq: InstanceXBLogic.recvGetTeamInfo,
});
addHooks({ InstanceXBLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_XUNBAO, InstanceXBLogic.recvArenaBattle);
instanceEntries.set(FunctionManageIdx.INSTANCE_XB, {
  attemptsLeft: () => InstanceXBLogic.inst.m_data?.curPower ?? 0,
  hasRedDot: InstanceXBLogic.isShowRedDot,
  requestPending: InstanceXBLogic.sendInitMsg,
});
shopProgress.set(GameDataConfig.SHOP_TYPE_XB, () => InstanceXBLogic.inst.highestRuins);
/**
 * `curPass` is one ahead of what is explored: 4 gives 3. Without data the default 1 gives 0, which
 * also makes `canSweep` and `hasProgress` false.
 */
const explored = () => (InstanceXBLogic.inst.m_data?.curPass ?? 1) - 1;
interiorModes.set(FBInteriorID.XB, {
  purchase: GameDataConfig.PURCHASE_ID_XB,
  attemptsLeft(_part, withPurchases) {
    const bought = withPurchases ? FBInteriorLogic.getSurplusBuyValue(FBInteriorID.XB) : 0;
    // The lower stage counts: if `sweptStage` gives 5 and `explored` gives 3, `sweepsOf` gets 3.
    return InstanceXBLogic.sweepsOf(Math.min(FBInteriorLogic.sweptStage(FBInteriorID.XB), explored()), bought);
  },
  sweeps: InstanceXBLogic.sweepsOf,
  canSweep: () => explored() > 0,
  hasProgress: () => explored() > 0,
  stage: explored,
});

/**
 * Types only: a class or window added to the calls above gets its type here by itself.
 */
declare module '../../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
