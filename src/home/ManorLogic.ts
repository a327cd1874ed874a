import { askWhenDue } from '../core/askWhenDue';
import { canPay } from '../core/costs';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { currentGuideStep, guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { NO_ANSWER, Requests } from '../core/Requests';
import { SceneType } from '../core/SceneType';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { openWhenFree } from '../core/openWhenFree';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { isStoreFull, BuildCell } from './city/BuildCell';
import { BuildData } from './BuildData';
import { Obstacle } from './rules';
import { hasSecondQueue } from './secondQueue';
import { soldItem } from './soldItem';

const { API } = Proto;
/** Kind of a territory condition that requires a prosperity level. All other kinds require a building level. */
const PROSPERITY_CONDITION = 1;
/** Waits for the replies to several harvests, so that one message names all full resources. */
const TIP_DELAY_MS = 200;
/** Seconds until a request is sent again, in case its reply was lost. */
const RETRY_SECONDS = 5;
/** If automatic building has not been checked for this many seconds, the page was hidden. */
const HIDDEN_PAGE_SECONDS = 5;
/** Seconds until a construction that the server has refused is tried again. */
const RETRY_SECONDS_AFTER_REFUSAL = 300;
/**
 * Ids of the buildings that can stand on several plots. In the statistics, the id of the plot is added to these ids.
 */
const REPEATABLE_BUILDINGS = [14, 15, 16, 17, 18, 21, 22];

interface Step {
  buildID: number;
  landID: number;
  /** Level of the building before the upgrade. */
  buildLv: number;
}

/** Sends the requests about the city's buildings and handles the replies. */
export class ManorLogic {
  /** Names of the resources that are full since the last harvests, by their ids. */
  private static readonly mapResID = new Map<number, string>();
  /**
   * Time at which the result of each finished construction or research was last requested, by id of the plot or
   * technology.
   */
  private static readonly requestTimes = new Map<number, number>();

  /** Last request of automatic building. The same `step` may be sent again from the time `retryAt`. */
  private static lastAttempt = { step: '', retryAt: 0 };
  /** Time of the last check for something to build automatically. */
  private static lastBuildCheck = 0;

  static receiveLogin(): void {
    GameEventManager.on(E.REQUEST_FAILED, ManorLogic, ManorLogic.onRequestFailed);
    GameEventManager.once(E.ACTIVITY_PRIVILEGE, ManorLogic, ManorLogic.updateWorkDurations);
  }

  /**
   * During login, running constructions and researches arrive before the privilege that shortens them, so compute their
   * durations again.
   */
  private static updateWorkDurations(): void {
    for (const land of BuildData.instance.getLandList()) land.updateMaxTime();
    ManageBasis.classes.TechLogic.data.updateMaxTimes();
  }

  /** Forgets everything when the player logs out. */
  static clearData(): void {
    timer.clear(ManorLogic, ManorLogic.tip);
    ManorLogic.mapResID.clear();
    ManorLogic.requestTimes.clear();
    ManorLogic.lastAttempt = { step: '', retryAt: 0 };
    ManorLogic.lastBuildCheck = 0;
  }

  static sendGetManorInfo(_uid?: unknown): void {
    Requests.send(API.ProtoManor_ManorGetManorInfoReq);
  }

  /** Stores the whole city, after the login or when it is loaded again, and continues automatic building. */
  static recvGetManorInfo(reply: Reply<'ProtoManor_ManorGetManorInfoReq'>): void {
    const { instance } = BuildData;
    if (reply.buildingSkinId > 0) instance.wearSkin(reply.buildingSkinId);
    instance.m_totalManorLineNum = reply.totalManorLineNum;
    instance.initData(reply.playerManorList?.playerManor ?? []);
    GameEventManager.eventMsg(API.ProtoManor_ManorGetManorInfoReq, reply);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, ManorLogic, ManorLogic.updateTime);
    // `buildNext` could otherwise take the city for outdated and load it again.
    ManorLogic.lastBuildCheck = CharData.time;
    ManorLogic.buildNext();
  }

  // Construction, speed-ups and demolition

  /** Starts to build the next level of a building. */
  static sendUplevelBuild(step: Step): void {
    ManorLogic.build(API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq, step);
  }

  /** Buys the next level of a building for gold. It is ready at once. */
  static sendTimelyUplevelBuild(step: Step): void {
    showNextBuildingAfterwards();
    ManorLogic.build(API.ProtoManor_ManorImmediateBuildOrUpGradeBuildReq, step);
  }

  /** Sends the request for the next level of a building, and reports its start to the statistics. */
  private static build(
    code:
      | typeof API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq
      | typeof API.ProtoManor_ManorImmediateBuildOrUpGradeBuildReq,
    { buildID, landID, buildLv: presentLevel }: Step,
  ): void {
    const nextLevel = presentLevel + 1;
    const request = { manorId: landID, buildId: buildID, buildLv: nextLevel };
    // A repeated tap must not build another level on the same plot, which could cost gold.
    const ignoresRepeatedTaps = { once: landID, freeAtFirst: true };
    const isSent = Requests.send(code, request, { ...ignoresRepeatedTaps, guide: currentGuideStep() });
    if (!isSent) return;
    const nameInStatistics = REPEATABLE_BUILDINGS.includes(buildID) ? `${buildID}_${landID}` : String(buildID);
    ManageBasis.DataStatistics.BuildingUpload(nameInStatistics, nextLevel);
  }

  /** Speeds up a construction by items. Without an item, completes it: near its end, that is free. */
  static sendManorCDBuildReq({
    landID,
    itemID = 0,
    itemValue = 0,
  }: {
    landID: number;
    itemID?: number;
    itemValue?: number;
  }): void {
    const isFreeCompletion = !itemID;
    if (isForbiddenByTutorial(isFreeCompletion)) return;
    showNextBuildingAfterwards();
    // The server buys items that the player lacks from this offer.
    const shopId = itemID ? ManorLogic.getShopResBundleShopID(D.SHOP_TYPE_BUILD_CD, itemID) : 0;
    const request = { manorId: landID, itemId: itemID, itemNum: itemValue, shopId };
    Requests.send(API.ProtoManor_ManorSpeedBuildUpgradeReq, request, { once: speedUpKey(landID) });
  }

  /** Id of the offer with which a shop sells an item; 0 if it does not sell it. */
  static getShopResBundleShopID(shopType: number, itemId: number): number {
    const offers = ManageBasis.classes.ShopLogic.getShopData(shopType).aryItem;
    return offers.find(({ temShop }) => soldItem(temShop) === itemId)?.shopId ?? 0;
  }

  /** Stores a building after its construction has started, ended or been shortened. */
  static recvUplevelBuild({ playerManor }: Reply<'ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq'>): void {
    if (playerManor) BuildData.instance.updateData(playerManor);
    ManorLogic.buildNext();
  }

  static recvTimelyUplevelBuild(reply: Reply<'ProtoManor_ManorImmediateBuildOrUpGradeBuildReq'>): void {
    ManorLogic.recvUplevelBuild(reply);
  }

  static recvManorBuyItemAndUseItemResp(reply: Reply<'ProtoManor_ManorSpeedBuildUpgradeReq'>): void {
    ManorLogic.recvUplevelBuild(reply);
  }

  static sendgetOneBuildInfo({ landID }: { landID: number }): void {
    Requests.send(API.ProtoManor_ManorGetOneBuildInfoReq, { manorId: landID }, { once: landID });
  }

  static recvgetOneBuildInfo(reply: Reply<'ProtoManor_ManorGetOneBuildInfoReq'>): void {
    if (BuildData.instance.m_aryLandData.length) ManorLogic.recvUplevelBuild(reply);
  }

  static sendManorRemoveBuildReq({ landID }: { landID: number }): void {
    Requests.send(API.ProtoManor_ManorRemoveBuildReq, { manorId: landID }, { once: landID });
  }

  static recvManorRemoveBuildResp({ manorId }: Reply<'ProtoManor_ManorRemoveBuildReq'>): void {
    BuildData.instance.removeBuild(manorId);
  }

  // Harvests

  static sendManorAcqSilverFoodAndResourcesReq({ landID }: { landID: number }): void {
    Requests.send(API.ProtoManor_ManorAcqSilverFoodAndResourcesReq, { manorId: landID }, { once: landID });
  }

  /**
   * Called after a harvest. Resources fly from the buildings to the resource bar, and a message names those of which
   * the warehouse is full. Each entry of `acqInfo` has the form "plot_amount_critical_seconds".
   */
  static recvManorAcqSilverFoodAndResourcesResp({
    acqInfo,
  }: Reply<'ProtoManor_ManorAcqSilverFoodAndResourcesReq'>): void {
    for (const entry of acqInfo) {
      const [landID, value, crit, time] = entry.split('_');
      GameEventManager.event(E.BUILD_HARVEST, { landID, value, crit, time });
      const resource = BuildData.instance.m_aryLandData[Number(landID)]?.outType;
      if (resource && isStoreFull(resource)) ManorLogic.mapResID.set(resource, itemName(resource));
    }
    // The message names all full resources together.
    timer.once(TIP_DELAY_MS, ManorLogic, ManorLogic.tip);
  }

  /** Names the resources of which the warehouse is full since the last harvests. */
  static tip(): void {
    const names = [...ManorLogic.mapResID].sort(([a], [b]) => a - b).map(([, name]) => name);
    ManorLogic.mapResID.clear();
    if (names.length) prompt(Text.STORES_FULL, names.join(', '));
  }

  // Numbers of queues

  static sendLineNumRequst(): void {
    Requests.send(API.ProtoManor_ManorUpGradeLineReq);
  }

  static recvLineNum(reply: Reply<'ProtoManor_ManorUpGradeLineReq'>): void {
    BuildData.instance.m_totalManorLineNum = reply.totalManorBuildLineNum;
    BuildData.instance.m_totaltechLineNum = reply.totalManorCollegeTechLineNum;
    GameEventManager.event(E.REFRESH_BUILD_QUEUE);
  }

  /** Whether a building queue is idle. */
  static getBuildQueUseNum(): boolean {
    return BuildData.instance.hasIdleBuildQueue;
  }

  /**
   * Opens or closes the second queues for construction and research when the month card or the privilege card (paid
   * subscriptions) starts or ends. Compares the number of research queues, because the second building queue can also
   * be opened without them.
   */
  private static countQueues(): void {
    const { instance } = BuildData;
    const [count, previousCount] = hasSecondQueue() ? [2, 1] : [1, 2];
    const hasChanged = instance.m_totaltechLineNum === previousCount;
    if (!hasChanged) return;
    instance.m_totalManorLineNum = instance.m_totaltechLineNum = count;
    GameEventManager.event(E.REFRESH_BUILD_QUEUE);
  }

  private static get isAtLogin(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN;
  }

  /** Completes constructions and researches whose time is over. Called every second, in every scene. */
  private static updateTime(): void {
    if (ManorLogic.isAtLogin) return;
    ManorLogic.countQueues();
    ManorLogic.requestResults();
    ManorLogic.buildNext();
    const hasAutomaticBuildingEnded = !BuildData.isAutoCreating && BuildData.m_nAutoCreateEndTime > 0;
    if (hasAutomaticBuildingEnded)
      askWhenDue(API.ProtoManor_ManorAutoMaticSucceedReq, ManorLogic.sendManorAutoMaticSucceed);
  }

  /** Requests the new level of each building and technology whose time is over. */
  private static requestResults(): void {
    const { time: now } = CharData;
    // Plots and technologies can share this map, because the ids of plots are far below those of technologies.
    const requestOnce = (id: number, send: () => void) => {
      if (now - (ManorLogic.requestTimes.get(id) ?? 0) < RETRY_SECONDS) return;
      ManorLogic.requestTimes.set(id, now);
      send();
    };
    for (const land of BuildData.instance.getLandList()) {
      const isDue = land.upgradeEndTime && land.getUpgradeNeedTime() <= 0;
      if (isDue) requestOnce(land.landID, () => ManorLogic.sendgetOneBuildInfo(land));
    }
    const { TechLogic } = ManageBasis.classes;
    for (const { techID, upEndtime } of TechLogic.data.m_mapData.values()) {
      const isDue = upEndtime && upEndtime <= now;
      if (isDue) requestOnce(techID, () => TechLogic.sendOneTechinfo(techID));
    }
  }

  // Automatic building

  /**
   * Starts the next construction of automatic building. Called every second. Changes of the city call this function
   * too, because browsers slow down the timers of hidden pages.
   */
  private static buildNext(): void {
    if (!BuildData.isAutoCreating || ManorLogic.isAtLogin) return;
    if (ManorLogic.wasPageHidden()) {
      // The server has continued automatic building meanwhile.
      ManorLogic.sendGetManorInfo();
      return;
    }
    const isCityLoading = Requests.isOpen(API.ProtoManor_ManorGetManorInfoReq);
    if (!isCityLoading && BuildData.instance.hasIdleBuildQueue) ManorLogic.startBestConstruction();
  }

  /** Starts the construction that automatic building has chosen, unless everything is built. */
  private static startBestConstruction(): void {
    // `state` is 0 if the construction can start, and the kind of condition that is missing if it cannot.
    const { state, landID } = BuildData.getAutoCreateBuildState();
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    const isEverythingBuilt = state < 0;
    if (!land || isEverythingBuilt) return;
    const isSomethingMissing = state > 0;
    // If something is missing, the server only writes that to the log that the player sees. Once is enough.
    if (isSomethingMissing && isObstacleLogged(landID)) return;
    ManorLogic.tryToBuild(land, state);
  }

  /** Whether the page was hidden since the last call, which usually is a second ago. */
  private static wasPageHidden(): boolean {
    const { time: now } = CharData;
    const { lastBuildCheck } = ManorLogic;
    ManorLogic.lastBuildCheck = now;
    return lastBuildCheck > 0 && now - lastBuildCheck > HIDDEN_PAGE_SECONDS;
  }

  /** Sends a step of automatic building. The same step is sent again only after a delay, in case its reply was lost. */
  private static tryToBuild({ landID, level, id }: BuildCell, state: number): void {
    const { time: now } = CharData;
    const step = [landID, level, state].join(':');
    const isSameStep = step === ManorLogic.lastAttempt.step;
    if (isSameStep && now < ManorLogic.lastAttempt.retryAt) return;
    ManorLogic.lastAttempt = { step, retryAt: now + RETRY_SECONDS };
    ManorLogic.sendUplevelBuild({ buildID: id, landID, buildLv: level });
  }

  /**
   * Called when any request has failed. After a refused construction, automatic building waits before it tries again.
   */
  private static onRequestFailed(code: number, errno: number): void {
    const isConstruction = code === API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq;
    if (!isConstruction || errno === NO_ANSWER) return;
    ManorLogic.lastAttempt.retryAt = CharData.time + RETRY_SECONDS_AFTER_REFUSAL;
    // An error without a number is only an obstacle that the client knows. Otherwise the server may have continued
    // automatic building while the page was hidden: load the city.
    if (errno) ManorLogic.sendGetManorInfo();
  }

  static sendManorAutoMaticSucceed(): void {
    Requests.send(API.ProtoManor_ManorAutoMaticSucceedReq, {}, { once: true });
  }

  /** Stores the state of automatic building. When its time is over, shows the player what was built. */
  static recvManorAutoMaticSucceedResp(reply: Reply<'ProtoManor_ManorAutoMaticSucceedReq'>): void {
    const end = num(reply.automaticBuildTime);
    const isOver = end <= CharData.time;
    BuildData.m_nAutoCreateEndTime = isOver ? 0 : end;
    BuildData.m_strAutoCreateLog = reply.buildLogStr;
    if (isOver) {
      // While the device was asleep, the client has missed what was built, so load the city.
      ManorLogic.sendGetManorInfo();
      // Marks the results as new until the player has seen them.
      GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT, '1');
      openWhenFree('result', ManorLogic.showAutoMaticResult);
    }
    GameEventManager.event(E.BUILD_AUTO_CREATE_UPDATE);
  }

  /** Opens the results, unless the player has seen them already. */
  private static showAutoMaticResult(): void {
    if (BuildData.instance.isHaveAutoCreateResult()) openPanel(PanelManageIdx.BUILD_AUTO_CREATE_RESULT);
  }

  // Prosperity and territory

  static sendBoomLevelup(): void {
    Requests.send(API.ProtoManor_ManorUpGradeProsperityReq, {}, { once: true });
  }

  static recvBoomLevelup(): void {
    guideDone();
  }

  static sendManorUpGradeManorLv(): void {
    Requests.send(API.ProtoManor_ManorUpGradeManorLvReq, {}, { once: true });
  }

  /** Nothing to do: the new level arrives as a player attribute. */
  static recvManorUpGradeManorLv(): void {}

  /** Whether the player can raise his level of prosperity: he has enough points, and his own level is high enough. */
  static isHomeBoomRedDot(): boolean {
    const level = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV);
    const points = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP);
    const rowOf = (id: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, id);
    const next = rowOf(level + 1);
    if (!rowOf(level) || !next) return false;
    return points >= next.needboom && CharData.lv >= ManorLogic.playerLevelForBoom(level + 1);
  }

  /** Player level that is required for a prosperity level; 0 if the table has none. */
  static playerLevelForBoom(level: number): number {
    return TemplateReader.getTemplateArray(TemplateReader.USERLV).find((row) => row.Buildingboom >= level)?.id ?? 0;
  }

  /**
   * Conditions for the next territory level, with what the player has. In the table they have the form
   * "1:prosperity level" or "2:building:level".
   */
  static getTerritoryLevelupValue(): { curValue: number; needValue: number }[] {
    return splitList(ManorLogic.nextTerritory?.unlock).map((condition) => {
      const [kind, prosperityOrBuilding, buildingLevel] = condition.split(':').map(Number);
      if (kind === PROSPERITY_CONDITION)
        return {
          curValue: CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV),
          needValue: prosperityOrBuilding,
        };
      const building = BuildData.getBuildInfoByBuildID(prosperityOrBuilding);
      return { curValue: building?.level ?? 0, needValue: buildingLevel };
    });
  }

  private static get nextTerritory() {
    const level = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL) + 1;
    return TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find((row) => row.lv === level);
  }

  /** Whether the player can raise the territory level now. */
  static isShowTerritoryRedDot(): boolean {
    const conditions = ManorLogic.getTerritoryLevelupValue();
    const isTopLevel = !conditions.length;
    if (isTopLevel || conditions.some(({ curValue, needValue }) => curValue < needValue)) return false;
    const cost = ManorLogic.nextTerritory?.things;
    return !cost || canPay(cost);
  }
}

