/*
 * Connects the legion feature to the rest of the game when this module is loaded. Server replies
 * are routed to `LegionLogic` and `LegionBossLogic`, the boss fight is offered as a next battle,
 * and the panels are described by name, layer and data record. The data and logic classes are
 * imported statically, while the panels and the extra pages sit behind dynamic imports, so their
 * code is fetched only when a loader runs. The type declarations at the end derive from the values
 * registered above them, which keeps both in step.
 */
import { offerNextBattle } from '../battle/nextBattles';
import { BattleType } from '../core/BattleType';
import { addHandlers, addHooks, provide } from '../core/features';
import type { GameEventType } from '../core/GameEventType';
import type { Messages } from '../generated/proto/messages';
import type { Reply } from '../proto/Proto';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPages, addPanels } from '../ui/framework/addPanels';
import { LegionBossParam, LegionBossRankData, LegionBossRankTipsData } from './boss/bossRecords';
import type { LEGION_CITY_WAR_TAB } from './citywar/LEGION_CITY_WAR_TAB';
import { LeginJobInfoData } from './LeginJobInfoData';
import { LegionTFAnswerData } from './crusade/LegionTFAnswerData';
import { LegionInfoParam } from './LegionInfoParam';
import { LegionJoinData } from './LegionJoinData';
import { LegionListUIData } from './LegionListUIData';
import { LegionSkillLevelupData } from './LegionSkillLevelupData';
import { LegionBossData } from './LegionBossData';
import { LegionBossLogic } from './LegionBossLogic';
import { LegionData } from './LegionData';
import { LegionCityDispatchData, LegionCityOperateData, LegionMapHarvestInfoData } from './territory/territoryRecords';
import { LegionMissionSeeRewardParam } from './missions/missionRecords';
import type { LegionListData } from './LegionListData';
import { LegionLogic } from './LegionLogic';

/**
 * The result is kept for its type alone: `FeatureClasses` below reads it with `typeof`. A class
 * added to this object therefore becomes known to the type system without a second entry.
 */
const classes = provide({ LegionData });

