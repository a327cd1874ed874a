/*
 * Connects the court to the rest of the program while the module loads: the calls at the top level
 * run once on import, and nothing has to be called afterwards. They hand over the court's classes,
 * the functions that take replies to its requests, its hooks and the descriptions of its windows.
 * The types at the end are derived from the results of two of these calls, so the lists of classes
 * and windows are kept in one place only.
 */
import { ComPublicData } from '../core/ComPublicData';
import { addHandlers, addHooks, provide } from '../core/features';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import type { Reply } from '../proto/Proto';
import { addPanels } from '../ui/framework/addPanels';
import { CommonMinisterFilterParam } from './CommonMinisterFilterParam';
import { DynastyLogic } from './DynastyLogic';
import { MinisterLogic } from './MinisterLogic';
import {
  CommonMinisterParam,
  MinisterPowerUpgradeData,
  PalaceTreasureSmallMapData,
  PalaceTreasureTipsData,
  PalaceVisitData,
  UseBuffParam,
} from './palace/records';
import { PalaceData } from './PalaceData';
import { PalaceLogic } from './PalaceLogic';
import {
  recvGetBaseFactionKingTreasureInfo,
  recvGetFactionKingTreasureInfo,
  recvRefreshTreasureQuality,
  recvTreasureActivityEndInfo,
  recveGetFactionKingTreasureEventLog,
  recveOpenFactionKingTreasure,
  recveRefreshTreasureArea,
} from './treasureRequests';
import { recvGetHistory, recvGetWorship, recvWorship } from './respectRequests';

/**
 * The result is kept only for its type: `FeatureClasses` below reads it with `typeof`, so a class
 * added here is typed there too.
 */
const classes = provide({ DynastyLogic, MinisterLogic, PalaceData, PalaceLogic });

// The keys are names of requests, in the same form that `Reply<…>` takes below. The functions are
// passed as plain references, detached from their class, so a handler that relies on `this` does
// not get it from this table.
addHandlers({
  ProtoFactionKing_FactionKingGetFactionsInfoReq: DynastyLogic.recvGetFactionsInfoReq,
  ProtoFactionKing_FactionKingHistoryInfoReq: DynastyLogic.recvGetHistoryInfoReq,
  ProtoMinister_MinisterGetInfoReq: MinisterLogic.recvGetInfo,
  ProtoMinister_MinisterSetReq: MinisterLogic.recvSetInfo,
  ProtoMinister_MinisterChangeRecReq: MinisterLogic.recvChangeRecInfo,
  ProtoMinister_MinisterGetWorshipReq: recvGetWorship,
  ProtoMinister_MinisterGetHistoryReq: recvGetHistory,
  ProtoMinister_MinisterWorshipReq: recvWorship,
  ProtoMinister_MinisterPowerUpgradeReq: PalaceLogic.recveGetMinisterPowerUp,
  ProtoMinister_MinisterPowerActivateReq: PalaceLogic.recveGetMinisterPowerActivate,
  ProtoCityPos_CityPosKingGiftReq: PalaceLogic.recveCityPosKingGift,
  ProtoFactionKingTreasure_FactionKingTreasureGetBaseFactionKingTreasureInfoReq: recvGetBaseFactionKingTreasureInfo,
  ProtoFactionKingTreasure_FactionKingTreasureActivityEndReq: recvTreasureActivityEndInfo,
  ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureInfoReq: recvGetFactionKingTreasureInfo,
  ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureQualityReq: recvRefreshTreasureQuality,
  ProtoFactionKingTreasure_FactionKingTreasureRefreshTreasureAreaReq: recveRefreshTreasureArea,
  ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq: recveOpenFactionKingTreasure,
  ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq: recveGetFactionKingTreasureEventLog,
});
// The first three hooks are functions, so `inst` is read when a hook is called and not while this
// module loads. `PalaceLogic` is handed over as the class itself.
addHooks({
  DynastyLogic: () => DynastyLogic.inst,
  MinisterLogic: () => MinisterLogic.inst,
  PalaceData: () => PalaceData.inst,
  PalaceLogic,
});

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * Entries that use the shorthand `resName` all refer to this one array, so changing it in place
 * for one window could change the others. Windows that need another set write their own list.
 */
const resName = ['Palace', 'Common', 'Head'];

