/*
 * Plugs the activity feature into the shared registries of the program as soon as the module is
 * evaluated. It exports nothing, so importing it for its side effects is what makes server
 * replies, hooks, red dots, recharge offers, windows and task pages of activities known elsewhere.
 * Replies reach the handler registered under the name of their request, and some of these replies
 * are then typed as event data at the end. Window code stays behind functions with dynamic
 * imports, while the logic and data classes are loaded at once. The results of the registration
 * calls are kept because the type declarations at the end are derived from them.
 */
import {
  recvResultInfo,
  recvRank,
  recvRankSearch,
  recvRankMinister,
  recvRankSearchMinister,
  recvRankLog,
} from './rankings/rankingRequests';
import { recvGetReward } from './claims';
import { recvGetAllActivityBaseInfo, recvUpdateBase } from './receivedActivities';
import { recvGetActivityInfo, recvUpdateActivityItem, recvRecruit } from './receivedProgress';
import { redDots } from './activityDots';
import { recvHolidayDropRewardResp, recvActivityChangeHero, recvSynthesisItem, recvStoleHero } from './gameRequests';
import type { Reply } from '../proto/Proto';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPages, addPanels } from '../ui/framework/addPanels';
import { rechargeOffers } from '../ui/framework/rechargeOffers';
import { ActivityArrowLogic } from './ActivityArrowLogic';
import { ActivityExchangeParam } from './ActivityExchangeParam';
import { HolidayChangeWndData } from './HolidayChangeWndData';
import { ActivityGetBackLogic } from './ActivityGetBackLogic';
import { ActivityHolidayGameLogic } from './festival/ActivityHolidayGameLogic';
import { ActivityHeroCoupleData } from './ActivityHeroCoupleData';
import { ActivityHeroCoupleLogic } from './ActivityHeroCoupleLogic';
import { ActivityLogic } from './ActivityLogic';
import { ActivityOpenningParam } from './ActivityOpenningParam';
import { ActivityParam } from './ActivityParam';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { ActivityQALogic } from './quiz/ActivityQALogic';
import { ActivitySignLogic } from './ActivitySignLogic';
import { ActivityBackMVLogic } from './ActivityBackMVLogic';
import { ActivityCultivateLogic } from './ActivityCultivateLogic';
import { ActivityWarOrderLogic } from './warOrder/ActivityWarOrderLogic';
import { ActivityDailyGiftLogic } from './ActivityDailyGiftLogic';
import { ActivityPayEveryDayLogic } from './ActivityPayEveryDayLogic';
import { ActivityRecruitSubLogic } from './ActivityRecruitSubLogic';
import { activityOffers } from './offers';
import { ActivityCopyCardData } from './windows/ActivityCopyCardData';
import { ActivityTreasureData } from './windows/ActivityTreasureData';
import { DiaoChaParam } from './windows/DiaoChaParam';
import { ObtainDoubleItem_DialogData } from './windows/ObtainDoubleItem_DialogData';
import { activityRedDots } from './redDots';

/**
 * The property names of this object become part of the type of `classes`, from which
 * `FeatureClasses` below is derived. A class added here therefore needs no second entry in the
 * declarations.
 */
const classes = provide({ ActivityGetBackLogic, ActivityLogic, ActivityPrivilegeLogic });
// The loop runs once, while the module loads. A pair added to `activityOffers` later would not
// reach `rechargeOffers`. `worthShowing` is handed over without being called.
for (const [panel, worthShowing] of activityOffers) rechargeOffers.set(panel, worthShowing);
// Copies from the list in `redDots` to the registry in `activityDots`; the two module names are
// easy to confuse. As above, pairs must be in the list before this module is evaluated, and
// `wantsAttention` is not called here.
for (const [panel, wantsAttention] of activityRedDots) redDots.set(panel, wantsAttention);

