import { sendRecruitLevelReq } from '../recruit/recruitLevelRequests';
import { ActivityArrowLogic } from '../activity/ActivityArrowLogic';
import { ActivityCultivateLogic } from '../activity/ActivityCultivateLogic';
import { ActivityDailyGiftLogic } from '../activity/ActivityDailyGiftLogic';
import { ActivityGetBackLogic } from '../activity/ActivityGetBackLogic';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ActivityRecruitSubLogic } from '../activity/ActivityRecruitSubLogic';
import { ActivitySignLogic } from '../activity/ActivitySignLogic';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { PalaceLogic } from '../court/PalaceLogic';
import { TempleArtifactLogic } from '../court/TempleArtifactLogic';
import { TempleLogic } from '../court/TempleLogic';
import { GodHeroLogic } from '../events/GodHeroLogic';
import { KingMissionLogic } from '../events/KingMissionLogic';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import { CampLogic } from '../hero/troops/CampLogic';
import { HeroLogic } from '../hero/heroes/HeroLogic';
import { TacticalLogic } from '../hero/tactics/TacticalLogic';
import { PictureBookLogic } from '../hero/pictures/PictureBookLogic';
import { ManorLogic } from '../home/ManorLogic';
import { TechLogic } from '../home/tech/TechLogic';
import { BagLogic } from '../items/BagLogic';
import { EquipData } from '../items/EquipData';
import { LegionBossLogic } from '../legion/LegionBossLogic';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import type { LoginWaves } from '../net/LoginLogic';
import { ActivitySdkLogic } from '../platform/ActivitySdkLogic';
import { ActivitySdkNewLogic } from '../platform/ActivitySdkNewLogic';
import { CharData } from '../player/CharData';
import { MilitaryLogic } from '../player/MilitaryLogic';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { PlayerLogic } from '../player/PlayerLogic';
import { PropertySLogic } from '../player/PropertySLogic';
import { ReputationLogic } from '../player/ReputationLogic';
import { WarGodRequest } from '../player/WarGodRequest';
import { ChallengeTaskLogic } from '../pve/challengeTasks/ChallengeTaskLogic';
import { InstanceDWLogic } from '../pve/jointAssault/InstanceDWLogic';
import { InstanceJDZYLogic } from '../pve/provingGround/InstanceJDZYLogic';
import { InstanceYXSLLogic } from '../pve/trials/InstanceYXSLLogic';
import { InstanceZSXYLogic } from '../pve/west/InstanceZSXYLogic';
import { TowerLogic } from '../pve/tower/TowerLogic';
import { CrossSettlementLogic } from '../pvp/season/CrossSettlementLogic';
import { PubLogic } from '../recruit/PubLogic';
import { AuctionLogic } from '../shop/auction/AuctionLogic';
import { RechargeLogic } from '../shop/recharge/RechargeLogic';
import { ShopLogic } from '../shop/ShopLogic';
import { TriggerGiftLogic } from '../shop/gifts/TriggerGiftLogic';
import { TriggerShopLogic } from '../shop/TriggerShopLogic';
import { VipLogic } from '../shop/vip/VipLogic';
import { ChatLogic } from '../social/ChatLogic';
import { sendCityWarorBattleInfo } from '../tasks/dailyKills';
import { FunctionMissionLogic } from '../tasks/FunctionMissionLogic';
import { GuideMissionLogic } from '../tasks/GuideMissionLogic';
import { TaskLogic } from '../tasks/TaskLogic';
import { CityLogic } from '../worldmap/CityLogic';
import { WorldMapLogic } from '../worldmap/WorldMapLogic';
import { ServerConfiguration } from '../player/ServerConfiguration';
import { sendGetBaseFactionKingTreasureInfo } from '../court/treasureRequests';
import { sendGetWorship } from '../court/respectRequests';

