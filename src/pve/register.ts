import { BattleType } from '../core/BattleType';
import { CampaginLogic } from '../battle/CampaginLogic';
import { offerNextBattle } from '../battle/nextBattles';
import { addHandlers, addHooks, provide } from '../core/features';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventType } from '../core/GameEventType';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { LegionBossData } from '../legion/LegionBossData';
import { LegionData } from '../legion/LegionData';
import { shopProgress } from '../shop/shopProgress';
import { VipData } from '../shop/VipData';
import { VipLogic } from '../shop/VipLogic';
import { addPanels } from '../ui/framework/addPanels';
import { ChallengeTaskData } from './challengeTasks/ChallengeTaskData';
import { ChallengeTaskLogic } from './challengeTasks/ChallengeTaskLogic';
import { CommonChallengeTaskData } from './challengeTasks/CommonChallengeTaskData';
import { ComChooseBatchParam } from './ComChooseBatchParam';
import { FBInteriorCardSetParam } from './council/FBInteriorCardSetParam';
import { FBInteriorLogic } from './council/FBInteriorLogic';
import { getCountinue, isShowIcon } from './heroLadder/heroLadder';
import { InstanceBZLLLogic } from './breakingRanks/InstanceBZLLLogic';
import { InstanceDFDetailData } from './peakDuel/InstanceDFDetailData';
import { InstanceDFRewardData } from './peakDuel/InstanceDFRewardData';
import { InstanceDFDJLogic } from './peakDuel/InstanceDFDJLogic';
import { InstanceDWLogic } from './jointAssault/InstanceDWLogic';
import { InstanceDWPasswordParam } from './jointAssault/InstanceDWPasswordParam';
import { InstanceDWTeamListData } from './jointAssault/InstanceDWTeamListData';
import { InstanceGWLRLogic } from './monsterHunt/InstanceGWLRLogic';
import { InstanceGWLRUpgradeData } from './monsterHunt/InstanceGWLRUpgradeData';
import { InstanceJDZYLogic } from './provingGround/InstanceJDZYLogic';
import { instanceEntries } from './InstanceListLogic';
import { InstanceWJSLLogic } from './endlessTrial/InstanceWJSLLogic';
import { InstanceXBLogic } from './treasureHunt/InstanceXBLogic';
import { InstanceYXSLData } from './trials/InstanceYXSLData';
import { InstanceYXSLLogic } from './trials/InstanceYXSLLogic';
import { InstanceYXYZLogic } from './expedition/InstanceYXYZLogic';
import { InstanceZSXYLogic } from './west/InstanceZSXYLogic';
import { FIRST_LEVEL } from './monsterHunt/hunterRules';
import { bossTeams } from './bossTeams';
import { byAttempts, interiorModes } from './council/interiorModes';
import { FBInteriorID } from './council/interiorRules';
import { chapterOf } from './trials/trialRules';
import { TowerBuffParam } from './tower/TowerBuffParam';
import { TowerData } from './tower/TowerData';
import { TowerLogic } from './tower/TowerLogic';
import { TurnOverLogic } from './turnOver/TurnOverLogic';
import { TurnOverParam } from './turnOver/TurnOverParam';
import { XBResultInfosData } from './treasureHunt/XBResultInfosData';
import { XBSelectTeamData } from './treasureHunt/XBSelectTeamData';
import { ZSXYSelectBossData } from './west/ZSXYSelectBossData';

const classes = provide({ InstanceDWLogic, InstanceJDZYLogic, InstanceXBLogic, InstanceYXSLLogic, TowerData });
const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
const { COMBAT_TYPE_WJ_ELITE: ELITE } = BattleType;