// Each key is the name of a request, and its value receives the reply to it. Not all names begin
// with `ProtoActivity_`: signing in uses `ProtoWorldBoss_`, the quiz `ProtoQuest_`, cultivation
// and rebates `ProtoPlayer_`. Methods such as `ActivityArrowLogic.recvGetAward` are passed as bare
// function references, detached from their class. A handler must not count on `this` being its
// class, unless `addHandlers` is known to bind it. The references are read once, so replacing a
// static method later does not change what is registered.
addHandlers({
  ProtoActivity_ActivityGetAllActivityInfoReq: recvGetAllActivityBaseInfo,
  ProtoActivity_ActivityUpdateBaseReq: recvUpdateBase,
  ProtoActivity_ActivityGetActivityInfoReq: recvGetActivityInfo,
  ProtoActivity_ActivityUpdateItemReq: recvUpdateActivityItem,
  ProtoActivity_ActivityGetActivityRewardReq: recvGetReward,
  ProtoActivity_ActivityRecruitReq: recvRecruit,
  ProtoActivity_ActivityPrivilegeInfoReq: ActivityPrivilegeLogic.recvGetInfo,
  ProtoActivity_ActivityPrivilegeReceiveReq: ActivityPrivilegeLogic.recvGetReward,
  ProtoActivity_ActivityFreeGloryPrivilegeReq: ActivityPrivilegeLogic.recvFreeGloryPrivilege,
  ProtoActivity_ActivityHolidayDropRewardReq: recvHolidayDropRewardResp,
  ProtoActivity_ActivityChangeHeroReq: recvActivityChangeHero,
  ProtoActivity_ActivitySynthesisItemReq: recvSynthesisItem,
  ProtoActivity_ActivityStoleHeroReq: recvStoleHero,
  ProtoActivity_ActivityGetRankReq: recvRank,
  ProtoActivity_ActivitySearchRankReq: recvRankSearch,
  ProtoActivity_ActivityMinisterRankReq: recvRankMinister,
  ProtoActivity_ActivitySearchMinisterRankReq: recvRankSearchMinister,
  ProtoActivity_ActivityGetRankLogReq: recvRankLog,
  ProtoActivity_ActivityGetResultInfoReq: recvResultInfo,
  ProtoActivity_ActivityGetArrowSceneReq: ActivityArrowLogic.recvGetArrowScene,
  ProtoActivity_ActivityArrowCourseReq: ActivityArrowLogic.recvActivityArrowCourse,
  ProtoActivity_ActivityGetArrowAwdReq: ActivityArrowLogic.recvGetAward,
  ProtoActivity_ActivityGetArrowRankReq: ActivityArrowLogic.recvActivityGetArrowRank,
  ProtoActivity_ActivityGetLOLMsgReq: ActivityHeroCoupleLogic.recvGetLOLMsg,
  ProtoActivity_ActivityGetLOLRewardReq: ActivityHeroCoupleLogic.recvGetLOLReward,
  ProtoActivity_ActivityGetLOLMissionRewardReq: ActivityHeroCoupleLogic.recvGetMissionReward,
  ProtoWorldBoss_SignInInfoReq: ActivitySignLogic.recvGetSignInfo,
  ProtoWorldBoss_SignInReq: ActivitySignLogic.recvSign,
  ProtoWorldBoss_SignInAddRewardReq: ActivitySignLogic.recvGetSignBox,
  ProtoActivity_ActivityResourceRecoveryInfoReq: ActivityGetBackLogic.recvGetBackInfo,
  ProtoActivity_ActivityReceiveResourceInfoReq: ActivityGetBackLogic.recvShowGetBackRewards,
  ProtoActivity_ActivityDailyGiftReq: ActivityDailyGiftLogic.recvDailyGift,
  ProtoActivity_ActivityGetGiftAwdReq: ActivityDailyGiftLogic.recvDailyGiftReward,
  ProtoActivity_ActivityRecruitSubscribeInfoReq: ActivityRecruitSubLogic.recvRecruitSubInfo,
  ProtoActivity_ActivityWarOrderGetRewardReq: ActivityWarOrderLogic.recvGetReward,
  ProtoActivity_ActivityWarOrderBuyLvReq: ActivityWarOrderLogic.recvBuyLv,
  ProtoPlayer_CultivateGetReq: ActivityCultivateLogic.recvCultivateGetResp,
  ProtoPlayer_PlayerDealRechargeRebateReq: ActivityBackMVLogic.recvGetBackMVInfo,
  ProtoQuest_QuestEnterReq: ActivityQALogic.recvEnterResp,
  ProtoQuest_QuestQuitReq: ActivityQALogic.recvQuestQuitResp,
  ProtoQuest_QuestMoveAndAnswerReq: ActivityQALogic.recvQuestMoveAndAnswerResp,
  ProtoQuest_QuestRankReq: ActivityQALogic.recvRankResp,
  ProtoQuest_QuestAddCharReq: ActivityQALogic.recvQuestAddCharResp,
  ProtoQuest_QuestStateSysReq: ActivityQALogic.recvStateSysResp,
});
// Two kinds of entries are mixed here. The short ones pass the class itself, so their hooks are
// static members; the last three pass a function that returns an instance.
addHooks({
  ActivityBackMVLogic,
  ActivityCultivateLogic,
  ActivityArrowLogic,
  ActivityDailyGiftLogic,
  ActivityPayEveryDayLogic,
  ActivityRecruitSubLogic,
  ActivityGetBackLogic,
  ActivitySignLogic,
  ActivityQALogic,
  ActivityHolidayGameLogic,
  // The function delays reading `inst` until the hooks need the object. Writing
  // `ActivityHeroCoupleData.inst` directly would read it while modules are still loading.
  ActivityHeroCoupleData: () => ActivityHeroCoupleData.inst,
  ActivityLogic: () => ActivityLogic.inst,
  // The hooks of this class belong to its instance, although its reply handlers above are static
  // methods. A new method must go on the side from which it is called.
  ActivityPrivilegeLogic: () => ActivityPrivilegeLogic.inst,
});