/** Requests that every login sends, in this order. `LoginWaves` says when each group is sent. */
export const loginWaves: LoginWaves = {
  withLogin: [
    () => SysGameConfig.SHOWSDKACTIVITY && ActivitySdkLogic.sendGetSdkActivityInfo(),
    () => ActivitySdkNewLogic.sendGetSdkActivityInfo(),
  ],
  afterReply: [
    // Some servers send the data of the next three requests without being asked, other servers only after the request.
    () => PlayerLogic.sendSyncLocalAttr(),
    () => CityLogic.sendGetAllCityInfo(),
    () => LegionLogic.sendUpdateInfo(),
    () => WorldMapLogic.sendGetInstInfo(),
    () => LegionLogic.sendGetAllLegionInfo(),
    () => ChatLogic.sendInit(),
    () => PlayerLogic.sendBuildSkin(),
    () => ActivityLogic.sendGetAllActivityBaseInfo(),
    () => ActivityDailyGiftLogic.sendDailyGift(),
    () => ActivityRecruitSubLogic.sendRecruitSubInfo(),
    () => ActivitySignLogic.sendGetSignInfo(),
    () => TriggerGiftLogic.sendGetInfo(),
    () => TriggerShopLogic.sendGetShopInfo(),
    () => PropertySLogic.sendGetInfo(),
    () => ManorLogic.sendGetManorInfo(CharData.playerUid),
    // A tutorial lesson that continues in the first scene needs to know whether the tower is open.
    () => TowerLogic.sendCampaignTowerForeverActivityTimeReq(),
    () => TaskLogic.sendGetInfo(),
    () => sendCityWarorBattleInfo(),
    () => EquipData.inst.initData(),
    () => PalaceLogic.sendeGetMinisterPowerUp(0),
    () => ActivityGetBackLogic.sendGetBackInfo(),
    () => CrossSettlementLogic.inst.isShowSettlement() && CrossSettlementLogic.sendCrossServerResult(),
  ],
  withFirstScene: [
    // The war drum adds power to every team, so its power is requested before the heroes.
    () => PlayerLogic.sendZhanguPower(),
    () => HeroLogic.sendGetHeroInfo(),
    () => ServerConfiguration.sendSysConfigurationReq(),
    () => CampLogic.sendSoldierInfo(),
    () => GuideMissionLogic.sendGetMissionInfo(),
    () => PictureBookLogic.sendPicTureInfo(),
    () => BagLogic.sendBagInfo(),
    () => PlayerLogic.sendPlayerGetDiamondInfo(),
    () => LegionBossLogic.inst.legionBossInfoUpData(),
    () => AuctionLogic.sendRemoveAmbush(),
    () => ResouMapLogic.sendTreasureGetPlayerMarchRouteInfo(),
    () => ManageBasis.DataStatistics.LoginSuccess(),
    () => ResouMapLogic.sendGetStartAreaInfo(),
    () => PlayerLogic.sendFreeBox(),
  ],
  later: [
    [
      () => PlayerLogic.sendPlayerFunctionLvRewardReq(),
      () => BagLogic.sendSmithyGetQuickSaveEquipReq(),
      () => PlayerHeadFrameLogic.sendGetInfo(),
      () => CityLogic.sendCityPosCommon(0),
      () => TechLogic.sendTechGetInfo(),
      () => PubLogic.sendHeroGetRecruitInfoReq(),
      () => sendRecruitLevelReq(true),
      () => TempleArtifactLogic.sendWeaponInfo(),
      () => TacticalLogic.sendMissionChallengeInfoReq(),
      () => FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM_MUSIC) && TempleLogic.sendDrumSpectrumReq(0, 0, 0),
      () => PlayerGroupsLogic.sendGroupsGetAllGroupsReq(),
      () => FunctionMissionLogic.sendGetMissionInfo(),
      () => RechargeLogic.sendPlayerRechargeInfo(),
      () => ActivityPrivilegeLogic.sendGetInfo(),
    ],
    [
      () => VipLogic.sendGetInfo(),
      () => VipLogic.sendGetBuyCount(),
      () => ShopLogic.sendGetAllShopInfo(),
      () => ChallengeTaskLogic.sendMissionChallengeInfoReq(),
      () => InstanceJDZYLogic.inst.sendInstanceJDZYGetInfo(),
      () => InstanceDWLogic.inst.sendGetInfo(),
      () => InstanceDWLogic.sendIsShowTips(),
      () => InstanceYXSLLogic.sendGetYXSLInfo(),
      () => InstanceZSXYLogic.sendGetInfo(),
      () => ActivityArrowLogic.sendGetArrowScene(),
      () => ReputationLogic.sendGetInfo(),
      () => PlayerLogic.sendWuShengUpgrade(WarGodRequest.GET_STATE),
      () => LegionData.isHaveLegion() && LegionLogic.sendGetMember(),
      () => LegionLogic.sendFactionCrusadeCityGetCrusadeCityInfo(),
      () => ActivityCultivateLogic.sendCultivateGetReq(0, 0),
      () => LegionLogic.sendActivetGetGiftNewInfo(),
      () => MilitaryLogic.sendGetInfo(),
      () => sendGetBaseFactionKingTreasureInfo(),
      () => sendGetWorship(),
      () => PalaceLogic.sendCityPosKingGift(0),
      () => KingMissionLogic.sendGetInfo(0),
    ],
    [
      () => LegionLogic.sendGetFactionMission(),
      () => LegionLogic.sendGetPersonMissionInfo(),
      () => LegionLogic.sendGetPrestigeInfo(),
      () => GodHeroLogic.sendHeroAttackResetReq(3),
      () => LegionLogic.sendGetMaxPowerFactionLeader(),
    ],
  ],
};