/**
 * While the tutorial explains how to speed up a construction, it allows nothing but a free completion, and that only at
 * the step for it.
 */
function isForbiddenByTutorial(isFreeCompletion: boolean): boolean {
  const { GUIDE_UPDATE_BUILD_STOPTIME: isExplaining, GUIDE_UPDATE_BUILD_STOPTIME2: isAtFreeStep } = SysGameConfig;
  return isExplaining && !(isFreeCompletion && isAtFreeStep);
}

/** When the construction has ended, the map shows the next building to upgrade. */
function showNextBuildingAfterwards(): void {
  BuildData.instance.clickDoCd = true;
}

/**
 * Identifies a request to speed up a construction, so that a repeated tap does not send it again. Some servers never
 * answer this request: the next one is possible as soon as the construction has a new end time.
 */
function speedUpKey(landID: number): string {
  return `${landID}:${BuildData.instance.getBuildInfoByLandID(landID)?.upgradeEndTime}`;
}

/** Whether the newest entry in the log of automatic building names an obstacle on this plot. */
function isObstacleLogged(landID: number): boolean {
  // "plot:building:obstacle:level before:level after"
  const newestEntry = BuildData.m_strAutoCreateLog.split(',').at(-1) ?? '';
  const [plot, , obstacle] = newestEntry.split(':').map(Number);
  return plot === landID && obstacle > Obstacle.NONE;
}