/** Packages and layer that rows share. */
const page = { resName: ['FuBen', 'Common', 'Head'], parentID: PANELLAYER };
const popup = { resName: ['FuBen', 'Common', 'Head'], parentID: POPUPLAYER };
const council = { resName: ['ImperialHouse', 'Common', 'Head'], parentID: POPUPLAYER };
const ladder = { resName: ['HeroChallenge', 'Common', 'Head'], parentID: POPUPLAYER };
const common = { resName: ['Common'], parentID: POPUPLAYER };
const panels = addPanels(
  () => import('./panels'),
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
    record: () => new XBSelectTeamData(),
  },
  {
    name: PanelManageIdx.INSTANCE_XB_RESULT,
    _class: 'InstanceXBResult',
    ...popup,
    record: () => new XBResultInfosData(),
  },
  {
    name: PanelManageIdx.INSTANCE_XB_HELP,
    _class: 'InstanceXBHelp',
    resName: ['FuBen', 'Common'],
    parentID: POPUPLAYER,
  },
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
  {
    name: PanelManageIdx.COM_CHOOSE_BATCH,
    _class: 'ComChooseBatch',
    ...council,
    record: () => new ComChooseBatchParam(),
  },
  {
    name: PanelManageIdx.INSTANCE_LIST,
    _class: 'InstanceList',
    ...page,
    functionID: FunctionManageIdx.HOME_BATTLE,
  },
  {
    name: PanelManageIdx.COMMON_CHALLENGE_TASK,
    _class: 'CommonChallengeTask',
    ...common,
    record: () => new CommonChallengeTaskData(),
  },
  {
    name: PanelManageIdx.TURNOVER,
    _class: 'TurnOver',
    ...popup,
    record: () => new TurnOverParam(),
  },
  {
    name: PanelManageIdx.INSTANCE_YXSL,
    _class: 'InstanceYXSL',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_HERO_CHAPTER,
    record: () => new InstanceYXSLData(),
  },
  {
    name: PanelManageIdx.INSTANCE_JDZY,
    _class: 'InstanceJDZY',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_CLASSIC,
  },
  {
    name: PanelManageIdx.INSTANCE_WJSL,
    _class: 'InstanceWJSL',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_WJSL,
  },
  {
    name: PanelManageIdx.INSTANCE_WJELITE,
    _class: 'InstanceWJElite',
    ...popup,
    functionID: FunctionManageIdx.INSTANCE_WJELITE,
  },
  {
    name: PanelManageIdx.INSTANCE_BZLL,
    _class: 'InstanceBZLL',
    resName: ['FuBen', 'Common', 'SceneSwitch'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.INSTANCE_BZLL,
  },
  {
    name: PanelManageIdx.INSTANCE_YXYZ,
    _class: 'InstanceYXYZ',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_YXYZ,
  },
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
  {
    name: PanelManageIdx.INSTANCE_YXYZ_SHOP,
    _class: 'InstanceYXYZShop',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_DW,
    _class: 'InstanceDW',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_DW,
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM,
    _class: 'InstanceDWTeam',
    ...page,
    functionID: FunctionManageIdx.INSTANCE_DW,
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM_LIST,
    _class: 'InstanceDWTeamList',
    ...popup,
    record: () => new InstanceDWTeamListData(),
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM_PASSWORD,
    _class: 'InstanceDWPassword',
    ...common,
    record: () => new InstanceDWPasswordParam(),
  },
  {
    name: PanelManageIdx.INSTANCE_DW_TEAM_XIEZHU,
    _class: 'InstanceDWXiezhu',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY,
    _class: 'InstanceZSXY',
    resName: ['FuBen', 'Common', 'Head', 'SceneSwitch'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.INSTANCE_ZSXY,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_BATTLE,
    _class: 'InstanceZSXYSelectBoss',
    ...popup,
    record: () => new ZSXYSelectBossData(),
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_MALL,
    _class: 'InstanceZSXYMall',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_BUFF,
    _class: 'InstanceZSXYBuff',
    ...popup,
  },
  {
    name: PanelManageIdx.INSTANCE_ZSXY_HERO,
    _class: 'InstanceZSXYHero',
    ...popup,
  },
  {
    name: PanelManageIdx.TOWER_MAIN,
    _class: 'TowerMain',
    resName: ['Arena', 'Common', 'Head'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.HOME_TOWER,
  },
  {
    name: PanelManageIdx.TOWER_BUFF,
    _class: 'TowerBuff',
    resName: ['Arena', 'Common'],
    parentID: POPUPLAYER,
    record: () => new TowerBuffParam(),
  },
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
    record: () => new InstanceGWLRUpgradeData(),
  },
  {
    name: PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE,
    _class: 'GodWillChallenge',
    ...ladder,
  },
  {
    name: PanelManageIdx.ACTIVITY_GOD_WILL_CHALLENGE_TOTAL,
    _class: 'GodWillChallengeTotal',
    ...ladder,
  },
  {
    name: PanelManageIdx.ACTIVITY_TIMELIMIT_ACT,
    _class: 'ActivityTimeLimitActTotal',
    resName: ['Activity', 'HeroChallenge', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
  {
    name: PanelManageIdx.ACTIVITY_TIMELIMIT_ACT_SINGLE,
    _class: 'ActivityTimeLimitAct',
    resName: ['Activity', 'Common', 'Head'],
    parentID: POPUPLAYER,
  },
);

addHandlers({
  ProtoMission_MissionChallengeInfoReq: ChallengeTaskLogic.recvMissionChallengeInfoResp,
  ProtoMission_MissionChallengeRefreshReq: ChallengeTaskLogic.recvMissionChallengeRefreshResp,
  ProtoMission_MissionGetChallengeRawReq: ChallengeTaskLogic.recvMissionGetChallengeRawResp,
  ProtoCampaign_CampaignTurnoverReq: TurnOverLogic.recvTurnOverRewards,
  ProtoCampaign_CampaignAcqOneTurnoverReq: TurnOverLogic.recvAcqOneTurnoverResp,
  ProtoCampaign_CampaignAcqAllTurnoverReq: TurnOverLogic.recvAcqAllTurnoverResp,
  ProtoCampaign_CampaignRateTurnoverReq: TurnOverLogic.recvAcqRateTurnoverResp,
});
addHooks({ ChallengeTaskLogic, InstanceBZLLLogic, InstanceDFDJLogic, InstanceYXYZLogic });

// The trials of heroes.
addHandlers({
  ProtoCampaign_CampaignGetHeroTrialsInfoReq: InstanceYXSLLogic.recvYXSLInfo,
  ProtoCampaign_CampaignHeroTrialsMopupReq: InstanceYXSLLogic.recvHeroTrialsMopup,
  ProtoCampaign_CampaignAcceptHeroTrialsRewardReq: InstanceYXSLLogic.recvHeroTrialsReward,
});
addHooks({ InstanceYXSLLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_YXSL, InstanceYXSLLogic.recvArenaBattle);
offerNextBattle(BattleType.COMBAT_TYPE_FB_YXSL, {
  possible: () => InstanceYXSLLogic.data.getCanChallengeMore(),
  start: InstanceYXSLLogic.onClickChallengeMore,
});
instanceEntries.set(FunctionManageIdx.INSTANCE_HERO_CHAPTER, {
  left: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_FB_YXSL),
  red: () => InstanceYXSLLogic.data.isShowRedPointList(),
});
shopProgress.set(GameDataConfig.SHOP_TYPE_FB_YXSL, () => InstanceYXSLLogic.data.maxUnlockChapter);

// The proving grounds.
addHandlers({
  ProtoCampaign_CampaignClassicInstanceInfoReq: InstanceJDZYLogic.recvInstanceJDZYGetInfo,
  ProtoCampaign_CampaignClassicSweepAwayReq: InstanceJDZYLogic.recvSweepAway,
});
addHooks({ InstanceJDZYLogic: () => InstanceJDZYLogic.inst });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_JDZY, InstanceJDZYLogic.recvArenaBattle);
offerNextBattle(BattleType.COMBAT_TYPE_FB_JDZY, {
  possible: () => !!InstanceJDZYLogic.nextSection,
  start: () => InstanceJDZYLogic.nextSection && InstanceJDZYLogic.fight(InstanceJDZYLogic.nextSection),
});
instanceEntries.set(FunctionManageIdx.INSTANCE_CLASSIC, {
  left: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_FB_JDZY),
  red: () => VipData.getSurplusValue(BattleType.COMBAT_TYPE_FB_JDZY) > 0,
});

// The endless trial.
addHandlers({
  ProtoCampaign_CampaignEndlessInfoReq: InstanceWJSLLogic.recvGetInfo,
  ProtoCampaign_CampaignEndlessRankReq: InstanceWJSLLogic.recvGetRank,
  ProtoCampaign_CampaignEndlessSweepAwayReq: InstanceWJSLLogic.recvSweepAway,
  ProtoCampaign_CampaignEndlessResetReq: InstanceWJSLLogic.recvReset,
  ProtoCampaign_CampaignEndlessGetRewardReq: InstanceWJSLLogic.recvGetBoxReward,
  ProtoCampaign_CampaignEndlessSkipPassReq: InstanceWJSLLogic.recvSkipCombat,
  ProtoCampaign_CampaignGetEndlessEliteReq: InstanceWJSLLogic.recvCampainGElessElite,
  ProtoCampaign_CampaignGetEliteRewardReq: InstanceWJSLLogic.recvCampainReward,
  ProtoCampaign_CampaignEliteSweepReq: InstanceWJSLLogic.recvSweepReward,
});
addHooks({ InstanceWJSLLogic: () => InstanceWJSLLogic.inst });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_WJSL, InstanceWJSLLogic.recvArenaBattle);
offerNextBattle(BattleType.COMBAT_TYPE_FB_WJSL, {
  possible: ({ instId }) => InstanceWJSLLogic.hasNext(instId),
  start: (_battle, skips) => InstanceWJSLLogic.onChallenge(true, skips),
});
instanceEntries.set(FunctionManageIdx.INSTANCE_WJSL, {
  left: InstanceWJSLLogic.getResetCount,
  red: InstanceWJSLLogic.isShowRedDot,
  askNow: InstanceWJSLLogic.sendInitMsg,
});
shopProgress.set(GameDataConfig.SHOP_TYPE_SSMJ, () => InstanceWJSLLogic.m_data?.maxPass ?? 0);

