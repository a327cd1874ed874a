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
import { isStoreFull } from './BuildCell';
import { BuildData } from './BuildData';
import { hasSecondQueue } from './secondQueue';

const { API } = Proto;
/** Kind of a territory condition that requires a prosperity level. All other kinds require a building level. */
const PROSPERITY_CONDITION = 1;
const TIP_DELAY = 200;
const RETRY_SECONDS = 5;
/** If automatic building has not been checked for this many seconds, the page was hidden. */
const HIDDEN_PAGE_SECONDS = 5;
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
  private static readonly mapResID = new Map<number, string>();
  /**
   * Time at which the result of each finished construction or research was last requested, by id of the plot or
   * technology.
   */
  private static readonly requestTimes = new Map<number, number>();

  /** Last request of automatic building. The same `step` may be sent again from the time `again`. */
  private static lastAttempt = { step: '', again: 0 };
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

  static clearData(): void {
    timer.clear(ManorLogic, ManorLogic.tip);
    ManorLogic.mapResID.clear();
    ManorLogic.requestTimes.clear();
    ManorLogic.lastAttempt = { step: '', again: 0 };
    ManorLogic.lastBuildCheck = 0;
  }

  static sendGetManorInfo(_uid?: unknown): void {
    Requests.send(API.ProtoManor_ManorGetManorInfoReq);
  }

  static recvGetManorInfo(reply: Reply<'ProtoManor_ManorGetManorInfoReq'>): void {
    const { instance } = BuildData;
    if (reply.buildingSkinId > 0) instance.wearSkin(reply.buildingSkinId);
    instance.m_totalManorLineNum = reply.totalManorLineNum;
    instance.initData(reply.playerManorList?.playerManor ?? []);
    GameEventManager.eventMsg(API.ProtoManor_ManorGetManorInfoReq, reply);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, ManorLogic, ManorLogic.updateTime);
    ManorLogic.lastBuildCheck = CharData.time;
    ManorLogic.buildNext();
  }

  // Construction, speed-ups and demolition

  static sendUplevelBuild(step: Step): void {
    ManorLogic.build(API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq, step);
  }

  static sendTimelyUplevelBuild(step: Step): void {
    BuildData.instance.clickDoCd = true;
    ManorLogic.build(API.ProtoManor_ManorImmediateBuildOrUpGradeBuildReq, step);
  }

  private static build(
    code:
      | typeof API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq
      | typeof API.ProtoManor_ManorImmediateBuildOrUpGradeBuildReq,
    step: Step,
  ): void {
    const { buildID, landID } = step;
    const buildLv = step.buildLv + 1;
    const guide = currentGuideStep();
    if (
      !Requests.send(code, { manorId: landID, buildId: buildID, buildLv }, { once: landID, freeAtFirst: true, guide })
    )
      return;
    ManageBasis.DataStatistics.BuildingUpload(
      REPEATABLE_BUILDINGS.includes(buildID) ? `${buildID}_${landID}` : String(buildID),
      buildLv,
    );
  }

  /** Speeds up construction by items. Without an item, finishes an upgrade whose remaining time is free. */
  static sendManorCDBuildReq({
    landID,
    itemID = 0,
    itemValue = 0,
  }: {
    landID: number;
    itemID?: number;
    itemValue?: number;
  }): void {
    if (SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME && (itemID || !SysGameConfig.GUIDE_UPDATE_BUILD_STOPTIME2)) return;
    BuildData.instance.clickDoCd = true;
    const shopId = itemID ? ManorLogic.getShopResBundleShopID(D.SHOP_TYPE_BUILD_CD, itemID) : 0;
    // Some servers answer with another message, so this request never counts as answered. With the end time in `once`,
    // the next request is allowed as soon as the end time has changed.
    const end = BuildData.instance.getBuildInfoByLandID(landID)?.upgradeEndTime;
    Requests.send(
      API.ProtoManor_ManorSpeedBuildUpgradeReq,
      { manorId: landID, itemId: itemID, itemNum: itemValue, shopId },
      { once: `${landID}:${end}` },
    );
  }

  static getShopResBundleShopID(shopType: number, itemId: number): number {
    const entries = ManageBasis.classes.ShopLogic.getShopData(shopType).aryItem;
    return entries.find(({ temShop }) => Number(temShop.item.split(':')[1]) === itemId)?.shopId ?? 0;
  }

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

  static recvManorAcqSilverFoodAndResourcesResp({
    acqInfo,
  }: Reply<'ProtoManor_ManorAcqSilverFoodAndResourcesReq'>): void {
    for (const entry of acqInfo) {
      const [landID, value, crit, time] = entry.split('_');
      GameEventManager.event(E.BUILD_HARVEST, { landID, value, crit, time });
      const product = BuildData.instance.m_aryLandData[Number(landID)]?.outType;
      if (!product) continue;
      if (isStoreFull(product)) ManorLogic.mapResID.set(product, itemName(product));
    }
    timer.once(TIP_DELAY, ManorLogic, ManorLogic.tip);
  }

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

  static getBuildQueUseNum(): boolean {
    return BuildData.instance.m_buildQueAry.some(Boolean);
  }

  /**
   * Opens or closes the second queues for construction and research when the month card or the privilege card (paid
   * subscriptions) starts or ends. Compares the number of research queues, because the second building queue can also
   * be opened without them.
   */
  private static countQueues(): void {
    const { instance } = BuildData;
    const [count, before] = hasSecondQueue() ? [2, 1] : [1, 2];
    if (instance.m_totaltechLineNum !== before) return;
    instance.m_totalManorLineNum = instance.m_totaltechLineNum = count;
    GameEventManager.event(E.REFRESH_BUILD_QUEUE);
  }

  private static get isAtLogin(): boolean {
    return ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN;
  }

  /** Requests the result of each construction and research whose time is over. Runs in every scene. */
  private static updateTime(): void {
    if (ManorLogic.isAtLogin) return;
    ManorLogic.countQueues();
    const { time } = CharData;
    // Plots and technologies can share this map, because the ids of plots are far below those of technologies.
    const requestOnce = (id: number, send: () => void) => {
      if (time - (ManorLogic.requestTimes.get(id) ?? 0) < RETRY_SECONDS) return;
      ManorLogic.requestTimes.set(id, time);
      send();
    };
    for (const land of BuildData.instance.getLandList())
      if (land.upgradeEndTime && land.getUpgradeNeedTime() <= 0)
        requestOnce(land.landID, () => ManorLogic.sendgetOneBuildInfo(land));
    const { TechLogic } = ManageBasis.classes;
    for (const { techID, upEndtime } of TechLogic.data.m_mapData.values())
      if (upEndtime && upEndtime <= time) requestOnce(techID, () => TechLogic.sendOneTechinfo(techID));
    ManorLogic.buildNext();
    if (!BuildData.isAutoCreating && BuildData.m_nAutoCreateEndTime > 0)
      askWhenDue(API.ProtoManor_ManorAutoMaticSucceedReq, ManorLogic.sendManorAutoMaticSucceed);
  }

  // Automatic building

  /**
   * Sends the next step of automatic building. The same step is sent again only after a delay, in case its reply was
   * lost. Runs every second and after each change of the city, because a hidden page may have only one timer call in a
   * minute.
   */
  private static buildNext(): void {
    if (!BuildData.isAutoCreating || ManorLogic.isAtLogin) return;
    const { time } = CharData;
    const wasHidden = ManorLogic.lastBuildCheck > 0 && time - ManorLogic.lastBuildCheck > HIDDEN_PAGE_SECONDS;
    ManorLogic.lastBuildCheck = time;
    // The server has continued automatic building while the page was hidden: load the city.
    if (wasHidden) ManorLogic.sendGetManorInfo();
    if (wasHidden || Requests.isOpen(API.ProtoManor_ManorGetManorInfoReq) || !ManorLogic.getBuildQueUseNum()) return;
    const { state, landID } = BuildData.getAutoCreateBuildState();
    const land = BuildData.instance.getBuildInfoByLandID(landID);
    if (!land || state < 0) return;
    const [failed, , result] = (BuildData.m_strAutoCreateLog.split(',').at(-1) ?? '').split(':').map(Number);
    if (state > 0 && failed === landID && result > 0) return;
    const step = [landID, land.level, state].join(':');
    if (ManorLogic.lastAttempt.step === step && time < ManorLogic.lastAttempt.again) return;
    ManorLogic.lastAttempt = { step, again: time + RETRY_SECONDS };
    ManorLogic.sendUplevelBuild({ buildID: land.id, landID, buildLv: land.level });
  }

  private static onRequestFailed(code: number, errno: number): void {
    if (code !== API.ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq || errno === NO_ANSWER) return;
    ManorLogic.lastAttempt.again = CharData.time + RETRY_SECONDS_AFTER_REFUSAL;
    // The server may have continued automatic building while the page was hidden: load the city.
    if (errno) ManorLogic.sendGetManorInfo();
  }

  static sendManorAutoMaticSucceed(): void {
    Requests.send(API.ProtoManor_ManorAutoMaticSucceedReq, {}, { once: true });
  }

  static recvManorAutoMaticSucceedResp(reply: Reply<'ProtoManor_ManorAutoMaticSucceedReq'>): void {
    const end = num(reply.automaticBuildTime);
    const isOver = end <= CharData.time;
    BuildData.m_nAutoCreateEndTime = isOver ? 0 : end;
    BuildData.m_strAutoCreateLog = reply.buildLogStr;
    if (isOver) {
      // While the device was asleep, the client has missed what was built, so load the city.
      ManorLogic.sendGetManorInfo();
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

  static isHomeBoomRedDot(): boolean {
    const level = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV);
    const row = (id: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, id);
    const next = row(level + 1);
    return (
      !!row(level) &&
      !!next &&
      CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_EXP) >= next.needboom &&
      CharData.lv >= ManorLogic.playerLevelForBoom(level + 1)
    );
  }

  /** Player level that is required for a prosperity level; 0 if the table has none. */
  static playerLevelForBoom(level: number): number {
    return TemplateReader.getTemplateArray(TemplateReader.USERLV).find((row) => row.Buildingboom >= level)?.id ?? 0;
  }

  static getTerritoryLevelupValue(): { curValue: number; needValue: number }[] {
    return splitList(ManorLogic.nextTerritory?.unlock).map((condition) => {
      const [kind, what, level] = condition.split(':').map(Number);
      return kind === PROSPERITY_CONDITION
        ? { curValue: CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV), needValue: what }
        : { curValue: BuildData.getBuildInfoByBuildID(what)?.level ?? 0, needValue: level };
    });
  }

  private static get nextTerritory() {
    const level = CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_TERRITORY_LEVEL) + 1;
    return TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find((row) => row.lv === level);
  }

  static isShowTerritoryRedDot(): boolean {
    const conditions = ManorLogic.getTerritoryLevelupValue();
    if (!conditions.length || conditions.some(({ curValue, needValue }) => curValue < needValue)) return false;
    const things = ManorLogic.nextTerritory?.things;
    return !things || canPay(things);
  }
}