/** Common data of the activity dialogs. Each dialog loads the UI packages (layouts and pictures) of all its pages. */
const dialog = {
  resName: ['Activity', 'Welfare', 'TimeDirect', 'Corvak', 'Common', 'Head'],
  parentID: PanelManageLayer.PANELLAYER,
  // The five dialogs below copy this object by spreading, so they share the function and the
  // `resName` array, but each call returns a fresh `ActivityParam`. Changing the array in place
  // for one dialog would change it for all five.
  record: () => new ActivityParam(),
};
/**
 * The import stands inside a function, so registering the panels does not load their code.
 * `panels` has no use at run time; `PanelTypes` below takes its type.
 */
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.ACTIVITY_EXCHANGE_VALUE,
    _class: 'ActivityExchangeValue',
    resName: ['Common'],
    parentID: PanelManageLayer.POPUPLAYER,
    // A new object for each call, so values from one use of the popup do not carry over through a
    // shared record.
    record: () => new ActivityExchangeParam(),
  },
  {
    name: PanelManageIdx.HOLIDAY_CHANGE_WND,
    _class: 'HolidayChangeWnd',
    resName: ['Common'],
    parentID: PanelManageLayer.POPUPLAYER,
    record: () => new HolidayChangeWndData(),
  },
  { ...dialog, name: PanelManageIdx.ACTIVITY, _class: 'ActivityDialog' },
  { ...dialog, name: PanelManageIdx.WELFARE, _class: 'WelfareDialog' },
  { ...dialog, name: PanelManageIdx.ACTIVITY7, _class: 'ActivityDialog7' },
  { ...dialog, name: PanelManageIdx.ACTIVITY8, _class: 'ActivityDialog8' },
  { ...dialog, name: PanelManageIdx.ACTIVITY9, _class: 'ActivityDialog9' },
);