// Breaking the ranks.
addHandlers({
  ProtoCampaign_CampaignArmyCopyInfoReq: InstanceBZLLLogic.recvInstanceBZLLGetInfo,
  ProtoCampaign_CampaignArmyTimeCheckReq: InstanceBZLLLogic.recvInstanceBZLLGetTimes,
  ProtoCampaign_CampaignArmyCopyMopUpReq: InstanceBZLLLogic.recvInstanceBZLLMopup,
});
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_BZLL, InstanceBZLLLogic.recvBZLLChallenge);
instanceEntries.set(FunctionManageIdx.INSTANCE_BZLL, {
  left: () => InstanceBZLLLogic.data.surplusMopUpCount,
  red: InstanceBZLLLogic.isShowRedDot,
  askNow: InstanceBZLLLogic.sendInitMsg,
});

// The expedition of valour.
addHandlers({
  ProtoCampaign_CampaignHeroExpeditionInfoReq: InstanceYXYZLogic.recvYXYZInfo,
  ProtoCampaign_CampaignExpeditionPassRewardReq: InstanceYXYZLogic.recvCampaignExpeditionPassRewardResp,
  ProtoCampaign_CampaignExpeditionSweepAwayReq: InstanceYXYZLogic.recvExpeditionSweepAway,
});
CampaginLogic.onResult(BattleType.COMBAT_TYPE_FB_YXYZ, InstanceYXYZLogic.sendYXYZInfo);
offerNextBattle(BattleType.COMBAT_TYPE_FB_YXYZ, {
  possible: () => !InstanceYXYZLogic.data.isAllPass,
  start: InstanceYXYZLogic.fight,
});
instanceEntries.set(FunctionManageIdx.INSTANCE_YXYZ, {
  left: () => InstanceYXYZLogic.data.resetsLeft,
  red: () => InstanceYXYZLogic.data.isShowRedP(),
  askNow: InstanceYXYZLogic.sendInitMsg,
});