// Maps the name of a request to the function that takes its reply. Keys must match the names in
// `Proto.API` letter for letter, `FactionGetPerstigeRankReq` included. The functions are passed as
// bare references, so a handler must not count on `this` being its class. Two pairs share a
// handler because their replies are treated alike: the two gift requests ending in `GiftNewReq`
// and `GiftNewInfoReq`, and the loading and refreshing of personal missions, where either reply
// replaces the whole mission record.
addHandlers({
  ProtoFaction_FactionGetFactionSimpleInfoReq: LegionLogic.recvGetAllLegionInfo,
  ProtoFaction_FactionGetMaxPowerFactionLeaderReq: LegionLogic.recvGetMaxPowerFactionLeader,
  ProtoFaction_FactionGetInfoReq: LegionLogic.recvGetInfo,
  ProtoFaction_FactionCreateReq: LegionLogic.recvCreate,
  ProtoFaction_FactionShowJoinInfoReq: LegionLogic.recvShowJoinInfo,
  ProtoFaction_FactionGetListReq: LegionLogic.recvGetLegionList,
  ProtoFaction_FactionJoinReq: LegionLogic.recvJoin,
  ProtoFaction_FactionGetApplyListReq: LegionLogic.recvGetApplyList,
  ProtoFaction_FactionSetLimitReq: LegionLogic.recvLimit,
  ProtoFaction_FactionGetMemberReq: LegionLogic.recvGetMember,
  ProtoFaction_FactionExitReq: LegionLogic.recvExit,
  ProtoFaction_FactionKickFactionMemberReq: LegionLogic.recvKickOut,

  ProtoFaction_FactionImpeachReq: LegionLogic.recvImpeach,
  ProtoFaction_FactionChangeJobReq: LegionLogic.recvChangeJob,
  ProtoFaction_FactionGetJobSalaryReq: LegionLogic.recvGetJobSalary,
  ProtoFaction_FactionRecruitReq: LegionLogic.recvResetRecruit,

  ProtoFaction_FactionInteriorInfoReq: LegionLogic.recvInteriorInfo,
  ProtoFaction_FactionInteriorGiftReq: LegionLogic.recvInteriorGift,
  ProtoFaction_FactionInteriorGiftUpdateReq: LegionLogic.recvInteriorGiftUpdate,
  ProtoFaction_FactionGiftNewReq: LegionLogic.recvActivetGetGiftNewInfo,
  ProtoFaction_FactionGiftNewInfoReq: LegionLogic.recvActivetGetGiftNewInfo,
  ProtoFaction_FactionGetGiftNewReq: LegionLogic.recvActivetGetGiftNew,
  ProtoFaction_FactionGetHelpInfoReq: LegionLogic.recvGetInteriorHelpInfo,
  ProtoFaction_FactionHelpReq: LegionLogic.recvInteriorHelp,
  ProtoFaction_FactionHelpTipReq: LegionLogic.recvLegionHelpTip,
  ProtoFaction_FactionSetNoticeReq: LegionLogic.recvInteriorNotice,
  ProtoFaction_FactionRenameReq: LegionLogic.recvInteriorRename,
  // The next two replies need no handling: the server sends the updated legion before them.
  ProtoFaction_FactionSetFlagReq: () => {},
  ProtoFaction_FactionChangeJobGetTypeReq: () => {},
  ProtoFaction_FactionSetSkillStateReq: LegionLogic.recvSetSkillState,
  ProtoFaction_FactionDonateSkillReq: LegionLogic.recvSkillDonate,
  ProtoFaction_FactionGetSkillLogReq: LegionLogic.recvGetSkillLog,
  ProtoFaction_FactionUseDayBuffReq: LegionLogic.recvFactionUseDayBuff,
  ProtoFaction_FactionManualUpgradeReq: LegionLogic.recvFactionUpLv,
  ProtoFaction_FactionGetLvMissionReq: LegionLogic.recvGetFactionLvMission,

  ProtoFaction_FactionGetBarracksArmyReq: LegionLogic.recvGetBarracksArmy,
  ProtoFaction_FactionGetBarracksLimitHeroReq: LegionLogic.recvGetBarracksLimitHero,
  ProtoFaction_FactionBarracksDeleteReq: LegionLogic.recvBarracksDelete,
  ProtoFaction_FactionAdjustArmyReq: LegionLogic.recvAdjustArmy,
  ProtoFaction_FactionGetDispatchInfoReq: LegionLogic.recvGetDispatchInfo,
  ProtoFaction_FactionDeclareWarReq: LegionLogic.recvDeclareWar,
  ProtoFaction_FactionFireOnCityReq: LegionLogic.recvFire,
  ProtoFaction_FactionGiveUpCityReq: LegionLogic.recvGiveUp,
  ProtoFaction_FactionSetMainCityReq: LegionLogic.recvSetMainCity,
  ProtoFaction_FactionHarvestReq: LegionLogic.recvHarvest,
  ProtoFaction_FactionGetSpecialtyBoxReq: LegionLogic.recvGetSpecialtyBox,

  ProtoFaction_FactionDailyMissionReq: LegionLogic.recvDailyMission,
  ProtoFaction_FactionGetFactionMissionReq: LegionLogic.recvGetFactionMission,
  ProtoFaction_FactionGetPublicMissionReq: LegionLogic.recvGetPublicMission,
  ProtoFaction_FactionDoubleRewardReq: LegionLogic.recvDoubleReward,
  ProtoFaction_FactionGetPersonMissionInfoReq: LegionLogic.recvGetPersonMissionInfo,
  ProtoFaction_FactionRefreshPersonMissionReq: LegionLogic.recvGetPersonMissionInfo,
  ProtoFaction_FactionDispatchMissionReq: LegionLogic.recvDispatcherMission,
  ProtoFaction_FactionGetPersonRewardReq: LegionLogic.recvGetPersonReward,
  ProtoFaction_FactionGetPersonWeekRewardReq: LegionLogic.recvGetPersonWeekReward,
  ProtoFaction_FactionGetPrestigeInfoReq: LegionLogic.recvGetPrestigeInfo,
  ProtoFaction_FactionGetPrestigeRewardReq: LegionLogic.recvGetPrestigeReward,
  ProtoFaction_FactionGetPerstigeRankReq: LegionLogic.recvGetPrestigeRank,
  ProtoFaction_FactionTaskGetCityWarReq: LegionLogic.recvTaskGetCityWar,
  ProtoFaction_FactionTaskCityWarRewardReq: LegionLogic.recvTaskReceiveCityWarReward,
  ProtoFaction_FactionTaskGetRaceRankReq: LegionLogic.recvTaskGetRaceRank,
  ProtoFaction_FactionTaskRaceRewardReq: LegionLogic.recvTaskReceiveRaceReward,
  ProtoFaction_FactionTurntableInfoReq: LegionLogic.recvGetCityWarZPInfo,
  ProtoFaction_FactionTurntableAwardsReq: LegionLogic.recvGetCityWarZPGetReward,

  ProtoFactionBoss_FactionBossGetMainInfoReq: LegionBossLogic.recvFactionBossGetMainInfo,
  ProtoFactionBoss_FactionBossValidBattleReq: LegionBossLogic.recvValidBattle,
  ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq: LegionBossLogic.recvFactionBossGetFactionBossRankInfo,
  ProtoFactionBoss_FactionBossGetInjuryRankInfoReq: LegionBossLogic.recvFactionBossGetInjuryRankInfo,
  ProtoFactionBoss_FactionBossDrawRewardReq: LegionBossLogic.recvFactionBossDrawReward,
  ProtoFactionBoss_FactionBossExitInterfaceReq: LegionBossLogic.recvExitInterface,

  ProtoFactionCrusadeCity_CrusadeGetCityInfoReq: LegionLogic.recvFactionCrusadeCityGetCrusadeCityInfo,
  ProtoFactionCrusadeCity_CrusadeCreateReq: LegionLogic.recvFactionCrusadeCityCreateCrusadeInfo,
  ProtoFactionCrusadeCity_CrusadeUpdateReq: LegionLogic.recvFactionCrusadeCityUpdateCrusadeCityInfo,
  ProtoFactionCrusadeCity_CrusadeGetDetailReq: LegionLogic.recvFactionCrusadeCityGetResponseCrusadeDetailedInfo,
});
// `LegionLogic` and `LegionData` are handed over as classes, the two boss entries as functions
// that return an instance. Code that uses these hooks has to respect that difference.
addHooks({
  LegionLogic,
  LegionData,
  // Reading `inst` inside a function delays it until the hook is called, so registering does not
  // touch the instance while modules are still loading.
  LegionBossData: () => LegionBossData.inst,
  LegionBossLogic: () => LegionBossLogic.inst,
});
offerNextBattle(BattleType.COMBAT_TYPE_LEGION_BOSS, {
  possible: LegionBossData.isCanAttack,
  // The arrow function keeps `LegionBossLogic` as `this` inside `attack` and drops whatever
  // arguments the caller passes. `possible` above is a bare reference and has neither effect.
  start: () => LegionBossLogic.attack(),
});

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
/**
 * Resource names shared by reference among all presets below, so the array must not be changed in
 * place. A panel that needs more builds a new one after the spread, where the later property wins:
 * `LEGION_BAOKU` ends up with Legion, Map, Common, Head and Shop.
 */
