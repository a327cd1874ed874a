/*
 * Connects the arena to the core when it is imported: server replies and battle results of type
 * `COMBAT_TYPE_JJC` go to `ArenaLogic`, and the windows are listed under their panel ids.
 * Everything runs at module level and nothing is exported, so the import itself does the work. The
 * type declaration at the end is derived from the same list of windows.
 */
import { CampaginLogic } from '../../battle/CampaginLogic';
import { BattleType } from '../../core/BattleType';
import { addHandlers, addHooks } from '../../core/features';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { PanelManageLayer } from '../../core/PanelManageLayer';
import { addPanels } from '../../ui/framework/addPanels';
import { ArenaData } from './ArenaData';
import { ArenaLogic } from './ArenaLogic';
import { ArenaReportData } from './ArenaReportData';
import { ArenaDFReportData, ArenaMainData } from '../panelData';

// The methods are passed without their class, so a handler that uses `this` cannot count on it
// being `ArenaLogic`.
addHandlers({
  ProtoCampaign_CampaignArenaInfoReq: ArenaLogic.recvArenaInfo,
  ProtoCampaign_CampaignArenaRankingsReq: ArenaLogic.recvRank,
  ProtoCampaign_CampaignArenaUpgradeRankReq: ArenaLogic.recvUpgradeStage,
  ProtoCampaign_CampaignRankingInfoReq: ArenaLogic.recvArenaRank,
  ProtoCampaign_CampaignRefreshHeroReq: ArenaLogic.recvFreshList,
  ProtoCampaign_CampaignWarReportReq: ArenaLogic.recvReport,
  ProtoCampaign_CampaignArenaDefeatReq: ArenaLogic.recvArenaDefeatResp,
  ProtoCampaign_CampaignPeakWarReportReq: ArenaLogic.recvCampaignDFReport,
  ProtoCampaign_CampaignRefreshPlayerReq: ArenaLogic.RecvSinglePlayer,
  ProtoCampaign_CampaignArenaSweepReq: ArenaLogic.RecvCampaignArenaSweep,
});
// `inst` is read when the function is called, not during the import, so each call gets the object
// that is current then.
addHooks({ ArenaLogic, ArenaData: () => ArenaData.inst });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_JJC, ArenaLogic.recvArenaBattle);

const { PANELLAYER } = PanelManageLayer;
const resName = ['Arena', 'Common'];
const functionID = FunctionManageIdx.HOME_ARENA;
/**
 * The dynamic import starts only when this function is called, so listing the windows here does
 * not load their code.
 */
const panels = addPanels(
  () => import('./arenaPanels'),
  { name: P.SPORTS_INFO, _class: 'SportsInfo', resName, parentID: PANELLAYER },
  {
    name: P.ARENA_DLG,
    _class: 'ArenaMain',
    resName,
    parentID: PANELLAYER,
    functionID,
    record: () => new ArenaMainData(),
  },
  { name: P.ARENA_RANK, _class: 'ArenaRank', resName, parentID: PANELLAYER, functionID },
  { name: P.ARENA_SHOP, _class: 'ArenaShop', resName, parentID: PANELLAYER, functionID },
  { name: P.ARENA_REPORT, _class: 'ArenaReport', resName, parentID: PANELLAYER, record: () => new ArenaReportData() },
  {
    name: P.ARENA_DF_REPORT,
    _class: 'ArenaDFReport',
    resName,
    parentID: PANELLAYER,
    record: () => new ArenaDFReportData(),
  },
  { name: P.ARENA_LAYER, _class: 'ArenaLayer', resName, parentID: PANELLAYER },
);

/**
 * Exists for the compiler only. A panel added to the list above gets into `PanelTypes` without a
 * change here.
 */
declare module '../../core/features' {
  interface PanelTypes extends TypesOf<typeof panels> {}
}