// The peak duel.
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
  left: InstanceDFDJLogic.DFLeftTime,
  red: InstanceDFDJLogic.isShowRedPoint,
  askNow: InstanceDFDJLogic.sendInitMsg,
});

// Joint assaults.
addHandlers({
  ProtoOrganize_OrganizeGetMainInfoReq: InstanceDWLogic.recvGetInfo,
  ProtoOrganize_OrganizeGetInfoReq: InstanceDWLogic.recvRoom,
  ProtoOrganize_OrganizeCreateRoomReq: InstanceDWLogic.recvRoom,
  ProtoOrganize_OrganizeSearchAssistPlayerReq: InstanceDWLogic.recvRoom,
  ProtoOrganize_OrganizeJoinRoomReq: InstanceDWLogic.recvAddRoom,
  ProtoOrganize_OrganizeQuitRoomReq: InstanceDWLogic.recvExitRoom,
  ProtoOrganize_OrganizeGetTabulationInfoReq: InstanceDWLogic.recvGetRoomList,
  ProtoOrganize_OrganizeModifyPasswordReq: InstanceDWLogic.recvPassword,
  ProtoOrganize_OrganizePopupReq: InstanceDWLogic.recvIsShowTips,
  ProtoOrganize_OrganizeGetAssistInstIdInfoReq: InstanceDWLogic.recvAssists,
});
addHooks({ InstanceDWLogic: () => InstanceDWLogic.inst });
instanceEntries.set(FunctionManageIdx.INSTANCE_DW, {
  left: InstanceDWLogic.getSurplusCount,
  red: () => InstanceDWLogic.getSurplusCount() > 0 || ChallengeTaskData.inst.isShowRedP(FunctionManageIdx.INSTANCE_DW),
});
shopProgress.set(GameDataConfig.SHOP_TYPE_FB_DW, () => InstanceDWLogic.inst.m_data?.passID ?? 0);