const resName = ['Legion', 'Map', 'Common', 'Head'];
/**
 * Inside this module, `window` means this preset and not the browser's global object.
 */
const window = { resName, parentID: PANELLAYER };
const popup = { resName, parentID: POPUPLAYER };
/**
 * Popups with the `isLegion` flag. Panels that a player without a legion needs, such as the list,
 * the creation dialog and the join details, use plain `popup` instead. `LEGION_MISSION` and
 * `LEGION_TASK_RACE` set the flag by hand because they lie on the panel layer.
 */
const ofMembers = { ...popup, isLegion: true };

/**
 * All these panels share one loader, so the first one needed brings in the code of the others and
 * also fills `legionPages`. `_class` is looked up among the exports of that module, hence renaming
 * a class means changing both places. In each entry the preset is spread before the panel's own
 * properties, which can then override it. The result is kept for `PanelTypes` below.
 */
const panels = addPanels(
  () => import('./panels'),
  { name: P.LEGION_JOIN, _class: 'Legion', ...window, record: () => new LegionJoinData(), functionID: F.LEGION },
  { name: P.LEGION_LIST_WND, _class: 'LegionList', ...popup, record: () => new LegionListUIData() },
  { name: P.LEGION_CREATE_WND, _class: 'LegionCreate', ...popup },
  { name: P.LEGION_JOIN_DETAIL, _class: 'LegionJoinDetails', ...popup },
  { name: P.LEGION_JOIN_TIP, _class: 'LegionJoinTip', ...popup },
  { name: P.LEGION_INFO_DLG, _class: 'LegionInfo', ...window, record: () => new LegionInfoParam() },
  { name: P.LEGION_INTERIOR_FLAG, _class: 'LegionInteriorFlag', ...ofMembers },
  { name: P.LEGION_INTERIOR_GIFT, _class: 'LegionInteriorGift', ...ofMembers },
  { name: P.LEGION_INTERIOR_HELP, _class: 'LegionInteriorHelp', ...ofMembers },
  { name: P.LEGION_INTERIOR_NOTICE, _class: 'LegionInteriorNotice', ...ofMembers },
  { name: P.LEGION_INTERIOR_RENAME, _class: 'LegionInteriorRename', ...ofMembers },
  { name: P.LEGION_JOURNAL, _class: 'LegionJournal', ...ofMembers },
  { name: P.LEGION_MEMBER_JOBINFO, _class: 'LegionJobInfo', ...ofMembers, record: () => new LeginJobInfoData() },
  { name: P.LEGION_MEMBER_JOBUP, _class: 'LegionJobUpInfo', ...ofMembers },
  { name: P.LEGION_JOB_CHANGE, _class: 'LegionJobChangeWnd', ...ofMembers },
  {
    name: P.LEGION_SKILL_LEVELUP,
    _class: 'LegionSkillLevelup',
    ...ofMembers,
    // A function instead of a finished object: each call gives a fresh record, so values from an
    // earlier use of the panel do not linger in the next one.
    record: () => new LegionSkillLevelupData(),
  },
  {
    name: P.LEGION_MAP_CITY_OPERATE_WND,
    _class: 'LegionCityOperate',
    ...ofMembers,
    record: () => new LegionCityOperateData(),
  },
  {
    name: P.LEGION_MAP_CITY_DISPATCH_WND,
    _class: 'LegionCityDispatch',
    ...ofMembers,
    record: () => new LegionCityDispatchData(),
  },
  {
    name: P.LEGION_MAP_HARVEST,
    _class: 'LegionMapHarvestInfo',
    ...ofMembers,
    record: () => new LegionMapHarvestInfoData(),
  },
  { name: P.LEGION_ZHENG_SHOU, _class: 'LegionZhengShou', ...ofMembers },
  { name: P.LEGION_MAP_OTHER_LEGION, _class: 'LegionMapOtherLegion', ...ofMembers },
  { name: P.LEGION_GIVE_UP, _class: 'LegionGiveup', ...ofMembers },
  { name: P.LEGION_TF, _class: 'LegionTF', ...ofMembers },
  { name: P.LEGION_TF_CREATE, _class: 'LegionTFCreate', ...ofMembers },
  { name: P.LEGION_TF_SELECT_CITY, _class: 'LegionTFSelectCity', ...ofMembers },
  { name: P.LEGION_TF_SELECT_TIME, _class: 'LegionTFSelectTime', ...ofMembers },
  { name: P.LEGION_TF_ANSWER, _class: 'LegionTFAnswer', ...ofMembers, record: () => new LegionTFAnswerData() },
  { name: P.LEGION_MISSION_SEE_PERSON, _class: 'LegionMissionSeePerson', ...ofMembers },
  { name: P.LEGION_MISSION, _class: 'LegionMission', ...window, isLegion: true },
  {
    name: P.LEGION_MISSION_SEE_REWARD,
    _class: 'LegionMissionSeeReward',
    ...ofMembers,
    record: () => new LegionMissionSeeRewardParam(),
  },
  { name: P.LEGION_TASK_RACE, _class: 'LegionTaskRace', ...window, isLegion: true, functionID: F.LEGION_RACE },
  { name: P.LEGION_CITY_WAR, _class: 'LegionCityWar', ...window },
  {
    name: P.LEGION_LIST_BOSS,
    _class: 'LegionBoss',
    ...window,
    functionID: F.LEGION_BOSS,
    record: () => new LegionBossParam(),
  },
  { name: P.LEGION_LIST_BOSS_RANK, _class: 'LegionBossRank', ...popup, record: () => new LegionBossRankData() },
  {
    name: P.LEGION_LIST_BOSS_RANKTIPS,
    _class: 'LegionBossRankTips',
    ...popup,
    record: () => new LegionBossRankTipsData(),
  },
  { name: P.LEGION_UP_LEVEL, _class: 'LegionUpLevel', ...ofMembers },
  { name: P.LEGION_UP_LEVEL_INFO, _class: 'LegionUpLevelInfo', ...ofMembers },
  { name: P.LEGION_BAOKU, _class: 'LegionBaoKu', ...popup, resName: [...resName, 'Shop'] },
);