/** Common data of activities with a window of their own; `record.tab` is the activity id. */
const window = { resName: ['Activity', 'Common', 'Head'], parentID: PanelManageLayer.POPUPLAYER };
/**
 * The spread must come first: the later `resName` replaces the copied one, while `parentID` is
 * kept. The result is `Welfare`, `Activity`, `Common`, `Head`. In this module `window` is the
 * constant above and hides the global object of the browser.
 */
const welfare = { ...window, resName: ['Welfare', ...window.resName] };
/**
 * Shared by five windows, among them those for merged servers and daily payments. A package
 * removed here is missing in all of them.
 */
const days = { ...window, resName: ['ThreeDayTarget', ...window.resName] };
/**
 * Also the base of the copy card window in the last list, which adds a record of its own.
 */
const fortune = { ...window, resName: ['ActivityGoodFortune', ...window.resName] };
const archery = { ...window, resName: ['Arrow', ...window.resName] };
/**
 * Adds packages at both ends: `QuestionsAnswer`, `Activity`, `Common`, `Head`, `UIAni`.
 */
const quiz = { ...window, resName: ['QuestionsAnswer', ...window.resName, 'UIAni'] };
/**
 * Both ranking packages are listed for all four ranking windows, whether they rank legions or not.
 */
const ranking = { ...window, resName: ['Rank', 'LegionRank', ...window.resName] };
const gathering = { ...window, resName: ['ActivityOpen', ...window.resName] };
const festival = { ...window, resName: ['Holiday', ...window.resName] };
const order = { ...window, resName: ['WarOrder', ...window.resName] };
const season = { ...window, resName: ['ActivityCross', ...window.resName] };
const awakening = { ...window, resName: ['ActivityAwake', ...window.resName] };
const army = { ...window, resName: ['MonsterAtk', ...window.resName] };
/**
 * Entries in this list set no `record`; windows with a record class of their own are in the next
 * list. In the first two entries `resName` must stay below the spread, or the list from `window`
 * would win.
 */