// The western campaign.
addHandlers({
  ProtoCampaign_CampaignGetFbWestReq: InstanceZSXYLogic.recvGetInfo,
  ProtoCampaign_CampaignBuyFbWestBuffReq: InstanceZSXYLogic.recvBuyFbWestBuff,
  ProtoCampaign_CampaignSweepFbWestReq: InstanceZSXYLogic.recvSweepAway,
  ProtoCampaign_CampaignResetFbWestReq: InstanceZSXYLogic.recvReset,
  ProtoCampaign_CampaignSetFbWestTeamsReq: InstanceZSXYLogic.recvCampaignSetFbWestTeams,
  ProtoCampaign_CampaignGetFbWestStarsAwardReq: InstanceZSXYLogic.recvCampaignGetFbWestStarsAward,
  ProtoCampaign_CampaignGetFbWestRankReq: InstanceZSXYLogic.recvGetRank,
});
addHooks({ InstanceZSXYLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_ZSXY, InstanceZSXYLogic.recvCampaignBattleFbWest);
instanceEntries.set(FunctionManageIdx.INSTANCE_ZSXY, {
  left: InstanceZSXYLogic.getResetCount,
  red: InstanceZSXYLogic.isShowRedDot,
});
shopProgress.set(GameDataConfig.SHOP_TYPE_ZSXY, () => chapterOf(InstanceZSXYLogic.data.maxPass));

// The treasure hunt.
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
  left: () => InstanceXBLogic.inst.m_data?.curPower ?? 0,
  red: InstanceXBLogic.isShowRedDot,
  askNow: InstanceXBLogic.sendInitMsg,
});
shopProgress.set(GameDataConfig.SHOP_TYPE_XB, () => InstanceXBLogic.inst.explored);

// The council of war, which sweeps them all.
addHandlers({
  ProtoPlayer_PlayerGetInteriorInfoReq: FBInteriorLogic.recvPlayerGetInteriorInfoReq,
  ProtoPlayer_PlayerInteriorMopupReq: FBInteriorLogic.recvPlayerInteriorMopupReq,
});
addHooks({ FBInteriorLogic });
instanceEntries.set(FunctionManageIdx.INTERIOR, { red: FBInteriorLogic.isShowRedDot });