// The task dialog and, below, the troop panel are not among the panels registered above; the
// legion only contributes pages to them. Each has its own loader, so neither pulls in `panels.ts`
// by way of this call.
addPages(P.TASK_DLG, () => import('./taskPages'));
addPages(P.FORCE_MAIN, () => import('./troopPages'));

/**
 * Merges the legion's types into the shared interfaces. This exists for the compiler only and
 * leaves nothing at run time, which is why `GameEventType` can be imported as a type although its
 * members serve as keys here.
 */
declare module '../core/features' {
  // The body stays empty on purpose: the members come from `classes`, so nothing has to be listed
  // twice. The same goes for `PanelTypes` and `panels`.
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
  // Each tuple lists the arguments that follow the event type. For example, `recvGetJobSalary`
  // raises `LEGION_JOB_SALARY_UPDATE` with its reply, which matches `[reply]`. Events raised
  // without data, such as `LEGION_MEMBER`, have no entry here.
  interface EventData {
    [GameEventType.LEGION_LIST]: [rows: LegionListData[]];
    /**
     * Carries a single row in the server's own format, unlike `LEGION_LIST`, which carries an
     * array of `LegionListData`. A listener for both has to convert one of them.
     */
    [GameEventType.LEGION_LIST_UPDATE]: [row: Messages['ProtoFaction.FactionListInfo']];
    [GameEventType.LEGION_JOB_SALARY_UPDATE]: [reply: Reply<'ProtoFaction_FactionGetJobSalaryReq'>];
    [GameEventType.LEGION_SPECIALTY_BOX_UPDATE]: [reply: Reply<'ProtoFaction_FactionGetSpecialtyBoxReq'>];
    [GameEventType.LEGION_CITY_DISPATCH_UPDATE]: [reply: Reply<'ProtoFaction_FactionGetDispatchInfoReq'>];
    [GameEventType.LEGION_TF_SELECT_CITY_ID]: [city: number];
    [GameEventType.LEGION_TF_SELECT_TIME]: [start: number];
    /**
     * The tab type comes from a type-only import, so naming it here does not load any city war
     * code at start.
     */
    [GameEventType.LEGION_TF_SELECT_TAB]: [tab: LEGION_CITY_WAR_TAB];
    [GameEventType.LEGION_MAP_JUMP]: [city: number];
    [GameEventType.LEGION_MAP_CLICK_CITY]: [city: number];
  }
}
