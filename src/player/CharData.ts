import type { ActivityLogic } from '../activity/ActivityLogic';
import { canPay } from '../core/costs';
import { DAY, GAME_DAY_START, gameDay } from '../core/day';
import { channel, edition } from '../core/edition';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { hostPage } from '../core/hostPage';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType, TAVO_PLATFORMS } from '../core/PlatformType';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { starItemsNeeded } from '../court/beastRules';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiLabel } from '../engine/ui/UiLabel';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import type { Reply } from '../proto/Proto';
import { ColorGoldSwitchType } from './ColorGoldSwitchType';
import { Marked } from '../core/Marked';
import { ExpBonus, expRateOf, grownStamina } from './rules';
import { SkinKind } from '../core/SkinKind';

type LoginReply = Reply<'ProtoPlayer_PlayerLoginReq'>;
type PhantomCard = LoginReply['phantomBodyInfo'][number];
type ExpRateRow = ReturnType<typeof TemplateReader.getTemplateArray<'WorldExpRate'>>[number];

const KING_POST = 1;
const WORLD_LEVEL_TEXT = 106067;
const WORLD_LEVEL_HELP_TEXT = 106068;
const SERVER_LEVEL_TEXT = 106069;
const SERVER_LEVEL_HELP_TEXT = 106070;
/** Id of the setting whose key says whether flashes over cities are hidden, in the table PlayerSetting. */
const CITY_FLASH_SETTING = 6;
/** Key under which `m_mapphantomCards` has the cards for all jobs. */
const ALL_JOBS = -1;
const FRAGMENTS_PER_QUALITY = 10;
/** Levels of the god beasts that have the same experience bar. */
const LEVELS_PER_BAR = 10;
/** Milliseconds between two reports to the statistics that the player is still online. */
const HEARTBEAT_MS = 300_000;
/** Value of `bindPhoneState` after the player has claimed the reward for binding his phone. */
const PHONE_IS_BOUND = 1;
/** Value of `treasureStatus` while the field map is not closed for maintenance. */
const FIELD_MAP_IS_OPEN = 0;

/** Resources that are shown only when their game feature is unlocked. */
const RESOURCE_GATES: Record<number, FunctionManageIdx> = {
  [SysGameConfig.PLAYER_ATTR_GOLD]: FunctionManageIdx.RES_SHOW_GOLD,
  [SysGameConfig.PLAYER_ATTR_SILVER]: FunctionManageIdx.RES_SHOW_SILVER,
  [SysGameConfig.PLAYER_ATTR_FOOD]: FunctionManageIdx.RES_SHOW_FOOD,
  [SysGameConfig.PLAYER_ATTR_WOOD]: FunctionManageIdx.RES_SHOW_WOOD,
  [SysGameConfig.PLAYER_ATTR_STONE]: FunctionManageIdx.RES_SHOW_STONE,
  [SysGameConfig.PLAYER_ATTR_IRON]: FunctionManageIdx.RES_SHOW_IRON,
  [SysGameConfig.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH]: FunctionManageIdx.RES_SHOW_QHPStrength,
};

/** Number of fragments that activate a god beast of this quality. */
const neededFragments = (quality: number): number => FRAGMENTS_PER_QUALITY * Math.max(quality, 1);

/** Job of the hero or troop type for which a phantom card is made; 0 if the card is for any. */
function jobOfSkin(kind: number, id: number): number {
  if (kind === SkinKind.HERO) return TemplateReader.getTemplateById('Hero', id)?.job ?? 0;
  return kind === SkinKind.TROOP ? (TemplateReader.getTemplateById('Army', id)?.job ?? 0) : 0;
}

/**
 * The logged-in player: identity, possessions and the server's clock.
 *
 * `initData` stores the reply to the login, and `PlayerLogic` the changes that the server sends later. All features read
 * the values here. Most methods answer simple questions about them, such as whether the player can pay for something.
 * `clearData` forgets the player when the login screen opens.
 */
export class CharData {
  // Uid, name, head and server of the player. All times are in seconds of the server's clock.
  static m_playerUid = 0;
  static m_name = '';
  /** Id of the hero whose picture the player has chosen. */
  static m_headId = 0;
  /** Path of this hero's picture. */
  static m_playerHead = '';
  static m_nServerID = 0;
  /** When the player's server was opened. */
  static m_startOpenTimeStamp = 0;
  /** When the player was created. */
  static CharCreateTime = 0;
  /** Time of the last login, which also happens after each lost connection. */
  static CharloginTime = 0;