const activities = addPanels(
  () => import('./windows/panels'),
  {
    ...window,
    name: PanelManageIdx.ACTIVITY_PAY_FIRST,
    _class: 'ActivityPayFirst',
    resName: ['PayFirst', ...window.resName],
  },
  {
    ...window,
    name: PanelManageIdx.ACTIVITY_ONLINE_REWARD,
    _class: 'ActivityOnlineReward',
    resName: ['OnlineReward', ...window.resName],
  },
  { ...welfare, name: PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN, _class: 'ActivitySignLimitedTime' },
  { ...welfare, name: PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN_TIP, _class: 'ActivitySignLimitedTimeTip' },
  { ...days, name: PanelManageIdx.ACTIVITY_THREE_DAY_TARGET, _class: 'ActivityThreeDayTarget' },
  { ...days, name: PanelManageIdx.ACTIVITY_THREE_DAY_TARGET_DROP, _class: 'ActivityThreeDayTargetDrop' },
  { ...days, name: PanelManageIdx.ACTIVITY_MERGE_SERVER, _class: 'ActivityMergeServer' },
  { ...days, name: PanelManageIdx.ACTIVITY_CS_PAY_ONE_DAY, _class: 'ActivetyCsPayOneDay' },
  { ...days, name: PanelManageIdx.ACTIVITY_PAY_EVERYDAY_DIALOG, _class: 'ActivityPayEveryDayDialog' },
  { ...window, name: PanelManageIdx.ACTIVITY_RECRUIT_GIFT, _class: 'ActivityLimitedTimeGift' },
  { ...window, name: PanelManageIdx.ACTIVITY_PRIVILEGE_MB, _class: 'ActivityPrivilegeMB' },
  { ...window, name: PanelManageIdx.ACTIVITY_CITY_GLORY, _class: 'ActivityCityGlory' },
  { ...window, name: PanelManageIdx.ACTIVITY_HERO_COUPLE, _class: 'ActivityHeroCouple' },
  { ...festival, name: PanelManageIdx.ACTIVITY_HOLIDAY, _class: 'ActivityHoliday' },
  { ...festival, name: PanelManageIdx.ACTIVITY_HOLIDAY_GAME_CARD, _class: 'ActivityHolidayGameCard' },
  { ...festival, name: PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP_MENU, _class: 'ActivityHolidayCoinMenu' },
  { ...festival, name: PanelManageIdx.ACTIVITY_HOLIDAY_COINDROP, _class: 'ActivityHolidayCoinDrop' },
  { ...window, name: PanelManageIdx.ACTIVITY_CHOOSE_GIFT, _class: 'ActivityChooseGift' },
  { ...window, name: PanelManageIdx.ACTIVITY_PAY_DISCOUNT_TIPS, _class: 'ActivityPayDiscount_Tips' },
  { ...window, name: PanelManageIdx.ACTIVITY_RWDPRETIP, _class: 'Activity_RwdPreTip' },
  { ...season, name: PanelManageIdx.ACTIVITY_CROSS_SERVER_TASK, _class: 'ActivityCrossServerTask' },
  { ...awakening, name: PanelManageIdx.ACTIVITY_AWAKE, _class: 'ActivityAwake' },
  { ...army, name: PanelManageIdx.ACTIVITY_MAGIC_ARMY_ATTACK_CITY, _class: 'ActivityMagicArmyAttackCity' },
  { ...gathering, name: PanelManageIdx.ACTIVITY_BATTLEFIELD_COLLECTION, _class: 'ActivityBattlefieldCollection' },
  { ...gathering, name: PanelManageIdx.ACTIVITY_GATHER_HERO, _class: 'ActivityGatherHero' },
  { ...ranking, name: PanelManageIdx.ACTIVITY_RANK, _class: 'ActivityRank' },
  { ...ranking, name: PanelManageIdx.ACTIVITY_LEGION_RANK, _class: 'ActivityLegionRank' },
  { ...ranking, name: PanelManageIdx.ACTIVITY_BATTLEFIELD_RANK, _class: 'ActivityBattlefieldRank' },
  { ...ranking, name: PanelManageIdx.ACTIVITY_CITY_WAR_RANK, _class: 'ActivityCityWarRank' },
  { ...quiz, name: PanelManageIdx.ACTIVITY_QA, _class: 'Activity_QA' },
  { ...quiz, name: PanelManageIdx.ACTIVITY_QARESULT, _class: 'QAResult' },
  { ...archery, name: PanelManageIdx.ACTIVITY_ARROW, _class: 'ActivityArrow' },
  { ...archery, name: PanelManageIdx.ARROW_RESULT, _class: 'ActivityArrowResult' },
  { ...archery, name: PanelManageIdx.ARROW_RANK, _class: 'ActivityArrowRank' },
  { ...fortune, name: PanelManageIdx.ACTIVITY_GOOD_FORTUNE, _class: 'ActivityGoodFortune' },
  { ...fortune, name: PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_FORTUNE, _class: 'ActivityFouFive' },
  { ...fortune, name: PanelManageIdx.ACTIVITY_GOOD_FORTUNE_FIVE_REWARD, _class: 'ActivityFpiFiveRewardShow' },
  { ...order, name: PanelManageIdx.ACTIVITY_WARORDER, _class: 'ActivityWarOrder' },
  { ...order, name: PanelManageIdx.ACTIVITY_WARORDER_BUY, _class: 'ActivityWarOrder_Buy' },
  { ...order, name: PanelManageIdx.ACTIVITY_WARORDER_TIP, _class: 'ActivityWarOrder_Tip' },
);
/**
 * Uses the same module as the list before. The module is evaluated once however often it is
 * imported, so both lists work with the same classes.
 */
