/*
 * Connects the Pantheon, God of War and the city officer battle to the core when it is imported.
 * Server replies go to the logic class of their contest, and the windows are listed with the layer
 * and game feature that they belong to. Everything runs at module level. The results of `provide`
 * and `addPanels` are kept because the type declarations at the end are derived from them.
 */
import { addHandlers, addHooks, provide } from '../core/features';
import type { GameEventType } from '../core/GameEventType';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { GodOfWarData } from './godOfWar/GodOfWarData';
import { GodOfWarLogic } from './godOfWar/GodOfWarLogic';
import { GodOfWarSettlementData } from './godOfWar/GodOfWarSettlementData';
import { PantheonArrangmentData, PantheonMainData } from './panelData';
import { PantheonData } from './pantheon/PantheonData';
import { PantheonLogic } from './pantheon/PantheonLogic';
import { WMapCityOfficerBattleData } from './offices/WMapCityOfficerBattleData';

/**
 * The class is handed over, not its instance: `GodOfWarData.clearData` drops the instance and the
 * next read of `inst` makes a new one, so a stored instance would go stale.
 */
const classes = provide({ GodOfWarData, GodOfWarLogic });

// `ProtoTemple` messages belong to the Pantheon, `ProtoClash` messages to God of War.
addHandlers({
  ProtoTemple_TempleGetTempleSeasonInfoReq: PantheonLogic.recvGetTempleSeasonInfo,
  ProtoTemple_TempleGetTempleBaseInfoReq: PantheonLogic.recvGetTempleBaseInfo,
  ProtoTemple_TempleEmbattleReq: PantheonLogic.recvEmbattle,
  ProtoTemple_TempleMatchBattleTeamReq: PantheonLogic.recvMatchBattleTeam,
  ProtoTemple_TempleBattleReq: PantheonLogic.recvBattleReq,
  ProtoTemple_TempleGetTempleRankInfoReq: PantheonLogic.recvGetTempleRankInfo,
  ProtoTemple_TempleGetTempleEmbattleInfoReq: PantheonLogic.recvGetTempleEmbattleInfo,
  ProtoTemple_TempleWorshipReq: PantheonLogic.recvWorship,
  ProtoClash_ClashGetBaseInfoReq: GodOfWarLogic.recvGetGodOfWarInfo,
  ProtoClash_ClashGetClashReportInfoReq: GodOfWarLogic.recvClashGetClashReportInfoResp,
  ProtoClash_ClashEmbattleReq: GodOfWarLogic.recvClashEmbattleResp,
  ProtoClash_ClashMatchPlayerReq: GodOfWarLogic.recvClashMatchPlayerResp,
  ProtoClash_ClashBattleReq: GodOfWarLogic.recvClashBattleResp,
  ProtoClash_ClashGetRewardReq: GodOfWarLogic.recvGetRewards,
});
// The function looks up `PantheonData.inst` at each call instead of holding on to one object from
// the import.
addHooks({ PantheonLogic, PantheonData: () => PantheonData.inst, GodOfWarLogic });

const { PANELLAYER } = PanelManageLayer;
const resName = ['Arena', 'Common'];
const temples = { resName, parentID: PANELLAYER, functionID: FunctionManageIdx.HOME_PANTHEON };
/**
 * The report and the settlement of God of War do not spread these options, so they carry no
 * `functionID`; the settlement also has a different parent layer.
 */
const matches = { resName, parentID: PANELLAYER, functionID: FunctionManageIdx.HOME_GODOFWAR };
const panels = addPanels(
  () => import('./contestPanels'),
  { name: P.PANTHEON_MAIN, _class: 'PantheonMain', ...temples, record: () => new PantheonMainData() },
  { name: P.PANTHEON_INSIDE, _class: 'PantheonInside', ...temples },
  { name: P.PANTHEON_ARRANGMENT, _class: 'PantheonArrangment', ...temples, record: () => new PantheonArrangmentData() },
  { name: P.PANTHEON_RANK, _class: 'PantheonRank', ...temples },
  { name: P.PANTHEON_TIPS, _class: 'PantheonTips', ...temples },
  { name: P.GODOFWAR, _class: 'GodofWar', ...matches },
  { name: P.GODOFWAR_MATCHING, _class: 'GodOfWarMatching', ...matches },
  { name: P.GODOFWAR_MATCHEND, _class: 'GodOfWarMatchEnd', ...matches },
  { name: P.GODOFWAR_REWARDS, _class: 'GodOfWarRewards', ...matches },
  { name: P.GODOFWAR_GRADESPREVIEW, _class: 'GodOfWarGradesPreview', ...matches },
  { name: P.GODOFWAR_REPORT, _class: 'GodOfWarReport', resName, parentID: PANELLAYER },
  {
    name: P.MAP_CITY_OFFICER_BATTLE,
    _class: 'WMapCityOfficerBattle',
    resName,
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.MAP_OFFICER,
    // Each call makes a new object, so this table holds no data that two calls could share.
    record: () => new WMapCityOfficerBattleData(),
  },
  {
    name: P.GODOFWAR_SETTLEMENT,
    _class: 'GodOfWarSettlement',
    resName,
    parentID: PanelManageLayer.POPUPLAYER,
    record: () => new GodOfWarSettlementData(),
  },
);

/**
 * These interfaces merge with those in `features` and leave no code at run time, which is why
 * `GameEventType` can be a type-only import.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
  interface EventData {
    /**
     * Both values are numbers, so the compiler does not notice when a sender or listener swaps
     * them.
     */
    [GameEventType.GODOFWAR_CHANGE_GROUP]: [from: number, to: number];
    /** Uids of the new heroes by place, and the index of their team. */
    [GameEventType.GODOFWAR_SAVE_HERO]: [uids: number[], team: number];
  }
}