interiorModes.set(FBInteriorID.YXYZ, {
  left() {
    const { data } = InstanceYXYZLogic;
    return Number(data.isCanBatch()) + Number(data.resetsLeft > 0 && data.isCanBatch(data.resetsLeft));
  },
  canSweep: () => interiorModes.get(FBInteriorID.YXYZ)!.left(-1, false) > 0,
  hasProgress: () => InstanceYXYZLogic.data.maxPass >= 0,
});
interiorModes.set(FBInteriorID.ZSXY, {
  left() {
    const canBegin = InstanceZSXYLogic.checkResetTimes() && InstanceZSXYLogic.checkSweepAwayTimes(true);
    return Number(InstanceZSXYLogic.checkSweepAwayTimes()) + Number(canBegin);
  },
  canSweep: () => interiorModes.get(FBInteriorID.ZSXY)!.left(-1, false) > 0,
  hasProgress: () => InstanceZSXYLogic.checkCanSweepAway(),
});
interiorModes.set(FBInteriorID.SSMJ, {
  purchase: ELITE,
  left(part, all) {
    const trial = InstanceWJSLLogic.m_data;
    const canBegin = InstanceWJSLLogic.getResetCount() > 0 && !!trial?.maxPass;
    const climbs = part === 1 ? 0 : Number(!!trial?.canSweep) + Number(canBegin);
    const elites = part === 0 || !InstanceWJSLLogic.getCanSWeep(all) ? 0 : VipData.getSurplusValue(ELITE, all);
    return climbs + elites;
  },
  canSweep: (part) => interiorModes.get(FBInteriorID.SSMJ)!.left(part, true) > 0,
  hasProgress: (part) => (part === 1 ? InstanceWJSLLogic.isMopupFun() : !!InstanceWJSLLogic.m_data?.maxPass),
});
interiorModes.set(
  FBInteriorID.SCDB,
  byAttempts(BattleType.COMBAT_TYPE_FB_YXSL, {
    canSweep: () => !!InstanceYXSLLogic.data.getMaxCanBatchLevel(),
    stage: () => InstanceYXSLLogic.data.getMaxCanBatchLevel()?.id ?? 0,
    more: '0_0',
  }),
);
interiorModes.set(FBInteriorID.BZLL, {
  left: () => InstanceBZLLLogic.data.surplusMopUpCount,
  canSweep: () => InstanceBZLLLogic.data.surplusMopUpCount > 0,
  hasProgress: () => true,
});
interiorModes.set(
  FBInteriorID.JDZY,
  byAttempts(BattleType.COMBAT_TYPE_FB_JDZY, {
    canSweep: () => InstanceJDZYLogic.getMopUpID() > 0,
    stage: InstanceJDZYLogic.getMopUpID,
    isFresh: true,
  }),
);
const explored = () => (InstanceXBLogic.inst.m_data?.curPass ?? 1) - 1;
interiorModes.set(FBInteriorID.XB, {
  purchase: GameDataConfig.PURCHASE_ID_XB,
  left(_part, all) {
    const bought = all ? FBInteriorLogic.getSurplusBuyValue(FBInteriorID.XB) : 0;
    return InstanceXBLogic.sweepsOf(FBInteriorLogic.stageOf(FBInteriorID.XB), bought);
  },
  sweeps: InstanceXBLogic.sweepsOf,
  canSweep: () => explored() > 0,
  hasProgress: () => explored() > 0,
  stage: explored,
});
const canHuntBoss = () =>
  LegionData.isHaveLegion() && !LegionBossData.IsAllBossDead() && LegionBossData.RemainingkillNum() > 0;
