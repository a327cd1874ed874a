import { addHandlers, addHooks, provide } from '../core/features';
import type { GameEventType } from '../core/GameEventType';
import type { Messages } from '../proto/gen/messages';
import type { Reply } from '../proto/Proto';
import { LegionBossData } from './LegionBossData';
import { LegionBossLogic } from './LegionBossLogic';
import { LegionData } from './LegionData';
import type { LegionListData } from './LegionListData';
import { LegionLogic } from './LegionLogic';

const classes = provide({ LegionData });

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
  ProtoFaction_FactionSetSkillStateReq: LegionLogic.recvSkills,
  ProtoFaction_FactionDonateSkillReq: LegionLogic.recvSkillDonate,
  ProtoFaction_FactionGetSkillLogReq: LegionLogic.recvGetSkillLog,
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

  ProtoFactionCrusadeCity_CrusadeGetCityInfoReq: LegionLogic.recvFactionCrusadeCityGetCrusadeCityInfo,
  ProtoFactionCrusadeCity_CrusadeUpdateReq: LegionLogic.recvFactionCrusadeCityUpdateCrusadeCityInfo,
  ProtoFactionCrusadeCity_CrusadeGetDetailReq: LegionLogic.recvFactionCrusadeCityGetResponseCrusadeDetailedInfo,
});
addHooks({
  LegionLogic,
  LegionData,
  LegionBossData: () => LegionBossData.inst,
  LegionBossLogic: () => LegionBossLogic.inst,
});

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface EventData {
    [GameEventType.LEGION_LIST]: [rows: LegionListData[]];
    [GameEventType.LEGION_LIST_UPDATE]: [row: Messages['ProtoFaction.FactionListInfo']];
    [GameEventType.LEGION_JOB_SALARY_UPDATE]: [reply: Reply<'ProtoFaction_FactionGetJobSalaryReq'>];
    [GameEventType.LEGION_SPECIALTY_BOX_UPDATE]: [reply: Reply<'ProtoFaction_FactionGetSpecialtyBoxReq'>];
    [GameEventType.LEGION_CITY_DISPATCH_UPDATE]: [reply: Reply<'ProtoFaction_FactionGetDispatchInfoReq'>];
    [GameEventType.LEGION_TF_SELECT_CITY_ID]: [city: number];
    [GameEventType.LEGION_TF_SELECT_TIME]: [start: number];
    [GameEventType.LEGION_MAP_JUMP]: [city: number];
  }
}