/**
 * The windows are named by strings and `./panels` is imported inside a function, so this module
 * does not load their code itself.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.COMMON_MINISTER_FILTER,
    _class: 'CommonMinisterFilter',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    // `record` is a function, so no record is made at load, and each call gives a new one. Windows
    // with the same record class therefore need not share state.
    record: () => new CommonMinisterFilterParam(),
  },
  {
    name: PanelManageIdx.COMMON_MINISTER,
    _class: 'CommonMinister',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    // Starts with `playerUID` 0, which means that nobody has been chosen yet.
    record: () => new CommonMinisterParam(),
  },
  { name: PanelManageIdx.PALACE_MAIN, _class: 'PalaceMain', resName, parentID: PANELLAYER },
  { name: PanelManageIdx.PALACE_VISIT, _class: 'PalaceVisit', resName, parentID: PANELLAYER },
  { name: PanelManageIdx.PALACE_VISIT_COMMAND, _class: 'PalaceVisitCommand', resName, parentID: POPUPLAYER },
  { name: PanelManageIdx.PALACE_VISIT_INPUT, _class: 'PalaceVisitInput', resName, parentID: POPUPLAYER },
  { name: PanelManageIdx.PALACE_VISIT_INPUT_LIST, _class: 'PalaceVisitInputList', resName, parentID: POPUPLAYER },
  {
    name: PanelManageIdx.PALACE_KING_LOG,
    _class: 'PalaceKingLog',
    resName,
    parentID: POPUPLAYER,
    // `isResp` starts as false and `reset` makes it false again, so a reply to an earlier request
    // does not count for the next opening.
    record: () => new PalaceVisitData(),
  },
  { name: PanelManageIdx.PALACE_VISIT_GT_POP, _class: 'PalaceVisitGTPop', resName, parentID: POPUPLAYER },
  {
    name: PanelManageIdx.CANONIZATION_WND,
    _class: 'CanonizationWnd',
    resName,
    parentID: POPUPLAYER,
    // The base class is enough here, as this window adds no fields of its own to the record.
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.COMMON_USE_BUFF,
    _class: 'ComUseBuff',
    resName,
    parentID: POPUPLAYER,
    // `endTime` in this record is in milliseconds, while the palace's reminders reckon in seconds.
    // Convert before comparing the two.
    record: () => new UseBuffParam(),
  },
  {
    name: PanelManageIdx.PALACE_MINSTER_INFORMATION,
    _class: 'PalaceMinsterInforation',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.PALACE_MINSTER_INFORMATION_DETAIL,
    _class: 'PalaceMinsterInforationDetail',
    resName,
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.PALACE_MINSTER_INFORMATION_STARUP,
    _class: 'PalaceMinsterInforationStarUp',
    resName,
    parentID: PANELLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.PALACE_MINSTER_INFORMATION_RESULT,
    _class: 'PalaceMinsterInforationResult',
    resName,
    parentID: POPUPLAYER,
    // Both fields are ids of power levels, not counts from 1. For post 3, `firstPower` gives 100 *
    // 3 + 1 = 301, so a rise from the first level to the second has `lId` 301 and `nId` 302.
    record: () => new MinisterPowerUpgradeData(),
  },
  {
    name: PanelManageIdx.PALACE_PRIVILEGE,
    _class: 'PalacePrivilege',
    resName,
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.PALACE_PRIVILEGE,
    record: () => new PalaceVisitData(),
  },
  {
    name: PanelManageIdx.PALACE_TREASURE,
    _class: 'PalaceTreasure',
    resName,
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.PALACE_TREASURE,
    record: () => new PalaceVisitData(),
  },
  {
    name: PanelManageIdx.PALACE_TREASURE_LOG,
    _class: 'PalaceTreasureLog',
    resName,
    parentID: POPUPLAYER,
    record: () => new PalaceVisitData(),
  },
  {
    name: PanelManageIdx.PALACE_TREASURE_SMALLMAP,
    _class: 'PalaceTreasureSmallMap',
    resName: ['Resource', 'Common'],
    parentID: POPUPLAYER,
    // Both fields start as empty strings, so there are no places to read until the record has been
    // filled.
    record: () => new PalaceTreasureSmallMapData(),
  },
  {
    name: PanelManageIdx.PALACE_TREASURE_TIPE,
    _class: 'PalaceTreasureTips',
    resName,
    parentID: POPUPLAYER,
    record: () => new PalaceTreasureTipsData(),
  },
  {
    name: PanelManageIdx.DYNASTY_RANKING,
    _class: 'DynastyRanking',
    resName: ['AcEvent', 'Common'],
    parentID: POPUPLAYER,
    record: () => new ComPublicData(),
  },
  {
    name: PanelManageIdx.DYNASTY_RANKING_REWARD,
    _class: 'DynastyRankingReward',
    resName: ['AcEvent', 'Common'],
    parentID: POPUPLAYER,
    record: () => new ComPublicData(),
  },
  { name: PanelManageIdx.MINISTER_ACTIVITE_WND, _class: 'MinisterActiviteWnd', resName, parentID: POPUPLAYER },
);

/**
 * Merges with the interfaces that `features` declares and exists for the type checker only.
 * `classes` and `panels` must stay constants in this module, because `typeof` reads their types.
 */
declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
  // A tuple lists the arguments of an event. The argument here is optional, so a listener must
  // cope with an undefined `reply` before it reads any field.
  interface EventData {
    /** Reply to raising the level of a power; missing when the king has activated the powers. */
    [GameEventType.PALACE_MINISTER_UPSTAR]: [reply?: Reply<'ProtoMinister_MinisterPowerUpgradeReq'>];
  }
}
