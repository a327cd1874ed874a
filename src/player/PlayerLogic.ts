import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { MessageBoxPriorityType } from '../core/MessageBoxPriorityType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { TransitionName } from '../engine/ui/UiShapes';
import { EveDemonArmyLogic } from '../events/EveDemonArmyLogic';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply, type RequestName } from '../proto/Proto';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { CommonLabelController } from '../ui/widgets/CommonLabelController';
import { showRewards } from '../ui/widgets/showRewards';
import { PHANTOM_SKIN } from '../ui/widgets/slotContent';
import { CharData } from './CharData';
import { ColorGoldSwitchType } from './ColorGoldSwitchType';
import { FuncMiss, FuncMissProc } from './FuncMissProc';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { WarGodRequest } from './WarGodRequest';

type Get<N extends `ProtoPlayer_${string}` & RequestName> = Reply<N>;
type AttributePush = Get<'ProtoPlayer_PlayerSyncLocalAttrReq'>;
type AntiAddiction = Get<'ProtoPlayer_PlayerAntiAddictionReq'>;

const { API } = Proto;
const OFFICER_MISSIONS = 'CityOfficerLevel';
const KING_MISSIONS = 'KingMission';
const NOT_MADE_TEXT = 212147;
/** Values of `reason` for play-time notices that are shown at once. Other notices wait until the player is on a map. */
const URGENT_REASONS = [1, 3];
const LOG_OUT_TEXT = 105435;
const OK_TEXT = 105436;
// Values of `cover` in messages with marks of one-time rewards.
const NO_MARKS = 0;
/** The message has the marks that the player's own request has just set, with their rewards. */
const CLAIMED_MARKS = 1;
/** The message contains all marks, not only changed ones. */
const ALL_MARKS = 3;
/** Mark for the reward of a player who has both recruitment passes: "time_item id_count". */
const PASSES_REWARD_MARK = 'recruitSpe_com';
/** Value of `treasureStatus` while the field map is not closed for maintenance. */
const FIELD_MAP_IS_OPEN = 0;
const FIELD_MAP_OPENS_AFTER_MS = 2000;
const POWER_SHOWN_AFTER_MS = 100;
const BATTLES_PER_TEST = 10;
/** Value of `wushengResType` after which the next message about the war god opens no window. */
const OPENS_NO_WINDOW = WarGodRequest.UPGRADE;
/** Value of `SelectedResIdx` in the window `RMAP_SHOW_EXPLORE` while it searches for monsters. */
const MONSTERS = 0;

/**
 * Whether a message contains the results of a test instead of marks. In debug mode 3, developers can set the mark
 * `testBat10`: the server then runs the same battle ten times and replies with ten results.
 */
const isBattleTest = (marks: Record<string, string>): boolean =>
  GameConfig.debugMsg === 3 && !!hostPage.testBat10 && marks.testBat0 !== undefined;

function logBattleTest(results: Record<string, string>): void {
  for (let i = 0; i < BATTLES_PER_TEST; i++) console.log(i + 1, results[`testBat${i}`]);
}

/** Shows a message for each task of an office that is done in `newState`, but was not yet done in `oldState`. */
function announceDoneTasks(oldState: FuncMiss, newState: Messages['ProtoPlayer.PlayerFuncMiss']): void {
  for (const [id, newTasks] of Object.entries(newState.miss)) {
    const oldTasks = oldState.procs.get(Number(id)) ?? new FuncMissProc();
    oldTasks.MissAchieveTips(newTasks, Number(id));
  }
}

const currentScene = (): SceneType | 0 => ManageBasis.SceneManage.CurrSceneID;
const isOnMap = () => ([SceneType.WMAP, SceneType.HOME, SceneType.RMAP] as (SceneType | 0)[]).includes(currentScene());

/**
 * Receives changes of the player's own state, such as level, power and marks of one-time rewards, and sends the
 * requests that change it. The state itself is in `CharData`. Each changed attribute raises
 * `PLAYER_ATTR_UPDATE_SPECIFY`, and windows that show it then update themselves.
 */