  // Level, resources and power
  /**
   * Level, resources and other attributes by id (`PLAYER_ATTR_…` of `SysGameConfig`). Attributes that the server has not
   * sent yet have no entry.
   */
  static m_aryBaseAttr: Record<number, number> = {};
  /** The server's level, which rises with each reset of the world. `NpcCounterattackLogic` sets it. */
  static severLv = 0;
  /** How often the world was reset (all legions lose their cities). -1 until the server has sent this number. */
  static oldresetTimes = -1;
  /** Power of the player's strongest team. */
  static TotalPower = 0;
  /** Sum of the power of the player's five strongest heroes. `HeroData` computes it. */
  static ToFivePower = 0;
  /**
   * The player's power when he lost the last battle of the campaign; 0 after a victory. Until his power is higher, no
   * hint leads him to the next battle.
   */
  static m_nZXBattleLosePower = 0;
  /** The player's rank by power. 0 until he has opened that ranking. */
  static powerRank = 0;
  /** All gold that the player has ever spent. */
  static Goldcost = 0;

  // God beasts, which the messages call mounts
  /** Ids of the active beasts. */
  static m_actMountId: number[] = [];
  /** Id of the beast that the player rides; 0 if he has none. */
  static m_selMountId = 0;
  /** Level that all beasts share, as a row id of the table `HorseLv`. 0 until the first beast is active. */
  static m_mountIdx = 0;
  /** Experience since this level was reached. */
  static m_mountExp = 0;
  /** Levels of the first, second, … skill of a beast. All beasts share them. */
  static m_mountSkillAry: number[] = [];
  /** Number of stars by beast id. */
  static m_mountStar: Record<string, number> = {};

  // War drum and war god
  static m_DrumLv = 0;
  /** Power that the war drum adds to each team. */
  static m_DrumPower = 0;
  static m_wushenglv = 0;
  /**
   * The war god's present level, as "power from this level to the next:total power at the start of this
   * level:attributes:highest level". Null until the server has sent it.
   */
  static m_wushengInfo: unknown = null;
  /** Power of all heroes together, which decides whether the war god can rise. */
  static totalwushengPower = 0;
  /** Value of `totalwushengPower` that unlocks the war god. */
  static m_openPower = 0;

  // Phantom cards, which change the appearance of heroes and troops
  static m_phantomCards: PhantomCard[] = [];
  /** The same cards by kind (`SkinKind`) and job. Each kind also has a list for `ALL_JOBS`. */
  static m_mapphantomCards: Record<number, Record<number, PhantomCard[]>> = {};

  // Tutorial
  /** The last save point, at which an unfinished lesson resumes. 0 for new players, -1 if there is nothing to resume. */
  static m_guideStep = -1;
  /** Ids of all save points that the player has reached. */
  static m_guideDone: string[] = [];

  // Rewards that the player has claimed
  /** Rewards for the power of the strongest heroes and for recommended line-ups (activity "getting stronger"). */
  static LineUp: LoginReply['lineup'];
  /** Whether the player has claimed the gift for following the game's official account. */
  static FollowGifts = false;
  /** Whether the player has claimed the gift for binding a phone. */
  static BindPhoneRewards = false;
  /** Game features (row ids of `FUNCTION_LV`) whose reward was claimed. Null until the server has sent them. */
  static FunGotIds: number[] | null = null;
  /** Marks of one-time rewards and events, which `checkComRwdSign` reads. Null until the server has sent them. */
  static comRwdSignMap: Record<string, string> | null = null;
  /** Free boxes of the activities with daily payments. The entry "freebox_<plan id>" is 1 if today's box was claimed. */
  static freeBoxLog: Record<string, unknown> = {};

  // State of the world
  /** False while the field map is closed for maintenance. */
  static RMapStatus = true;
  /** The player's rank as a city officer, as a row id of the table `CITYOFFICERLEVEL`. */
  static PosLv = 0;
  /** Whether the player must still see the animation of the last reset of the world. */
  static m_bCityShowReset = false;
  /** Settings of this server, such as `crossFactionKingStartTime`: the hour of the king war, in seconds after midnight. */
  static m_mapCustom: Record<string, string> = {};
  /** Ids of the products that cost or give colour gold, by group. Groups without colour gold have no entry. */
  static m_mapColorGoldSwitch: Partial<Record<ColorGoldSwitchType, string[]>> = {};
  /** How often this server was merged with others. Always 0, because no message contains it. */
  static m_hefutimes = 0;
  /** Whether activity 148, a web page, has an icon. Always 0, because no message contains it. */
  static BrelinKXShow = 0;
  /** Address of this web page. */
  static BrelinKXUrl = '';

  // Settings that are stored on the device. `readSwitches` reads them.
  /** '1' hides the avatar frames of other players on the maps. */
  static HideHeadFrame: string | null = null;
  /** Whether battles and the field map are drawn with fewer effects and figures. */
  static RMapEasyModel = false;
  /** '1' turns off the flashing warning of attacks on the legion's cities. */
  static CityFlash: string | null = null;
  /** '1' hides the tips above the player's teams on the field map. */
  static RMapBubble: string | null = null;