const windows = addPanels(
  () => import('./windows/panels'),
  {
    name: PanelManageIdx.ACTIVITY_OPENING,
    _class: 'ActivityOpenning',
    resName: ['ActivityOpen', 'Common', 'Head'],
    parentID: PanelManageLayer.POPUPLAYER,
    // This entry does not spread `window` and lists its packages itself, without `Activity`.
    // Changes to `window` do not reach it.
    record: () => new ActivityOpenningParam(),
  },
  {
    ...fortune,
    name: PanelManageIdx.ACTIVITY_COPY_CARD,
    _class: 'ActivityCopyCard',
    record: () => new ActivityCopyCardData(),
  },
  {
    ...welfare,
    name: PanelManageIdx.ACTIVITY_TREASURE_TASK,
    _class: 'ActivityTreasureExp',
    record: () => new ActivityTreasureData(),
  },
  {
    ...welfare,
    name: PanelManageIdx.ACTIVITY_TREASURE_BEST,
    _class: 'ActivityTreasureBest',
    // Same class as in the entry above, but a separate object: what is set in the record of one
    // treasure window does not appear in the other.
    record: () => new ActivityTreasureData(),
  },
  {
    ...window,
    name: PanelManageIdx.ACTIVITY_DIAOCHA,
    _class: 'Activity_DiaoCha',
    record: () => new DiaoChaParam(),
  },
  {
    ...welfare,
    name: PanelManageIdx.WELFATE_OBTAIN_DOUBLEITEM,
    _class: 'ObtainDoubleItem_Dialog',
    record: () => new ObtainDoubleItem_DialogData(),
  },
);

// Adds pages to the task dialog, which is not among the panels registered here. Their code is also
// imported only when the function is called.
addPages(PanelManageIdx.TASK_DLG, () => import('./taskPages'));

/**
 * Exists for the type checker alone and produces no code. Because this file has imports, the block
 * extends the interfaces of `core/features` instead of declaring a new module. Each event maps to
 * a tuple with the arguments that its listeners receive.
 */
declare module '../core/features' {
  interface EventData {
    [GameEventType.ACTIVITY_BUY_STATE_UPDATE]: [activityId: number];
    /**
     * Carries the whole reply, typed by the same request name under which `recvRank` is registered
     * above. If that name changes, both places must follow.
     */
    [GameEventType.ACTIVITY_RANK]: [reply: Reply<'ProtoActivity_ActivityGetRankReq'>];
    /**
     * Carries just the id, unlike the other ranking events, which pass on the reply.
     */
    [GameEventType.ACTIVITY_RANKLOG]: [activityId: number];
    [GameEventType.ACTIVITY_RANK_MINISTER]: [reply: Reply<'ProtoActivity_ActivityMinisterRankReq'>];
    [GameEventType.ACTIVITY_RANK_MINISTER_SEARCH]: [reply: Reply<'ProtoActivity_ActivitySearchMinisterRankReq'>];
    [GameEventType.ACTIVITY_RANK_SEARCH]: [reply: Reply<'ProtoActivity_ActivitySearchRankReq'>];
    [GameEventType.ACTIVITY_RECRUIT]: [drawn: { activityId: number; strIdx: string }];
    [GameEventType.ACTIVITY_RESULTINFO_UPDATE]: [changed: { activityId: number }];
    /**
     * Identifies the change by `mapId`, not by `activityId` as the neighbouring events do.
     */
    [GameEventType.ACTIVITY_TREASURE_UPDATE]: [changed: { mapId: number }];
    /**
     * The argument is optional, so a listener must cope with `undefined` and cannot assume that
     * one particular activity is named.
     */
    [GameEventType.ACTIVITY_UPDATE]: [changed?: { activityId: number }];
  }
  interface FeatureClasses extends Provided<typeof classes> {}
  // Combines the three lists, so a panel added to one of them is typed without a change here. A
  // further list from `addPanels` must be added to this line. If two lists gave the same key
  // incompatible types, the compiler would reject the interface.
  interface PanelTypes extends TypesOf<typeof panels>, TypesOf<typeof activities>, TypesOf<typeof windows> {}
}