export class PlayerLogic {
  static battleSyncDelayCache: AttributePush[] = [];
  static accumulateDt: Record<number, number> = {};
  static accumulateScDt: Record<number, Record<number, number>> = {};
  static accumulateMulDt: Record<string, number> = {};
  static funcMissDt: Record<string, FuncMiss> = {};
  static isInitAccumulate = true;
  static wushengResType: number = WarGodRequest.UPGRADE;
  static aryRewards: string[] = [];

  static receiveLogin(): void {
    PlayerLogic.isInitAccumulate = true;
  }

  static clearData(): void {
    timer.clearAll(PlayerLogic);
    PlayerLogic.battleSyncDelayCache = [];
    PlayerLogic.accumulateDt = {};
    PlayerLogic.accumulateScDt = {};
    PlayerLogic.accumulateMulDt = {};
    PlayerLogic.funcMissDt = {};
    PlayerLogic.isInitAccumulate = true;
  }

  // Attributes of the player

  static sendSyncLocalAttr(): void {
    Requests.send(API.ProtoPlayer_PlayerSyncLocalAttrReq);
  }

  /**
   * Updates the attributes. During a battle, changes of experience wait for its end, so that no level-up window
   * interrupts it.
   */
  static recvSyncLocalAttr(push: AttributePush): void {
    const newLevel = num(push.attrs[SysGameConfig.PLAYER_ATTR_LV]);
    const isLevelUp = newLevel > 0 && !!CharData.lv && newLevel !== CharData.lv;
    // The tutorial must see the old level, which is overwritten below.
    if (isLevelUp) ManageBasis.GuideMain?.sendSaveGuide(CharData.lv, newLevel);
    const hasExperience = !!num(push.attrs[SysGameConfig.PLAYER_ATTR_EXP]);
    const mustWait = currentScene() === SceneType.BATTLE && hasExperience;
    if (mustWait) PlayerLogic.battleSyncDelayCache.push(push);
    else PlayerLogic.storeAtOnce(push);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerSyncLocalAttrReq);
  }

  /** Stores attributes during a battle too. Older updates that wait for its end must not overwrite them later. */
  private static storeAtOnce(push: AttributePush): void {
    for (const waitingPush of PlayerLogic.battleSyncDelayCache)
      for (const id of Object.keys(push.attrs)) delete waitingPush.attrs[id];
    PlayerLogic.dealSyncLocalAttr(push);
  }

  /** Applies the updates that have waited for the end of a battle. Called when the battle scene has closed. */
  static dealBattleSyncDelayCache(): void {
    const waitingPushes = PlayerLogic.battleSyncDelayCache;
    PlayerLogic.battleSyncDelayCache = [];
    for (const push of waitingPushes) PlayerLogic.dealSyncLocalAttr(push);
  }

  /** Stores the attributes that the server has sent, and raises an event for each one that has changed. */
  static dealSyncLocalAttr(push: AttributePush): void {
    const attributes = CharData.m_aryBaseAttr;
    for (const [key, wireValue] of Object.entries(push.attrs)) {
      const id = Number(key);
      const before = attributes[id] as number | undefined;
      const value = num(wireValue);
      attributes[id] = value;
      if (before !== value) {
        GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, { resID: id, lastValue: before!, value });
        PlayerLogic.attributeChanged(id, before, value);
      }
      // The strength of the demon army depends on the world level.
      if (id === SysGameConfig.PLAYER_ATTR_WORLDLV) {
        EveDemonArmyLogic.sendDemonArmyTrialInfo();
        EveDemonArmyLogic.sendDemonArmyTrialRank();
      }
    }
    // This update may have waited for the end of a battle: add the stamina that has grown since.
    CharData.timeUpdateTili();
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE);
  }

  /** Updates what depends on a changed attribute. `before` is undefined if the server sends it for the first time. */
  private static attributeChanged(id: number, before: number | undefined, value: number): void {
    switch (id) {
      case SysGameConfig.PLAYER_ATTR_LV:
        PlayerLogic.levelChanged(before, value);
        break;
      case SysGameConfig.PLAYER_MAX_POWER:
        CharData.TotalPower = value;
        // Another change within this time replaces the call, so that only the last one is shown.
        timer.once(POWER_SHOWN_AFTER_MS, PlayerLogic, PlayerLogic.PowerUpDataShow, [before, value]);
        break;
      case SysGameConfig.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH:
        // Stamina for attacks on the field map.
        GameEventManager.event(GameEventType.PLAYER_QHTL_UPDATE);
        break;
      case SysGameConfig.PLAYER_ATTR_YUANZHENG_MONEY:
        // Coins of the expedition, one of the modes in the list.
        GameEventManager.event(GameEventType.INSTANCE_LIST_UPDATE);
        break;
      case SysGameConfig.PLAYER_ATTR_VIPLV:
        // A higher VIP level allows more attempts, so the windows and red dots that depend on them are updated.
        GameEventManager.event(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE);
        GameEventManager.event(GameEventType.RED_DOT_UPDATE);
        break;
      case SysGameConfig.PLAYER_ATTR_VIPEXP: {
        const isFirstPayment = before === 0 && value !== 0;
        // The activity with the pay discount is for players who have paid before.
        if (isFirstPayment) PlayerLogic.startPayDiscount();
        break;
      }
      case SysGameConfig.PLAYER_ATTR_HUNTWILDLV:
        // The window for hunts moves on to the next monster level.
        PlayerLogic.selectNextMonsters(value);
        GameEventManager.event(GameEventType.RMAP_HUNTWILDLV_UPDATA);
        break;
      case SysGameConfig.PLAYER_ATTR_GOLD: {
        const isSpent = before !== undefined && value < before;
        // Counts the gold that the player has spent.
        if (isSpent) CharData.Goldcost += before - value;
        break;
      }
    }
  }

  private static levelChanged(before: number | undefined, level: number): void {
    GameEventManager.event(GameEventType.PLAYER_LV_UPDATE);
    CharData.m_nLastPlayerLevel ||= level;
    ManageBasis.classes.BuildData.instance.updateBuildLock();
    // A level-up window that is open or loading already shows all levels gained.
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.PLAYER_UPLEVEL, true))
      openPanel(PanelManageIdx.PLAYER_UPLEVEL, { lastPlayerLv: before });
  }

  /** The pay discount is offered after the first payment, so its activity must be shown now. */
  private static startPayDiscount(): void {
    const activity = ManageBasis.ActivityLogic?.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT);
    if (activity) GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId: activity.activityId }]);
  }

  /**
   * Selects the next monster level in the window `RMAP_SHOW_EXPLORE` if the player has just hunted the selected level.
   */
  private static selectNextMonsters(huntedLevel: number): void {
    const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.RMAP_SHOW_EXPLORE, false);
    // An open window keeps what the player has selected in it.
    const isClosed = !!panel && !panel.parent;
    if (isClosed && panel.SelectedResIdx === MONSTERS && panel.SelectIdx === huntedLevel)
      panel.SelectIdx = huntedLevel + 1;
  }

  /** Shows how the power of the player's strongest team grows. */
  static PowerUpDataShow(before: number | undefined, value: number): void {
    const hasGrown = before !== undefined && value > before;
    if (hasGrown && isOnMap()) PlayerLogic.showPower(before, value, 'ani_style2');
  }

  /** Shows how the power of the hero in the hero window has grown, unless another window covers it. */
  static HeroPowerUpDataShow(before: number, value: number): void {
    const { PanelManage } = ManageBasis;
    if (!isOnMap()) return;
    const isCovered =
      PanelManage.IsPanelShow(PanelManageIdx.PICTRUEBOOK) || PanelManage.IsPanelShow(PanelManageIdx.HERO_WUSHENG);
    if (!isCovered) PlayerLogic.showPower(before, value, 'ani_style1');
  }

  private static showPower(before: number, value: number, style: TransitionName<'Common/Com_power'>): void {
    CommonLabelController.addController({
      strConName: 'Com_power',
      strTxName: 'fade_in',
      strConTxName: style,
      mapParam: { currentNumber: before, targetNumber: value },
    });
  }

  // Notices about the time played

  /** Called when the server sends a notice about the time played. */
  static getAntiAddiction(notice: AntiAddiction): void {
    if (URGENT_REASONS.includes(notice.reason)) PlayerLogic.showAntiAddiction(notice);
    else PlayerLogic.getTipsNew(notice);
  }

  /** Shows a notice that is not urgent as soon as the player is on a map, so that it does not disturb a battle. */
  static getTipsNew(notice: AntiAddiction): void {
    timer.clear(PlayerLogic, PlayerLogic.getTips);
    if (PlayerLogic.mayInterrupt()) PlayerLogic.showAntiAddiction(notice);
    else timer.loop(1000, PlayerLogic, PlayerLogic.getTips, [notice]);
  }

  private static getTips(notice: AntiAddiction): void {
    if (!PlayerLogic.mayInterrupt()) return;
    timer.clear(PlayerLogic, PlayerLogic.getTips);
    PlayerLogic.showAntiAddiction(notice);
  }

  private static mayInterrupt(): boolean {
    return isOnMap() && !ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.SCENE_JUMP_ANIM);
  }

  /** Shows a notice about the time played. After an urgent one, the player must log out. */
  private static showAntiAddiction({ reason, remaining, message }: AntiAddiction): void {
    const mustLogOut = URGENT_REASONS.includes(reason);
    const logOut = Callback.of(null, () => ManageBasis.SceneManage.changeScene(SceneType.LOGIN, true));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      title: '',
      content: message,
      reason,
      remaining,
      cantClose: true,
      popupID: MessageBoxID.ANTI_TIPS,
      priority: MessageBoxPriorityType.Priority,
      rightBtn: TemplateReader.getLanguageById(mustLogOut ? LOG_OUT_TEXT : OK_TEXT),
      okHandler: mustLogOut ? logOut : null,
    });
  }

  // Counters, and progress of missions

  /** Stores counters of what the player has done, and the progress of missions. Only changed entries arrive. */
  static recvPlayerAccumulateDt(reply: Get<'ProtoPlayer_PlayerAccumulateReq'>): void {
    PlayerLogic.storeCounters(reply);
    for (const [feature, missions] of Object.entries(reply.funcMiss)) PlayerLogic.updateMissions(feature, missions);
    // From now on, `updateMissions` announces tasks that are done.
    PlayerLogic.isInitAccumulate = false;
  }

  /** Stores the changed counters. Some also have parts, such as the victories in each game mode. */
  private static storeCounters(reply: Get<'ProtoPlayer_PlayerAccumulateReq'>): void {
    const { data: counters, scdata: countersWithParts, muldata: namedCounters } = reply;
    for (const [type, count] of Object.entries(counters?.scdata ?? {}))
      PlayerLogic.accumulateDt[Number(type)] = num(count);
    for (const [type, { scdata: parts }] of Object.entries(countersWithParts)) {
      const storedParts = (PlayerLogic.accumulateScDt[Number(type)] ??= {});
      for (const [part, count] of Object.entries(parts)) storedParts[Number(part)] = num(count);
    }
    for (const [name, count] of Object.entries(namedCounters)) PlayerLogic.accumulateMulDt[name] = num(count);
  }

  /** Stores the missions of a game feature, and updates the windows that show them. */
  private static updateMissions(feature: string, newState: Messages['ProtoPlayer.PlayerFuncMiss']): void {
    const missions = (PlayerLogic.funcMissDt[feature] ??= new FuncMiss());
    // The first state after the login contains tasks that were done long ago.
    const hasNews = !PlayerLogic.isInitAccumulate;
    if (feature === OFFICER_MISSIONS && hasNews) announceDoneTasks(missions, newState);
    missions.update(newState);
    if (feature === OFFICER_MISSIONS) GameEventManager.event(GameEventType.CITY_OFFICER_MISS_UODATA);
    if (feature === KING_MISSIONS) GameEventManager.event(GameEventType.KING_MISSION_UPDATE);
  }

  /** The counter `type`, or with `subKey` one of its parts. */
  static getAccumulateVal(type: number, subKey: number): number {
    const count = subKey === 0 ? PlayerLogic.accumulateDt[type] : PlayerLogic.accumulateScDt[type]?.[subKey];
    return count ?? 0;
  }

  // Colour gold, rewards and marks for one-time rewards

  /**
   * Stores which products cost or give colour gold, a resource that replaces payments in money. The reply is empty on
   * servers without colour gold.
   */
  static recvPlayerGetDiamondInfo(reply: Get<'ProtoPlayer_PlayerGetDiamondInfoReq'>): void {
    const { map: productLists, open: appliesToAllProducts } = reply;
    const hasColorGold = appliesToAllProducts || Object.keys(productLists).length > 0;
    if (!hasColorGold) return;
    const { ColorGoldSwitchType_R2C: COLOUR_GOLD_FOR_MONEY, ColorGoldSwitchType_C2G: GOLD_FOR_COLOUR_GOLD } =
      ColorGoldSwitchType;
    const productsByKind: typeof CharData.m_mapColorGoldSwitch = {
      [COLOUR_GOLD_FOR_MONEY]: [],
      [GOLD_FOR_COLOUR_GOLD]: [],
    };
    for (const [kind, products] of Object.entries(productLists))
      productsByKind[Number(kind) as ColorGoldSwitchType] = products.split(',');
    if (appliesToAllProducts) {
      // While an app store reviews the game (`iosVerify`), all prices are in money. That ends here.
      GameConfig.iosVerify = false;
      // All other products cost colour gold as soon as there is a list for them, even an empty one.
      productsByKind[ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT] = [];
    }
    CharData.m_mapColorGoldSwitch = productsByKind;
    GameEventManager.event(GameEventType.PLAYER_COLOR_GOLD_SWITCH);
  }

  static recvPlayerFunctionLvReward(reply: Get<'ProtoPlayer_PlayerFunctionLvRewardReq'>): void {
    CharData.FunGotIds = [...reply.ids];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerFunctionLvRewardReq);
  }

  static recvPlayerGetFunctionRewardResp({ id }: Get<'ProtoPlayer_PlayerGetFunctionRewardReq'>): void {
    (CharData.FunGotIds ??= []).push(id);
    showRewards(TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, id)?.targetReward ?? '');
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetFunctionRewardReq, [id]);
  }

  /** Stores marks of one-time rewards, and shows the rewards that the player has just claimed. */
  static recvPlayerComRwdSign({ cover: kind, signMap: marks }: Get<'ProtoPlayer_PlayerGetComRwdSignReq'>): void {
    if (kind === NO_MARKS) return;
    if (isBattleTest(marks)) {
      // Developers get the result of a battle test in the same message.
      logBattleTest(marks);
      return;
    }
    if (kind === ALL_MARKS) CharData.comRwdSignMap = {};
    const storedMarks = (CharData.comRwdSignMap ??= {});
    const hasClaimed = kind === CLAIMED_MARKS;
    for (const [key, value] of Object.entries(marks)) {
      storedMarks[key] = value;
      if (hasClaimed) PlayerLogic.showRewardOfMark(key, value);
    }
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetComRwdSignReq, []);
    const hasClaimedPassesReward = hasClaimed && Object.hasOwn(marks, PASSES_REWARD_MARK);
    // The window with the recruitment passes is drawn again.
    if (hasClaimedPassesReward) GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  /** Shows the reward that the player has claimed with a mark. Most marks have none. */
  private static showRewardOfMark(key: string, value: string): void {
    if (key === PASSES_REWARD_MARK) {
      // "time_item_count"
      const [, item, count] = value.split('_');
      showRewards(`${GameDataConfig.COST_TYPE_ITEM}:${item}:${count}`);
    } else if (key === 'playRwd') {
      // The value is the reward itself.
      showRewards(value);
    } else if (key === 'guideUserRatings') {
      GameEventManager.event(GameEventType.WELLCOMMENTGIFT);
      showRewards(TemplateReader.getGameConfig(Setting.REVIEW_GIFT));
    }
  }

  static recvPlayerBindPhoneRewardResp(): void {
    CharData.BindPhoneRewards = true;
    showRewards(PlayerLogic.aryRewards.join(','));
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerBindPhoneRewardReq);
  }

  static recvFreeBox(reply: Get<'ProtoPlayer_PlayerFreeBoxInfoReq'>): void {
    CharData.freeBoxLog = { ...reply.states };
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerFreeBoxInfoReq);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  static recvGetFreeBox(reply: Get<'ProtoPlayer_PlayerGetFreeBoxReq'>): void {
    Object.assign(CharData.freeBoxLog, reply.states);
    showRewards(reply.rewards);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetFreeBoxReq);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  // Closing the field map for maintenance, and opening it again

  /** Closes the field map for maintenance, or opens it again. A player who is on the map must leave it. */
  static recvReturnQinHuangTreasureStatus({ treasureStatus }: { treasureStatus: number }): void {
    timer.clear(PlayerLogic, PlayerLogic.openTreasureMap);
    // A map that opens again counts as closed for another moment.
    CharData.RMapStatus = false;
    if (treasureStatus === FIELD_MAP_IS_OPEN)
      timer.once(FIELD_MAP_OPENS_AFTER_MS, PlayerLogic, PlayerLogic.openTreasureMap);
    else if (currentScene() === SceneType.RMAP) PlayerLogic.showMapIsClosed();
  }

  /** Shows that the field map has closed. Any answer leads back to the previous scene. */
  private static showMapIsClosed(): void {
    const leaveMap = () => Callback.of(null, () => ManageBasis.SceneManage.ComeBackScene());
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById(Text.MAP_CLOSED),
      okHandler: leaveMap(),
      closeHandler: leaveMap(),
    });
  }

  /** Opens the field map after maintenance and requests its data, which may have changed. */
  private static openTreasureMap(): void {
    CharData.RMapStatus = true;
    GameEventManager.event(GameEventType.RMAP_MAINTAIN_STATE_OPEN);
    ManageBasis.ResouMapLogic.sendRefreshAreaQinHuangTreasureMap(0);
    ManageBasis.ResouMapLogic.sendGetStartAreaInfo();
    FourServerWarLogic.sendGetFactionsInfoReq();
  }

  // God beasts, war drum, war god

  static recvUpStar(reply: Get<'ProtoPlayer_PlayerMountUpStarReq'>): void {
    CharData.m_mountStar[reply.mountId] = reply.star;
    openPanel(PanelManageIdx.TEMPLE_HORSE_STAR_UP, { star: reply.star, horseid: reply.mountId });
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerMountUpStarReq, reply);
  }

  /** Stores the war drum's new level, and redraws the temple in the home city, which contains the drum. */
  static recvUpgradeZhangu(reply: Get<'ProtoPlayer_PlayerUpgradeZhanguReq'>): void {
    CharData.UpgradeZhangu(reply.zhanguLv);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerUpgradeZhanguReq, reply);
    GameEventManager.event(GameEventType.TEMPLE_DUMP_ACTIVITY);
    const temple = ManageBasis.classes.BuildData.getBuildInfoByBuildID(GameDataConfig.BUILD_ID_TEMPLE) as
      | { landID?: number }
      | null
      | undefined;
    GameEventManager.event(GameEventType.BUILD_UPDATE, { landID: temple?.landID });
  }

  static recvZhanguPower(reply: Get<'ProtoPlayer_PlayerGetZhanguAddPowerReq'>): void {
    CharData.m_DrumPower = num(reply.power);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetZhanguAddPowerReq, reply);
  }

  /**
   * Stores the state of the war god, and opens or draws the window for which it was requested. The server also sends
   * the state without a request, whenever the player's power changes.
   */
  static recvWuShengUpgrade(reply: Get<'ProtoPlayer_PlayerWushengUpgradeReq'>): void {
    CharData.wushengLv = reply.wushengLv;
    CharData.m_wushengInfo = reply.baseInfo;
    CharData.totalwushengPower = num(reply.totalPower);
    CharData.m_openPower = reply.openPower;
    GameEventManager.event(GameEventType.HERO_WUSHENG_UPDATE);
    const { wushengResType: purpose } = PlayerLogic;
    if (purpose === WarGodRequest.OPEN_WINDOW) openPanel(PanelManageIdx.HERO_WUSHENG);
    if (purpose === WarGodRequest.REFRESH_PAGE) GameEventManager.eventMsg(API.ProtoPlayer_PlayerWushengUpgradeReq);
    // The next message may come without a request.
    PlayerLogic.wushengResType = OPENS_NO_WINDOW;
  }

  static recvChangeMount(reply: Get<'ProtoPlayer_PlayerChangeMountReq'>): void {
    CharData.m_selMountId = reply.mountId;
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerChangeMountReq, reply);
  }

  /**
   * Raises the event without the reply. The page of the god beasts then animates its bar and shows the changed
   * attributes.
   */
  static recvActiveMount({ actMountId }: Get<'ProtoPlayer_PlayerActiveMountReq'>): void {
    CharData.m_actMountId = [...actMountId];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerActiveMountReq);
  }

  static recvMountUpRank(reply: Get<'ProtoPlayer_PlayerMountUpRankReq'>): void {
    CharData.m_mountIdx = reply.mountIndex;
    CharData.m_mountExp = reply.mountExp;
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerMountUpRankReq);
  }

  static recvMountUpSkill(reply: Get<'ProtoPlayer_PlayerMountUpSkillReq'>): void {
    CharData.m_mountSkillAry = [...reply.mountSkLv];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerMountUpSkillReq, reply);
  }

  // Home building skins

  static recvBuildSkins(reply: Get<'ProtoPlayer_PlayerGetActivateBuildingSkinsReq'>): void {
    ManageBasis.classes.BuildData.actSkinArray = [...reply.activateBuildingSkinId];
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerGetActivateBuildingSkinsReq);
  }

  static recvActBuildSkin(reply: Get<'ProtoPlayer_PlayerActivateBuildingSkinReq'>): void {
    ManageBasis.classes.BuildData.actSkinArray = [...reply.activateBuildingSkinId];
    GameEventManager.event(GameEventType.HOME_BUILD_SKIN_ACTIVE);
  }

  static recvSetBuildSkin({ buildingSkinId }: Get<'ProtoPlayer_PlayerSetBuildingSkinReq'>): void {
    ManageBasis.classes.BuildData.instance.wearSkin(buildingSkinId);
    GameEventManager.event(GameEventType.HOME_BUILD_SKIN_UPDATE);
  }

  // Requests about god beasts, war drum and war god

  static sendUpStar(mountId: number): void {
    Requests.send(API.ProtoPlayer_PlayerMountUpStarReq, { mountId }, { once: mountId });
  }

  static sendActiveMount(mountId: number): void {
    Requests.send(API.ProtoPlayer_PlayerActiveMountReq, { mountId }, { once: mountId });
  }

  static sendChangeMount(mountId: number): void {
    Requests.send(API.ProtoPlayer_PlayerChangeMountReq, { mountId }, { once: true });
  }

  static sendMountUpSkill(site: number, level: number): void {
    Requests.send(API.ProtoPlayer_PlayerMountUpSkillReq, { site, level }, { once: site });
  }

  static sendMountUpRan(): void {
    Requests.send(API.ProtoPlayer_PlayerMountUpRankReq, {}, { once: true });
  }

  static sendUpgradeZhangu(): void {
    Requests.send(API.ProtoPlayer_PlayerUpgradeZhanguReq, {}, { once: true });
  }

  static sendZhanguPower(): void {
    Requests.send(API.ProtoPlayer_PlayerGetZhanguAddPowerReq);
  }

  /** Requests the state of the war god. Without `type`, also upgrades him. */
  static sendWuShengUpgrade(type?: WarGodRequest): void {
    const isUpgrade = type === undefined;
    PlayerLogic.wushengResType = type ?? WarGodRequest.UPGRADE;
    Requests.send(API.ProtoPlayer_PlayerWushengUpgradeReq, { type }, { once: isUpgrade });
  }

  // Phantom cards, which change the appearance of heroes and troops

  /** Merges two phantom cards of the same quality. With luck, the result is a card of the next quality. */
  static sendPlayerMakePhantomBodyReq(phantomBodyId: number[]): void {
    Requests.send(
      API.ProtoPlayer_PlayerActivatePhantomBodyReq,
      { phantomBodyId },
      { once: true, context: phantomBodyId },
    );
  }

  /** Shows the result of merging two phantom cards. If merging has failed, `card` is the one that the player keeps. */
  static recvMakePhantom(reply: Get<'ProtoPlayer_PlayerActivatePhantomBodyReq'>): void {
    const { isSuccess, phantomBodyInfo: card } = reply;
    const mergedCards = Requests.answered as number[];
    CharData.takePhantoms(card ? [card] : [], mergedCards);
    if (isSuccess && card) showRewards([`${PHANTOM_SKIN}:${num(card.heroSkinId)}:1`, ...splitList(reply.rewardStr)]);
    else prompt(NOT_MADE_TEXT);
    GameEventManager.eventMsg(API.ProtoPlayer_PlayerActivatePhantomBodyReq, reply);
  }

  static recvPhantoms({ phantomBodyInfo }: Get<'ProtoPlayer_PlayerUpdatePhantomBodyReq'>): void {
    CharData.takePhantoms(phantomBodyInfo);
  }

  /** Stores the mark `key` on the server: a one-time reward is claimed, or a one-time event has happened. */
  static sendPlayerComRwdSign(key: string, value: string): void {
    Requests.send(API.ProtoPlayer_PlayerGetComRwdSignReq, { key, value }, { once: `${key}_${value}` });
  }

  static sendPlayerGetDiamondInfo(): void {
    Requests.send(API.ProtoPlayer_PlayerGetDiamondInfoReq);
  }

  static sendPlayerFunctionLvRewardReq(): void {
    Requests.send(API.ProtoPlayer_PlayerFunctionLvRewardReq);
  }

  static sendPlayerGetFunctionRewardReq(id: number): void {
    Requests.send(API.ProtoPlayer_PlayerGetFunctionRewardReq, { id }, { once: id });
  }

  static sendPlayerBindPhoneRewardReq(rewards: string[]): void {
    PlayerLogic.aryRewards = rewards;
    Requests.send(API.ProtoPlayer_PlayerBindPhoneRewardReq, {}, { once: true });
  }

  static sendGetFreeBox(planId: number): void {
    Requests.send(API.ProtoPlayer_PlayerGetFreeBoxReq, { planId }, { once: planId });
  }

  static sendFreeBox(): void {
    Requests.send(API.ProtoPlayer_PlayerFreeBoxInfoReq);
  }

  static sendBuildSkin(): void {
    Requests.send(API.ProtoPlayer_PlayerGetActivateBuildingSkinsReq);
  }

  static sendActBuildSkin(skinId: number): void {
    Requests.send(API.ProtoPlayer_PlayerActivateBuildingSkinReq, { skinId }, { once: skinId });
  }

  static sendSetBuildSkin(skinId: number): void {
    Requests.send(API.ProtoPlayer_PlayerSetBuildingSkinReq, { skinId }, { once: true });
  }

  /** Logs a step of the tutorial. Steps after a lost connection, such as the message about it, are not logged. */
  static sendPlayerLogPanel(text: string): void {
    if (ManageBasis.GameSocket.canSend()) Requests.send(API.ProtoPlayer_PlayerLogReq, { text });
  }
}