  // What has happened since the login
  /** Whether the game was slow and has offered the simple display (`RMapEasyModel`). */
  static ShowEasyModel = false;
  /** Whether the player has looked into the bag. Usable items then no longer cause a red dot. */
  static m_isViewBagDlg = false;

  // The server's clock, from which `getCurServerTime` computes the present time
  /** The last time that the server has sent, in seconds. */
  static m_loginServerTime = 0;
  /** The device's clock (`TimeUtil.curTimeStamp`) at that moment. */
  static m_loginClickTime = 0;
  /** Start of the last game day for which `everyDayReset` has run; the time of the login before that. */
  static m_lastEverydayResetTime = 0;

  // Not used: nothing depends on these fields
  static ActivityLogic: ActivityLogic | null = null;
  static m_nScopeType = 0;
  static m_nLastPlayerLevel = 0;
  static charCrossName = '';
  static m_mountSkill1Lv = 1;
  static m_mountSkill2Lv = 0;
  static m_mountSkill3Lv = 0;
  static m_mountSkill4Lv = 0;
  static HeroTeamTips: string | null = null;
  static m_nHomeNoOperTime = 0;
  static m_nWorldNoOperTime = 0;

  // Login, logout and timers

  /** Stores the data of a login reply. The client also logs in again after each lost connection. */
  static initData(reply: LoginReply): void {
    TemplateReader.showLangDebug = reply.langDebug;
    const isSamePlayer = CharData.m_playerUid === num(reply.playerUid);
    CharData.m_playerUid = num(reply.playerUid);
    CharData.m_name = reply.name;
    // When the client logs in again during a session, the level comes with the attribute update, which raises the
    // events of a level-up.
    if (!isSamePlayer || !CharData.lv) CharData.m_aryBaseAttr[SysGameConfig.PLAYER_ATTR_LV] = reply.level;
    CharData.m_headId = reply.icon;
    CharData.m_DrumLv = reply.zhanGuLv;
    CharData.m_guideStep = reply.guideStep;
    CharData.m_guideDone = reply.guideDone.split(',');
    GameDataConfig.guideType = reply.guideType;
    CharData.m_startOpenTimeStamp = num(reply.serverOpenTimestamp);

    CharData.readSwitches();
    CharData.readGodBeasts(reply);
    CharData.m_phantomCards = reply.phantomBodyInfo;
    CharData.initPhantom();
    ManageBasis.classes.HeroTeamLogic.init(reply.batsetupList);

    CharData.LineUp = reply.lineup;
    CharData.TotalPower = num(reply.maxFivePower);
    CharData.FollowGifts = reply.quilloGift;
    CharData.BindPhoneRewards = reply.bindPhoneState === PHONE_IS_BOUND;
    CharData.CharCreateTime = reply.createtime;
    CharData.Goldcost = num(reply.goldcost);
    CharData.RMapStatus = reply.treasureStatus === FIELD_MAP_IS_OPEN;
    CharData.PosLv = reply.posLv;
    // The server sends `showReset` with only one login reply. After a reconnection, a reset of the cities that the
    // player has not seen yet must still be shown.
    const isStillToBeShown = ManageBasis.classes.LoginLogic.IsReconnect && CharData.m_bCityShowReset;
    CharData.m_bCityShowReset = reply.showReset || isStillToBeShown;

    CharData.startTimers();
    if (reply.isNew) {
      ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.CREATE_ROLE);
      ManageBasis.DataStatistics.CreateUpload();
    }
    CharData.m_nServerID = reply.serverId;
    CharData.readSeason(reply);
    CharData.m_mapCustom = { ...reply.customMap };
  }

  /** Stores the player's god beasts, which the messages call mounts, and their skills. */
  private static readGodBeasts(reply: LoginReply): void {
    CharData.m_actMountId = [...reply.actMountId];
    CharData.m_mountStar = reply.mountStar;
    CharData.m_selMountId = reply.selMountId;
    CharData.m_mountIdx = reply.mountIndex;
    CharData.m_mountExp = reply.mountExp;
    CharData.m_mountSkill1Lv = reply.mountSkill1Lv;
    CharData.m_mountSkill2Lv = reply.mountSkill2Lv;
    CharData.m_mountSkill3Lv = reply.mountSkill3Lv;
    CharData.m_mountSkill4Lv = reply.mountSkill4Lv;
    CharData.m_mountSkillAry = reply.mountSkLv;
  }

  /** Stores the state of the contest between four servers. */
  private static readSeason(reply: LoginReply): void {
    const season = ManageBasis.CrossServerLogic;
    if (season) {
      season.scopeType = reply.scope;
      season.fourwartime = reply.fourwartime;
      season.mapServerInfo = { ...reply.fourwarInfo };
    }
    ManageBasis.classes.CrossSettlementLogic.inst.crossShowState = reply.crossShowState;
  }

  /** Forgets the player when the login screen opens, so that the next player does not see his data. */
  static clearData(): void {
    timer.clearAll(CharData);
    GameEventManager.offAllCaller(CharData);
    CharData.m_playerUid = 0;
    CharData.m_name = '';
    CharData.m_headId = 0;
    CharData.m_playerHead = '';
    CharData.m_aryBaseAttr = {};
    CharData.m_nLastPlayerLevel = 0;
    CharData.m_nZXBattleLosePower = 0;
    CharData.CharCreateTime = 0;
    CharData.Goldcost = 0;
    CharData.powerRank = 0;
    CharData.FunGotIds = null;
    CharData.comRwdSignMap = null;

    // God beasts, war drum, war god and phantom cards
    CharData.m_actMountId = [];
    CharData.m_selMountId = 0;
    CharData.m_mountIdx = 0;
    CharData.m_mountExp = 0;
    CharData.m_mountSkillAry = [];
    // The first skill begins at level 1.
    CharData.m_mountSkill1Lv = 1;
    CharData.m_mountSkill2Lv = 0;
    CharData.m_mountSkill3Lv = 0;
    CharData.m_mountSkill4Lv = 0;
    CharData.m_DrumLv = 0;
    CharData.m_DrumPower = 0;
    CharData.m_wushenglv = 0;
    CharData.m_phantomCards = [];

    // Tutorial
    const noStep = -1;
    CharData.m_guideStep = noStep;
    CharData.m_guideDone = [];
    GameDataConfig.guideType = 0;

    // The server's clock, its number and its settings
    CharData.m_loginServerTime = 0;
    CharData.m_loginClickTime = 0;
    CharData.m_lastEverydayResetTime = 0;
    CharData.oldresetTimes = -1;
    CharData.m_nServerID = 0;
    CharData.m_nScopeType = 0;
    CharData.m_mapColorGoldSwitch = {};

    // What has happened since the login
    CharData.m_nHomeNoOperTime = 0;
    CharData.m_nWorldNoOperTime = 0;
    CharData.m_isViewBagDlg = false;
    CharData.ShowEasyModel = false;
  }

  /** Reads settings of the device that are needed often. */
  static readSwitches(): void {
    const cityFlashKey = TemplateReader.getTemplateById('PlayerSetting', CITY_FLASH_SETTING)?.saveData;
    CharData.HideHeadFrame = GameLocalStorage.getItem('showHeadFrame');
    // The simple display is off unless the player turns it on: without effects, battles are hard to follow.
    CharData.RMapEasyModel = GameLocalStorage.getItem('easymodel') === '1';
    CharData.CityFlash = cityFlashKey ? GameLocalStorage.getItem(cityFlashKey) : null;
    CharData.RMapBubble = GameLocalStorage.getItem('bubble');
    CharData.HeroTeamTips = GameLocalStorage.getItem('heroteamtips');
  }

  private static startTimers(): void {
    timer.clearAll(CharData);
    timer.loop(1000, CharData, CharData.timeUpdate);
    timer.loop(HEARTBEAT_MS, CharData, CharData.Login5M);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, CharData, CharData.timeUpdateTili);
  }

  private static Login5M(): void {
    ManageBasis.DataStatistics.HeartbeatUpload();
  }

  /**
   * Starts a new game day at five in the morning. After several days without activity, `everyDayReset` runs only once,
   * and not before the server can be reached.
   */
  private static timeUpdate(): void {
    const now = CharData.time;
    CharData.m_lastEverydayResetTime ||= CharData.m_loginServerTime;
    let nextDayStart = TimeUtil.getMidNightTime(now) + GAME_DAY_START;
    while (nextDayStart <= CharData.m_lastEverydayResetTime) nextDayStart += DAY;
    if (now < nextDayStart || !ManageBasis.GameSocket.isAlive()) return;
    CharData.m_lastEverydayResetTime = nextDayStart;
    CharData.everyDayReset();
  }

  /** Adds the stamina that has grown since the last point, with the same rule as the server. */
  static timeUpdateTili(): void {
    const staminaId = SysGameConfig.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH;
    const sinceId = SysGameConfig.PLAYER_ATTR_LAST_REFRESH_TILI_TIME;
    const attributes = CharData.m_aryBaseAttr;
    const { [staminaId]: oldStamina, [sinceId]: since } = attributes;
    const isReceived = oldStamina !== undefined && since !== undefined;
    if (!isReceived) return;
    const secondsPerPoint = numberSetting(Setting.SECONDS_PER_STAMINA);
    if (!(secondsPerPoint > 0)) return;
    const limit = TemplateReader.getTemplateById('Vip', CharData.vipLv)?.mxPt ?? 0;
    const grown = grownStamina({ stamina: oldStamina, since }, CharData.time, limit, secondsPerPoint);
    attributes[staminaId] = grown.stamina;
    attributes[sinceId] = grown.since;
    if (grown.stamina === oldStamina) return;
    const change = { resID: staminaId, lastValue: oldStamina, value: grown.stamina };
    GameEventManager.event(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, change);
    GameEventManager.event(GameEventType.PLAYER_QHTL_UPDATE);
  }

  // Uid, name, head and tutorial progress

  /** Factor for the bonuses of the ruling dynasty: 1 if the king belongs to the player's legion, otherwise 0. */
  static get selffactionadd(): number {
    const { LegionData, MinisterLogic } = ManageBasis.classes;
    const king = MinisterLogic.inst.getMinisterDataByMinisterID(KING_POST);
    const isKingOfOwnLegion = !!king?.playerUID && king.legionUID === LegionData.inst.legionID;
    return isKingOfOwnLegion ? 1 : 0;
  }

  static get playerUid(): number {
    return CharData.m_playerUid;
  }

  static get charName(): string {
    return CharData.m_name;
  }

  static set charName(value: string) {
    CharData.m_name = value;
  }

  static get getHeadId(): number {
    return CharData.m_headId;
  }

  static set SetHeadId(value: number) {
    CharData.m_headId = value;
  }

  static SetHead(path: string): void {
    CharData.m_playerHead = path;
  }

  static get OpenSeverTimeStamp(): number {
    return CharData.m_startOpenTimeStamp;
  }

  /** Seconds since the login. */
  static get LoginDuration(): number {
    return CharData.CharloginTime ? CharData.time - CharData.CharloginTime : 0;
  }

  static get GuideStep(): number {
    return CharData.m_guideStep;
  }

  static set GuideStep(value: number) {
    CharData.m_guideStep = value;
  }

  static get GuideDone(): string[] {
    return CharData.m_guideDone;
  }

  // The server's clock

  static get loginServerTime(): number {
    return CharData.m_loginServerTime;
  }

  static set loginServerTime(value: number) {
    CharData.m_loginServerTime = value;
  }

  static get loginClickTime(): number {
    return CharData.m_loginClickTime;
  }

  static set loginClickTime(value: number) {
    CharData.m_loginClickTime = value;
  }

  static get time(): number {
    return CharData.getCurServerTime();
  }

  /** The server's time in seconds, with fraction. 0 before the first login. */
  static getCurServerTime(): number {
    return CharData.m_loginServerTime
      ? CharData.m_loginServerTime + TimeUtil.getTimeDiffToNow(CharData.m_loginClickTime)
      : 0;
  }

  /** The start of the next game day, which is at five in the morning. */
  static getDayResetTime(): number {
    const now = CharData.time;
    const startToday = TimeUtil.getMidNightTime(now) + GAME_DAY_START;
    return startToday > now ? startToday : startToday + DAY;
  }

  /** Whether a new game day has begun since `stamp`. */
  static isDayReset(stamp: number): boolean {
    return stamp < CharData.getDayResetTime() - DAY;
  }

  static everyDayReset(): void {
    Requests.spread(() => GameEventManager.event(GameEventType.EVERY_DAY_RESET));
  }

  // Level, resources and power

  static get lv(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_LV);
  }

  static get exp(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_EXP);
  }

  static get vipLv(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_VIPLV);
  }

  static get vipExp(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_VIPEXP);
  }

  static get gold(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_GOLD);
  }

  static get silver(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_SILVER);
  }

  static get armyFood(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_FOOD);
  }

  static get QHPhysicalStrength(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH);
  }

  static get huntWildLv(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HUNTWILDLV);
  }

  static get worldLv(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_WORLDLV);
  }

  static get LONG_BI(): number {
    return CharData.getBaseAttr(GameDataConfig.RESOURCE_ID_LONG_BI);
  }

  static getBaseAttr(id: number): number {
    return CharData.m_aryBaseAttr[id] ?? 0;
  }

  /** How much the player has of a resource or item. */
  static getResValue(id: number | string): number {
    return CharData.m_aryBaseAttr[Number(id)] ?? ManageBasis.classes.BagData.inst.getItemNum(Number(id));
  }

  static getResIsOpen(id: number): boolean {
    const gate = RESOURCE_GATES[id];
    return gate === undefined || FunctionManage.inst.IsOpen(gate);
  }

  static getTotalPower(): number {
    return CharData.getBaseAttr(SysGameConfig.PLAYER_MAX_POWER) || CharData.TotalPower;
  }

  // Prices in colour gold, a resource with which players can pay instead of money

  /** Whether this server uses colour gold for a group of products or, with `id`, for this product of the group. */
  static isColorGoldSwitch(kind = ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, id: number | string = -1): boolean {
    // While an app store reviews the game (`iosVerify`), all prices are in money.
    if (kind === ColorGoldSwitchType.ColorGoldSwitchType_ERROR || GameConfig.iosVerify) return false;
    const products = CharData.m_mapColorGoldSwitch[kind];
    if (!products) return false;
    // The server lists no single products for the default group.
    const isAboutGroup = kind === ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT || Number(id) < 0;
    return isAboutGroup || products.some((product) => Number(product) === Number(id));
  }

  /** Converts a price in money to colour gold. */
  static getRMBExchangeColorGold(price: number): number {
    return Math.round(price * 10);
  }

  static isRMBBuyColorGold(rechargeId: number): boolean {
    return CharData.isColorGoldSwitch(ColorGoldSwitchType.ColorGoldSwitchType_R2C, rechargeId);
  }

  /**
   * Shows on a button how much colour gold (a resource that replaces payments in money) a product costs. If it costs
   * money, the button shows its own title.
   */
  static updateColorGoldButton(
    kind: ColorGoldSwitchType,
    id: number | string = -1,
    button: UiComponent | null = null,
    price = 0,
  ): void {
    if (!button) return;
    const costsColorGold = CharData.isColorGoldSwitch(kind, id);
    button.setPage('c_lable', costsColorGold);
    const label = button.findChild('costLabel') as UiLabel | null;
    if (costsColorGold && label) CharData.writeColorGold(label, price);
  }

  /**
   * Shows on a label how much colour gold (a resource that replaces payments in money) a product costs. If it costs
   * money, the label stays as it is.
   */
  static updateColorGoldLabel(
    kind: ColorGoldSwitchType,
    id: number | string,
    label: UiLabel | null,
    price: number,
  ): void {
    if (!label) return;
    const costsColorGold = CharData.isColorGoldSwitch(kind, id);
    label.setPage('c_lable', costsColorGold);
    if (costsColorGold) CharData.writeColorGold(label, price);
  }

  /** `price` is the price in money. */
  private static writeColorGold(label: UiLabel, price: number): void {
    label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_COLOR_GOLD);
    label.title = String(CharData.getRMBExchangeColorGold(price));
  }

  // Marks (key and time) that the server stores for rewards and events that happen only once

  /** Whether the server has stored the mark `key` for this player: ever, today or in the present game day. */
  static checkComRwdSign(key: string, mode: Marked): boolean {
    const mark = CharData.comRwdSignMap?.[key];
    if (mark === undefined) return false;
    // A mark begins with its time in milliseconds: "1700000000000" or "1700000000000_30113_2".
    const markedAt = Math.floor(Number(mark.split('_')[0]) / 1000);
    if (mode === Marked.TODAY) return TimeUtil.isToday(markedAt);
    if (mode === Marked.THIS_GAME_DAY) return gameDay(markedAt) === gameDay(TimeUtil.curStimeStamp);
    return true;
  }

  // Bonuses on experience

  /** The row with the player's present bonus of this kind (`ExpBonus`), or null if he has none. */
  static getWorldExpRate(kind: number): ExpRateRow | null {
    const { lv } = CharData;
    const isForWorldLevel = kind === ExpBonus.WORLD_LEVEL;
    if (isForWorldLevel && lv < numberSetting(Setting.BONUSES_FROM_LEVEL)) return null;
    const levelsBehindWorld = CharData.worldLv - lv;
    const by = isForWorldLevel ? levelsBehindWorld : CharData.severLv;
    return expRateOf(TemplateReader.getTemplateArray('WorldExpRate'), kind, by, lv) ?? null;
  }

  /** The experience bonus in ten-thousandths. Without `kind`, the sum of all bonuses. */
  static getAddPer(kind?: number): number {
    const kinds = kind === undefined ? [ExpBonus.WORLD_LEVEL, ExpBonus.SERVER_LEVEL] : [kind];
    return kinds.reduce((sum, bonus) => sum + (CharData.getWorldExpRate(bonus)?.rate ?? 0), 0);
  }

  /** Describes both experience bonuses, that for the world level and that for the server level. */
  static getPlayerAdd(): { icon: string; name: number; lv: number; des: number; addper: number }[] {
    return [
      {
        icon: ResConfig.getWorldAddIcon(ExpBonus.WORLD_LEVEL),
        name: WORLD_LEVEL_TEXT,
        lv: CharData.worldLv,
        des: WORLD_LEVEL_HELP_TEXT,
        addper: CharData.getAddPer(ExpBonus.WORLD_LEVEL),
      },
      {
        icon: ResConfig.getWorldAddIcon(ExpBonus.SERVER_LEVEL),
        name: SERVER_LEVEL_TEXT,
        lv: CharData.severLv,
        des: SERVER_LEVEL_HELP_TEXT,
        addper: CharData.getAddPer(ExpBonus.SERVER_LEVEL),
      },
    ];
  }

  /** The row for the smallest gap to the world level at which a player of this level gets additional experience. */
  static getWorldExpEffectMinLv(level: number): ExpRateRow | null {
    return (
      TemplateReader.getTemplateArray('WorldExpRate').find(
        (row) => row.type === ExpBonus.WORLD_LEVEL && row.effectLv >= level,
      ) ?? null
    );
  }

  // God beasts and the war drum

  static get MountIdx(): number {
    return CharData.m_mountIdx;
  }

  static get mount() {
    return {
      Act: CharData.m_actMountId,
      Sel: CharData.m_selMountId,
      Idx: CharData.m_mountIdx,
      Exp: CharData.beastExperience(),
      Skill0Lv: CharData.m_mountSkill1Lv,
      Skill1Lv: CharData.m_mountSkill2Lv,
      Skill2Lv: CharData.m_mountSkill3Lv,
      Skill3Lv: CharData.m_mountSkill4Lv,
      SkillAry: CharData.m_mountSkillAry,
      mountStar: CharData.m_mountStar,
    };
  }

  /** Experience of the god beasts in the present group of ten levels, which share an experience bar. */
  private static beastExperience(): number {
    const level = TemplateReader.getTemplateById('HorseLv', CharData.m_mountIdx);
    if (!level) return 0;
    const isHighestLevel = !TemplateReader.getTemplateById('HorseLv', CharData.m_mountIdx + 1);
    if (isHighestLevel) return LEVELS_PER_BAR * level.exp;
    const levelsDone = (CharData.m_mountIdx - 1) % LEVELS_PER_BAR;
    return levelsDone * level.exp + CharData.m_mountExp;
  }

  /** The god beasts that the player can activate now, because he has enough of their fragments. */
  static godBeastCanActivity(): ReturnType<typeof TemplateReader.getTemplateArray<'Horse'>> {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST)) return [];
    return TemplateReader.getTemplateArray('Horse').filter(({ id, isShow, assembleItem, quality }) => {
      const isHidden = isShow === 0;
      const isActive = CharData.m_actMountId.includes(id);
      // `assembleItem` has the form "type:id:count".
      const fragment = Number((assembleItem ?? '').split(':')[1]);
      return !isHidden && !isActive && CharData.getResValue(fragment) >= neededFragments(quality);
    });
  }

  /** Whether the player can pay for the next level of a skill of his selected god beast. */
  static godBeastCanUpSkill(): boolean {
    const beast = TemplateReader.getTemplateById('Horse', CharData.m_selMountId);
    if (!beast || !FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST)) return false;
    // `sk` has the form "1:skill|skill|…". The levels of these skills stand in `m_mountSkillAry`.
    const skillCount = ((beast.sk ?? '').split(':')[1] ?? '').split('|').length;
    const levels = CharData.m_mountSkillAry.slice(0, skillCount);
    // The rows of the table `HorseSkill` are the levels, which all skills share.
    const costOf = (level: number) => TemplateReader.getTemplateById('HorseSkill', level)?.cost;
    return levels.some((level) => level > 0 && canPay(costOf(level + 1)));
  }

  /** Number of fragments that activate a god beast. */
  static getHorseActiveNeedNum(_kind: number, quality: number): number {
    return neededFragments(quality);
  }

  static godBeastCanUp(): boolean {
    return CharData.godBeastCanUpTimes(1);
  }

  /** Whether the player can pay for this many attempts at the god beasts' evolution. */
  static godBeastCanUpTimes(times: number): boolean {
    const isOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST) && CharData.m_actMountId.length > 0;
    return isOpen && canPay(TemplateReader.getTemplateById('HorseLv', CharData.m_mountIdx + 1)?.cost, undefined, times);
  }

  /** Whether the player has enough items to give an active god beast its next star. */
  private static godBeastCanUpStar(): boolean {
    if (!FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_GODBEAST_STAR)) return false;
    return CharData.m_actMountId.some((id) => {
      const beast = TemplateReader.getTemplateById('Horse', id);
      const star = CharData.m_mountStar[id] ?? 0;
      // The table begins with the row for no star.
      const nextStar = TemplateReader.getTemplateArray('HorseStar')[star + 1];
      return !!beast && CharData.getResValue(beast.cost_star) >= starItemsNeeded(nextStar, beast.quality);
    });
  }

  static godBeastRedPoint(): boolean {
    return (
      CharData.godBeastCanActivity().length > 0 ||
      CharData.godBeastCanUp() ||
      CharData.godBeastCanUpSkill() ||
      CharData.godBeastCanUpStar()
    );
  }

  static get DrumLv(): number {
    return CharData.m_DrumLv;
  }

  static get DrumPower(): number {
    return CharData.m_DrumPower;
  }

  static UpgradeZhangu(level: number): void {
    CharData.m_DrumLv = level;
  }

  /** Whether the player can pay for the next level of the war drum. */
  static canUpDrumpt(): boolean {
    const next = TemplateReader.getTemplateById('Zhangu', CharData.m_DrumLv + 1);
    return canPay(next?.cost);
  }

  /** Whether the war drum can be activated, which is free. */
  static canActivityDrumpt(): boolean {
    return (
      CharData.m_DrumLv === 0 &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_DRUM) &&
      CharData.lv >= numberSetting(Setting.DRUM_FREE_FROM)
    );
  }

  static drumRedPoint(): boolean {
    return CharData.canActivityDrumpt() || (CharData.m_DrumLv > 0 && CharData.canUpDrumpt());
  }

  static DrumSpectrumRed(): boolean {
    return GameDataConfig.TEMLE_DRUM_RED && CharData.drumRedPoint();
  }

  static get wushengLv(): number {
    return CharData.m_wushenglv;
  }

  static set wushengLv(value: number) {
    CharData.m_wushenglv = value;
  }

  // Phantom cards, which change the appearance of heroes and troops

  static initPhantom(): void {
    CharData.m_mapphantomCards = {};
    for (const card of CharData.m_phantomCards) CharData.updatePhantom(card);
  }

  /** Adds a phantom card to the lists by kind and job, from which the player chooses a card for a hero or troop type. */
  static updatePhantom(card: PhantomCard): void {
    const skin = TemplateReader.getTemplateById('HeroSkin', num(card.heroSkinId));
    if (!skin) return;
    // `mod` has the form "kind:id of the hero or troop type". A skin for any hero has the id 0 and the job 0.
    const [kind, id] = skin.mod.split(':').map(Number);
    const isForHeroes = kind === SkinKind.HERO || kind === SkinKind.ANY_HERO;
    const cardsByJob = (CharData.m_mapphantomCards[isForHeroes ? SkinKind.HERO : kind] ??= {});
    for (const job of [jobOfSkin(kind, id), ALL_JOBS]) (cardsByJob[job] ??= []).push(card);
  }

  /** Stores new and changed phantom cards. `usedUp` has the uids of cards that no longer exist. */
  static takePhantoms(cards: readonly PhantomCard[], usedUp: readonly number[] = []): void {
    const changed = new Set([...usedUp, ...cards.map((card) => num(card.phantomBodyUid))]);
    const unchangedCards = CharData.m_phantomCards.filter((card) => !changed.has(num(card.phantomBodyUid)));
    CharData.m_phantomCards = [...unchangedCards, ...cards];
    CharData.initPhantom();
    GameEventManager.event(GameEventType.BAG_UPDATE);
  }

  static getPhantomCardsByuid(uid: number): PhantomCard | null {
    return CharData.m_phantomCards.find((card) => num(card.phantomBodyUid) === uid) ?? null;
  }

  static getPhantomCardsByJob(job: number, kind: number): PhantomCard[] {
    return CharData.m_mapphantomCards[kind]?.[job] ?? [];
  }

  // Special editions of the client for single platforms, and the check for enough gold

  static isSmallGame(): boolean {
    return !!hostPage.minitd;
  }

  static isTV(): boolean {
    return TAVO_PLATFORMS.includes(edition());
  }

  static isFY(): boolean {
    return channel() === PlatformType.Feyra_Android;
  }

  static isKXEdition(): boolean {
    return channel().startsWith('KX');
  }

  static isDisableTextFun(): boolean {
    return !!hostPage.disableText;
  }

  /** Returns true if `price` is higher than the player's gold, and opens a window that offers to buy gold. */
  static isShortOfGold(price: number): boolean {
    if (CharData.gold >= price) return false;
    CharData.ShowGoldInsufficientPopup(price);
    return true;
  }

  /** Offers to buy gold, unless payments are hidden. */
  static ShowGoldInsufficientPopup(price: number): void {
    if (SysGameConfig.NOSHOWPAYFLAG) {
      prompt(Text.NOT_ENOUGH);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(Text.SHORT_OF_GOLD, price - CharData.gold),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG)),
    });
  }
}
