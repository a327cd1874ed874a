import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameConfig } from '../core/GameConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { ActivityHeld } from './ActivityHeld';
import { type ActivityInfo, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from './ActivityItemInfo';
import { ActivityShowType } from './ActivityShowType';

type Row = Record<string, unknown> & { id: number };

const DIALOGS: Partial<Record<number, PanelManageIdx>> = {
  [ActivityShowType.ACTIVITY]: PanelManageIdx.ACTIVITY, [ActivityShowType.WELFARE]: PanelManageIdx.WELFARE,
  [ActivityShowType.ACTIVITY7]: PanelManageIdx.ACTIVITY7, [ActivityShowType.ACTIVITY8]: PanelManageIdx.ACTIVITY8, [ActivityShowType.ACTIVITY9]: PanelManageIdx.ACTIVITY9,
};
const WITH_TAB_NAMES = [25, 85, 86, 87];
const SORTED_TABS = 87;
const FIRST_FIELD = new Set([2, 36, 37, 38, 39, 46, 54, 58, 1001, 1020, 1023, 1024, 1025, 3023, 3024, 3025]);
const SECOND_FIELD = new Set([5, 8, 60, 65, 66, 69, 70, 1011, 1013, 1021, 1026, 1029, 1030, 1031]);
const NO_GOAL = 61;
const RESOURCE_SUBTYPES: Record<number, number> = { 10002: 11, 10003: 7, 10004: 5, 10005: 6, 10006: 12 };
const FIRST_RECHARGE = 1;
const STAR_CARDS = 4;

const rowsOf = (table: string, worldLevel = 999): Row[] => TemplateReader.filterTemplateArrayByWorldLv(TemplateReader.getTemplateArray(table) as unknown as Row[], worldLevel);
const firstTable = (activity: ActivityInfo) => activity.getTemplateName().split(',')[0];
const dayOf = (row: Row) => Math.floor(Number(row.id) / 10000) - 1;
const open = (activity: ActivityInfo, id: number) => (activity.mapItem.get(Number(id))?.status ?? WAITING) === WAITING;

/** What others want to know of the activities: which show where, which run, what they still offer. */
export class ActivityQueries extends ActivityHeld {
  static severDayTips: boolean[] = [];
  static severDayShow: boolean[] = [];
  static crossDayTips: boolean[] = [];
  static crossDayShow: boolean[] = [];
  static ActivitySevenData: Row[][] | null = null;
  static ActivityCrossData: Row[][] | null = null;
  static readonly mapBugState = new Map<number, boolean>();
  static payDiscountIdx: Record<number, boolean> = {};
  static current: ActivityQueries;

  /** Asks for the rows of an activity whose start has passed. */
  protected askForRows(_activityId: number): void {}

  // Lists and states

  getActionList(type: ActivityShowType): number[] {
    return this.all.filter((activity) => {
      const define = activity.temActivityDefine;
      if (!define || !activity.isShow) return false;
      const { panel } = activity;
      if (GameConfig.iosVerify && panel !== ACTIVITY_TAB.ACTIVITY_GIFT && panel !== PanelManageIdx.ACTIVITY_PAY_FIRST) return false;
      if (panel === PanelManageIdx.ACTIVITY_WEIDUAN && !SysGameConfig.ISSHOWWEIDUANACT) return false;
      if (ManageBasis.classes.ActivitySdkNewLogic?.checkSDKActivityIsClose(activity as never)) return false;
      const listed = type === ActivityShowType.PERCENT ? Number(define.percent) > 0
        : Number(define.single) === type || (type === ActivityShowType.HOME && Number(define.icon_out) === 1);
      return listed && (this.isStart(activity.activityId) || this.isNotice(activity.activityId));
    }).map((activity) => activity.activityId);
  }

  isStart(activityId: number | string, skipGate = false): boolean {
    const activity = this.getData(activityId);
    if (!activity?.temActivityPlan) return false;
    const gate = () => ManageBasis.FunctionManage.IsOpenEx(activity.temActivityPlan.level1);
    if (!skipGate && !gate()) return false;
    if (activity.panel === ACTIVITY_TAB.ACTIVITY_GETBACK && !(ManageBasis.classes.ActivityGetBackLogic as { resourcesArr?: unknown[] } | undefined)?.resourcesArr?.length) return false;
    if (activity.status === STATUS_WAITING) {
      if (CharData.getCurServerTime() < activity.startTime) return false;
      this.askForRows(activity.activityId);
      return true;
    }
    return activity.status === STATUS_RUNNING && (activity.panel !== ACTIVITY_TAB.ACTIVITY_PRIVILEGE || !skipGate || gate());
  }

  /** Announced, and not started yet. */
  isNotice(activityId: number | string): boolean {
    const activity = this.getData(activityId);
    if (!activity?.temActivityPlan || activity.status !== STATUS_WAITING || !ManageBasis.FunctionManage.IsOpenEx(activity.temActivityPlan.level1)) return false;
    const now = CharData.getCurServerTime();
    return now < activity.startTime && activity.showTime !== -1 && now >= activity.showTime;
  }

  getPanelIDByActID(activityId: number | string): PanelManageIdx {
    return DIALOGS[Number(this.getData(activityId)?.temActivityDefine?.single)] ?? PanelManageIdx.ACTIVITY;
  }

  getPanelIDByPanelID(panelId: number | string): PanelManageIdx {
    return this.getPanelIDByActID(this.getDataByPanelID(panelId)?.activityId ?? 0);
  }

  private static onSale(activity: ActivityInfo, row: Row): boolean {
    const start = activity.startTime + Number(row.time ?? 0);
    const now = CharData.getCurServerTime();
    return start <= now && now < start + Number(row.closetime ?? 0);
  }

  static getTabInfo(activityId: number): string[] {
    const activity = ActivityQueries.current.getData(activityId);
    const define = Number(activity?.temActivityDefine?.id);
    if (!activity || !WITH_TAB_NAMES.includes(define)) return [];
    const rows = [...rowsOf(firstTable(activity))];
    if (define === SORTED_TABS) rows.sort((a, b) => Number(a.sort) - Number(b.sort));
    return [...new Set(rows.filter((row) => ActivityQueries.onSale(activity, row)).map((row) => String(row.tabname ?? '')).filter(Boolean))];
  }

  static getActMaxNum(target: string, missionType: number): string | number {
    if (Number(missionType) === NO_GOAL) return 0;
    const [first, second] = String(target).split(',');
    return FIRST_FIELD.has(Number(missionType)) ? first : SECOND_FIELD.has(Number(missionType)) ? second : target;
  }

  // What can still be had

  static getActionBuyItem(activityId: number): number[] {
    const activity = ActivityQueries.current.getData(activityId);
    if (!activity?.isShow || !activity.temActivityDefine) return [];
    const { mapItem, mapOtherInfo } = activity;
    const now = CharData.getCurServerTime();
    const unclaimed = [...mapItem].filter(([, row]) => row.status === WAITING).map(([id]) => id);
    const rows = () => (activity.isGM ? activity.aryGMReward : rowsOf(firstTable(activity), activity.worldLv)) as { id: number }[];
    switch (Number(activity.temActivityDefine.id)) {
      case 10: return rowsOf(firstTable(activity), activity.worldLv).map((row) => Number(row.id)).filter((id) => !mapItem.has(id));
      case 12: return [mapOtherInfo.fund1 === 0 && 100, mapOtherInfo.fund2 === 0 && 200, !mapOtherInfo.fund3 && 300].filter((id) => id !== false);
      case 16: return [1];
      case 17: return ManageBasis.classes.ActivityPrivilegeLogic?.inst.m_data.open ? [] : [2];
      case 28: return mapItem.get(mapOtherInfo.buyId)?.status === WAITING && mapOtherInfo.buyTime < now ? [1] : [];
      case 2: case 11: case 25: return rows().map((row) => Number(row.id)).filter((id) => open(activity, id));
      default: return unclaimed;
    }
  }

  static updateActionBuyState(activityId: number): void {
    if (!ActivityQueries.current.getData(activityId)) {
      ActivityQueries.mapBugState.delete(activityId);
      return;
    }
    const some = ActivityQueries.getActionBuyItem(activityId).length > 0;
    ActivityQueries.mapBugState.set(activityId, some);
    if (!some) GameEventManager.event(GameEventType.ACTIVITY_BUY_STATE_UPDATE, activityId);
  }

  isActionBuyState(activityId: number): boolean {
    const cache = ActivityQueries.mapBugState;
    if (!cache.has(activityId)) cache.set(activityId, ActivityQueries.getActionBuyItem(activityId).length > 0);
    return cache.get(activityId)!;
  }

  clearActionBuyItem(): void {
    ActivityQueries.mapBugState.clear();
  }

  /** Whether the gift packs still have one for a resource, or a certain one. */
  static findResourceGift(resourceId: number, giftId = 0): boolean {
    const activity = ActivityQueries.current.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_GIFT);
    if (!activity) return false;
    const tables = activity.getTemplateName().split(',');
    return [...activity.mapItem].some(([id, item]) => {
      const row = item.status === CLAIMED ? undefined : (TemplateReader.getTemplateById(tables[Number(String(id)[0]) - 1] ?? '', id) as Row | undefined);
      return !!row && ((resourceId > 0 && Number(row.subtype) === RESOURCE_SUBTYPES[resourceId]) || (giftId > 0 && Number(row.id) === giftId));
    });
  }

  static findRewardItem(activityId: number, itemId: number): boolean {
    const activity = ActivityQueries.current.getData(activityId);
    if (activity?.panel !== ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT) return false;
    const wanted = (reward: string) => {
      const [type, id] = reward.split(':').map(Number);
      return type === GameDataConfig.COST_TYPE_ITEM && id === Number(itemId);
    };
    return rowsOf(firstTable(activity), activity.worldLv).filter((row) => ActivityQueries.onSale(activity, row)).some((row) => {
      const [direct = '', boxes = ''] = String(row.rewards ?? '').split('|');
      return direct.split(',').some(wanted) || boxes.split(',').some((box) => choices(box).some(wanted));
    });
  }

  /** The tab of the first recharge that offers a hero, a troop type or an item; -1 for none. */
  static getPayFirstHeroTab(type: number, id: number | string): number {
    const activity = ActivityQueries.current.getDataByDefineType(FIRST_RECHARGE);
    if (!activity) return -1;
    for (const [rowId, item] of [...activity.mapItem].sort(([a], [b]) => a - b)) {
      const row = item.status === CLAIMED ? undefined : (TemplateReader.getTemplateById(firstTable(activity), rowId) as Row | undefined);
      const rewards = row ? [...String(row.rewards ?? '').split(','), String(row.rewards_hero ?? '')] : [];
      const offers = rewards.flatMap((reward) => {
        const box = TemplateReader.getTemplateById(TemplateReader.ITEM, reward.split(':')[1]);
        const chosen = [GameDataConfig.ITEM_USE_FUNID_3, GameDataConfig.ITEM_USE_FUNID_13].includes(Number(box?.funid) as never);
        return chosen ? choices(String(box!.data)) : [];
      });
      const found = offers.some((offer) => {
        const [kind, what] = offer.split(':');
        if (Number(kind) !== Number(type)) return false;
        if (Number(type) !== GameDataConfig.COST_TYPE_ITEM) return Number(what) === Number(id);
        return Number(String(TemplateReader.getTemplateById(TemplateReader.ITEM, what)?.data ?? '').split(':')[0]) === Number(id);
      });
      if (found) return rowId - 1;
    }
    return -1;
  }

  // What recruitment features

  private static recruited(): Row | undefined {
    const activity = ActivityQueries.current.getDataByPanelID(PanelManageIdx.ACTIVITY_RECRUIT);
    const row = activity && rowsOf(firstTable(activity)).find((one) => Number(one.sort) === 1);
    if (!row) return undefined;
    const reward = activity.isGM ? ComFunConfig.formate(String(row.rewards), ...activity.aryGMReplace) : String(row.rewards);
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, reward.split(':')[1]) as Row | undefined;
    if (!item) console.debug('recruitment without an item', reward, activity.isGM, activity.aryGMReplace);
    return item;
  }

  static getActivityRecruitID(): number {
    return Number(String(ActivityQueries.recruited()?.data ?? '').split(':')[0]) || 0;
  }

  static getActivityRecruitHeroID(): number {
    const item = ActivityQueries.recruited();
    return Number(item?.type) === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT ? Number(String(item!.data).split(':')[0]) : 0;
  }

  static getActivityTimelimitRecruitArmyID(): number {
    const item = ActivityQueries.recruited();
    const id = Number(String(item?.data ?? '').split(':')[0]);
    if (Number(item?.type) === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT) return id;
    return Number(item?.type) === GameDataConfig.ITEM_TYPE_HERO_FRAGMENT ? Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.army2 ?? 0) : 0;
  }

  static getActivityGodRecruitHeroIDs(): number[] {
    const { current } = ActivityQueries;
    const activity = current.getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_RECRUIT);
    return activity && current.isStart(activity.activityId) && activity.aryGMReplace.length ? activity.aryGMReplace[0].split(':').map(Number).filter(Boolean) : [];
  }

  static getActivityGodRecruitHeroID(): number {
    return ActivityQueries.getActivityGodRecruitHeroIDs()[0] ?? 0;
  }

  static getActivityGodRecruitArmyIDs(): number[] {
    return ActivityQueries.getActivityGodRecruitHeroIDs().map((id) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.army2 ?? 0)).filter(Boolean);
  }

  static getActivityGodRecruitArmyID(): number {
    return ActivityQueries.getActivityGodRecruitArmyIDs()[0] ?? 0;
  }

  // Activities of several days: the id of a row tells its day and place

  private static grid(rows: readonly Row[]): Row[][] {
    const days: Row[][] = [];
    for (const row of rows) {
      const place = (Number(row.id) % 10 || Number(row.id) % 100) - 1;
      (days[dayOf(row)] ??= [])[place] = row;
    }
    return days;
  }

  static getDoubleAry(rows: readonly Row[]): Row[][] {
    return (ActivityQueries.ActivitySevenData = ActivityQueries.grid(rows));
  }

  static getCrossDoubleAry(rows: readonly Row[]): Row[][] {
    return (ActivityQueries.ActivityCrossData = ActivityQueries.grid(rows));
  }

  private static flagDays(rows: readonly Row[], days: readonly Row[][], activity: ActivityInfo): boolean[] {
    const passed = TimeUtil.getTimeDiffDay(activity.startTime, CharData.time) + 1;
    const count = Math.min(passed, Math.floor(Number(rows.at(-1)?.id ?? 0) / 10000)) || 1;
    return Array.from({ length: count }, (_, day) => (days[day] ?? []).some((row) => open(activity, row.id)));
  }

  static isShowCrossRed(rows: readonly Row[], activity: ActivityInfo): void {
    ActivityQueries.crossDayTips = ActivityQueries.flagDays(rows, ActivityQueries.ActivityCrossData ?? ActivityQueries.getCrossDoubleAry(rows), activity);
  }

  static isShowTreeRed(rows: readonly Row[], activity: ActivityInfo): void {
    ActivityQueries.severDayTips = ActivityQueries.flagDays(rows, ActivityQueries.ActivitySevenData ?? ActivityQueries.getDoubleAry(rows), activity);
  }

  static isThreeDayTargetHaveShop(itemId: number): boolean {
    const activity = ActivityQueries.current.getDataByPanelID(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET);
    if (!activity?.isShow) return false;
    const passed = TimeUtil.getTimeDiffDay(activity.startTime, CharData.time);
    for (const row of rowsOf(activity.getTemplateName().split(',')[1] ?? '')) {
      if (dayOf(row) > passed) return false;
      const [type, id] = String(row.item ?? '').split(':').map(Number);
      if (type === GameDataConfig.COST_TYPE_ITEM && id === Number(itemId) && open(activity, row.id)) return true;
    }
    return false;
  }

  /** Something of the days that have come can be claimed or bought. */
  static isRedActivityCross(activity: ActivityInfo): boolean {
    const passed = TimeUtil.getTimeDiffDay(activity.startTime, CharData.time);
    return activity.getTemplateName().split(',').flatMap((table) => rowsOf(table)).some((row) => {
      const item = activity.mapItem.get(Number(row.id));
      if (!item || dayOf(row) < 0 || dayOf(row) > passed) return false;
      if (item.status === CLAIMABLE) return true;
      if (item.status >= CLAIMED) return false;
      const number = Number(row.id) % 10000;
      if (number > 5000) return CharData.vipLv >= (Number(row.vip) || 0);
      const progress = activity.resultInfo.mapActivityDatas.get(Number(row.id))?.proc;
      return number < 5000 && !!progress && Number(progress) >= Number(ActivityQueries.getActMaxNum(String(row.target), Number(row.missiontype)));
    });
  }

  isShowRedDot_LimitedTimeGift(): boolean {
    const activity = this.getDataByDefineType(ActivityDefineType.LIMITRECUIT) ?? this.getDataByDefineType(ActivityDefineType.HERORECUIT);
    return [...(activity?.mapItem ?? [])].some(([id, item]) => Math.floor(id / 1000) === STAR_CARDS && item.status === CLAIMABLE && !!TemplateReader.getTemplateById('StarCard', id));
  }

  isOpenLimitedTimeGift(): boolean {
    return !!(this.getDataByDefineType(ActivityDefineType.LIMITRECUIT) ?? this.getDataByDefineType(ActivityDefineType.HERORECUIT));
  }

  /** Something can be claimed there. */
  isShowRedDot(activityId: number | string, _tab = ''): boolean {
    const activity = this.getData(activityId);
    if (!activity?.isShow || !this.isStart(activityId)) return false;
    if (Number(activity.temActivityPlan.dailyred) === 1 && activity.isShowRedDot) return true;
    return [...activity.mapItem.values()].some((item) => item.status === CLAIMABLE);
  }

  getActRedByDefineId(type: number): boolean {
    return this.getAryActByDefine(type).some((activity) => this.isShowRedDot(activity.activityId));
  }

  getActAniByDefineId(type: number): boolean {
    return this.getActRedByDefineId(type);
  }

  getLeftTimesAct(type: number): number {
    const ends = this.getAryActByDefine(type).map((activity) => activity.endTime).filter((end) => end > 0);
    return ends.length ? Math.max(0, Math.min(...ends) - CharData.getCurServerTime()) : 0;
  }

  /** 1 while the first recharge is offered. */
  isPayFirst(): number {
    const activity = this.getDataByDefineType(FIRST_RECHARGE);
    return activity?.isShow && this.isStart(activity.activityId) ? 1 : 0;
  }

  /** The card of the discount may be bought again before it ends. */
  getPayDiscountInfo(): boolean {
    return false;
  }

  isAllChalengeByGodWill(activityId: number): boolean {
    const rows = [...(this.getData(activityId)?.mapItem.values() ?? [])];
    return rows.length > 0 && rows.every((row) => row.status === CLAIMED);
  }
}

/** What a box lets the player choose from. */
function choices(box: string): string[] {
  return String((TemplateReader.getTemplateById(TemplateReader.CHOOSE_BOX, box) as { item?: unknown } | undefined)?.item ?? '').split(',').filter(Boolean);
}