interiorModes.set(
  FBInteriorID.JTSL,
  byAttempts(BattleType.COMBAT_TYPE_LEGION_BOSS, {
    left: (_part, all) =>
      LegionData.isHaveLegion() ? VipData.getSurplusValue(BattleType.COMBAT_TYPE_LEGION_BOSS, all) : 0,
    canSweep: canHuntBoss,
    stage: () => LegionBossData.BossMainInfo?.instId ?? 0,
    isFresh: true,
    teams: bossTeams,
  }),
);
interiorModes.set(
  FBInteriorID.ZDFB,
  byAttempts(BattleType.COMBAT_TYPE_FB_DW, {
    canSweep: () => !!InstanceDWLogic.inst.m_data?.passID,
    stage: () => InstanceDWLogic.inst.m_data?.passID ?? 0,
    isFresh: true,
  }),
);
// The monster hunt.
addHandlers({
  ProtoPlayerMonsterHunter_PlayerMonsterHunterGetMonsterHunterReq: InstanceGWLRLogic.mounterHunterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterGetPlayerHunterReq: InstanceGWLRLogic.getPlayerHunterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterSummonMonsterReq: InstanceGWLRLogic.summonMonsterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshMonsterHunterReq: InstanceGWLRLogic.refreshMonsterHunterResp,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterReturnMonsterReq: InstanceGWLRLogic.recvTreasureReturnMonster,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterRefreshDayRewardRateReq: InstanceGWLRLogic.recvRefreshDayRewardRate,
  ProtoPlayerMonsterHunter_PlayerMonsterHunterReceiveMonsterHunterDayRewardReq: InstanceGWLRLogic.hunterDayRewardResp,
});
addHooks({ InstanceGWLRLogic: () => InstanceGWLRLogic.inst });
instanceEntries.set(FunctionManageIdx.INSTANCE_GWLR, {
  left: () => InstanceGWLRLogic.inst.getSummonNum(),
  red: () => InstanceGWLRLogic.inst.isShowRedPoint(),
  askNow: () => InstanceGWLRLogic.inst.sendInitMsg(),
});
const hasHunted = () => InstanceGWLRLogic.inst.level > FIRST_LEVEL;
interiorModes.set(FBInteriorID.GWLR, {
  left: () => InstanceGWLRLogic.inst.getSummonNum(),
  canSweep: () => hasHunted() && InstanceGWLRLogic.inst.getSummonNum() > 0,
  hasProgress: hasHunted,
  overflows: InstanceGWLRLogic.hunterDoesExperienceOverflow,
});

// The eternal tower.
addHandlers({
  ProtoCampaign_CampaignTowerForeverInfoReq: TowerLogic.recvCampaignTowerForeverInfoResp,
  ProtoCampaign_CampaignTowerForeverActivityTimeReq: TowerLogic.recvCampaignTowerForeverActivityTimeResp,
  ProtoCampaign_CampaignSaveTowerForeverHeroReq: TowerLogic.recvCampaignSaveTowerForeverHeroResp,
  ProtoCampaign_CampaignTowerForeverRankReq: TowerLogic.recvCampaignTowerForeverRankResp,
  ProtoCampaign_CampaignBattleTowerForeverReq: TowerLogic.recvCampaignBattleTowerForeverResp,
  ProtoCampaign_CampaignTowerForeverInstanceReq: TowerLogic.recvCampaignTowerForeverInstanceResp,
  ProtoCampaign_CampaignTowerForeverWarReportReq: TowerLogic.recvReport,
});
addHooks({ TowerLogic });
CampaginLogic.onResult(BattleType.COMBAT_TYPE_TOWER, TowerLogic.recvBattle);
shopProgress.set(GameDataConfig.SHOP_TYPE_TOWER, () => TowerData.inst.MaxLayer);

// Hero challenges.
offerNextBattle(BattleType.COMBAT_TYPE_SJTZ, { possible: isShowIcon, start: getCountinue });

// What the server counts as uses of these modes is their own number.
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_YXYZ, ({ count }) => (InstanceYXYZLogic.data.resetCount = count));
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_DFDJ, ({ count }) => (InstanceDFDJLogic.refreshTimes = count));
VipLogic.onPurchase.set(
  BattleType.COMBAT_TYPE_FB_BZLL,
  ({ count }) => (InstanceBZLLLogic.data.surplusMopUpCount = count),
);

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
  interface EventData {
    [GameEventType.INSTANCE_BZLL_MOPUP]: [rewards: string[]];
  }
}
