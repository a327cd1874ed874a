import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { isRemembered, TOLD } from '../mainui/seenList';
import { CharData } from '../player/CharData';
import type { Messages } from '../proto/gen/messages';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityHeroCoupleLogic } from './ActivityHeroCoupleLogic';
import { ActivityInfo, rewardsByRow, STATUS_CLOSED, STATUS_RUNNING, STATUS_WAITING } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { ActivityQueries } from './ActivityQueries';
import { isAllDone } from './closeAtEnd';
import { grantedReward } from './grantedRewards';

const { API } = Proto;
/** Payment is hidden: only these plans may show. */
const FREE_PLANS = [7, 14];
/** Kinds whose rows count as tasks for the analytics. */
const TASKS = [100, 6, 57, 60, 109];
const NOTHING_CAUGHT = 105389;
const PRIVILEGE = 17;
const SUBSCRIPTION = 53;
const DILIGENCE = 48;

/** A purchase that is reported when its reply comes: what was paid and received, and how often. */
interface Purchase {
  ss_actId: number;
  ss_costInfo: string;
  ss_getInfo: string;
  ss_numBuy: number;
}

/** Every activity that the server announces, with what the player has claimed of it. */
export class ActivityLogic extends ActivityQueries {
  private static _inst: ActivityLogic | null = null;
  /** Final rankings of plans that have ended. */
  static readonly rankLog = new Map<number, string>();
  /** New activities and functions that wait to be told of. */
  static aryPopPanel: number[] = [];

  PercentActDelay = false;
  /** The openings are watched for in this login. */
  ActivityOpeningTime = false;
  m_aryPopActID: number[] = [];
  /** Offers of the exchange that the player wants to be reminded of. */
  m_aryExchangeFilterRecord: string[] = [];
  private areRemindersRead = false;
  /** The offer that the main interface shows for a while. */
  m_curPercentAct: ActivityInfo | null = null;

  static get inst(): ActivityLogic {
    return (ActivityLogic._inst ??= new ActivityLogic());
  }

  receiveLogin(): void {
    const again = (defineId: number) => () => {
      const activity = this.getDataByDefineID(defineId);
      if (activity) ActivityLogic.updateActionBuyState(activity.activityId);
    };
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, this, this.eventDayReset);
    GameEventManager.on(GameEventType.ACTIVITY_PRIVILEGE, this, again(PRIVILEGE));
    GameEventManager.on(GameEventType.CULTIVATE_UPDATE, this, again(DILIGENCE));
    GameEventManager.on(
      GameEventType.ACTIVITY_UPDATE,
      this,
      (changed?: { activityId: number }) => changed && ActivityLogic.updateActionBuyState(changed.activityId),
    );
    GameEventManager.onMsg(API.ProtoActivity_ActivityRecruitSubscribeInfoReq, this, again(SUBSCRIPTION));
  }

  override clearData(): void {
    super.clearData();
    GameEventManager.offAllCaller(this);
    timer.clear(this, this.ShowActivityOpeningPanel);
    this.m_mapAcivity = new Map();
    Object.assign(this, {
      m_aryPopActID: [],
      m_curPercentAct: null,
      ActivityOpeningTime: false,
      m_aryExchangeFilterRecord: [],
      areRemindersRead: false,
    });
  }

  /** What can be had changes with the day, and daily red dots come back. */
  private eventDayReset(): void {
    for (const activity of this.all) activity.isShowRedDot = true;
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_ACTIVITY_RED_DOT, '');
    ActivityLogic.clearActionBuyItem();
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE);
  }

  /** The marks lie under the player's own key, so they are read once he is known. */
  private readReminders(): void {
    if (this.areRemindersRead) return;
    this.areRemindersRead = true;
    this.m_aryExchangeFilterRecord = splitList(
      GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER),
      ':',
    );
  }

  // The store

  static sendGetAllActivityBaseInfo(): void {
    Requests.send(API.ProtoActivity_ActivityGetAllActivityInfoReq);
  }

  static recvGetAllActivityBaseInfo(reply: Reply<'ProtoActivity_ActivityGetAllActivityInfoReq'>): void {
    const { inst } = ActivityLogic;
    inst.m_mapAcivity = new Map();
    inst.readReminders();
    for (const activity of reply.activitys) ActivityLogic.updateActivityBaseInfo(activity, true);
    GameEventManager.event(GameEventType.ACTIVITY_INIT);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetAllActivityInfoReq, reply);
    if (inst.getDataByPanelID(PanelManageIdx.ACTIVITY_HERO_COUPLE)) ActivityHeroCoupleLogic.sendGetLOLMsg();
  }

  static updateActivityBaseInfo(record: Messages['ProtoActivity.ActivityBaseInfo'], withRows: boolean): void {
    const { inst } = ActivityLogic;
    const { activityId } = record;
    const held = inst.getData(activityId);
    // The last record of an activity names no plan, so the build's choice is made when it first comes.
    if (
      !held &&
      (record.status === STATUS_CLOSED || (SysGameConfig.NOSHOWPAYFLAG && !FREE_PLANS.includes(record.planid)))
    )
      return;
    const activity = held ?? new ActivityInfo();
    activity.update(record, withRows);
    if (record.status === STATUS_CLOSED) {
      inst.m_mapAcivity.delete(activityId);
      ActivityLogic.changed(activityId);
      return;
    }
    if (!activity.temActivityDefine) return;
    ActivityLogic.checkPopActPanel(activity);
    if (!held) {
      inst.m_mapAcivity.set(activityId, activity);
      if (Number(activity.temActivityDefine.type) === inst.getDynastyActivityType())
        GameEventManager.event(GameEventType.ACTIVITY_INIT_DYNASTY);
    }
    if (!withRows && activity.status === STATUS_RUNNING) ActivityLogic.sendGetActivityInfo(activityId);
    ActivityLogic.removeActivity(activityId);
    ActivityLogic.applyReadMarks();
    ActivityLogic.changed(activityId);
  }

  private static changed(activityId: number): void {
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    ActivityLogic.updateActionBuyState(activityId);
  }

  /** "time:id,id,": daily activities that the player has looked into today. */
  private static applyReadMarks(): void {
    const key = SysGameConfig.GAME_STORAGE_ACTIVITY_RED_DOT;
    const text = GameLocalStorage.getItem(key);
    if (!text) return;
    const parts = text.split(':');
    if (parts.length !== 2 || CharData.isDayReset(Number(parts[0]))) {
      GameLocalStorage.setItem(key, '');
      return;
    }
    const read = parts[1].split(',');
    for (const activity of ActivityLogic.inst.all) {
      if (hasDailyDot(activity) && read.includes(String(activity.activityId))) activity.isShowRedDot = false;
    }
  }

  protected override askForRows(activityId: number): void {
    ActivityLogic.sendGetActivityInfo(activityId);
  }

  static sendGetActivityInfo(activityId: number): void {
    Requests.send(API.ProtoActivity_ActivityGetActivityInfoReq, { activityId }, { once: activityId });
  }

  static recvGetActivityInfo(reply: Reply<'ProtoActivity_ActivityGetActivityInfoReq'>): void {
    const activity = ActivityLogic.inst.getData(reply.activityId);
    if (!activity) return;
    activity.takeRows(reply);
    ActivityLogic.removeActivity(reply.activityId);
    ActivityLogic.changed(reply.activityId);
  }

  static recvUpdateActivityItem(push: Reply<'ProtoActivity_ActivityUpdateItemReq'> | undefined): void {
    if (!push) return;
    const { inst } = ActivityLogic;
    const { activityId } = push;
    const activity = inst.getData(activityId);
    if (activity) {
      for (const [key, row] of Object.entries(push.detailInfos)) {
        const known = activity.mapItem.get(Number(key));
        const define = activity.temActivityDefine;
        const isReached = known && row.status === CLAIMABLE && known.status !== CLAIMABLE;
        if (isReached && TASKS.includes(Number(define?.id)))
          ManageBasis.DataStatistics.TaskUpload(define.name, key, '完成任务');
        activity.takeRow(Number(key), row);
      }
      for (const id of push.delIds) activity.mapItem.delete(id);
      Object.assign(activity.mapOtherInfo, push.otherInfo);
      activity.addRecords(push.selfRecord);
      activity.takeTexts(push.tempStr);
    }
    if (push.awardIds) ActivityLogic.showReward(activityId, push.awardIds, rewardsByRow(push.tempStr.rewards));
    if (activity) ActivityLogic.removeActivity(activityId);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    if (activity) ActivityLogic.updateActionBuyState(activityId);
  }

  /** Shows what rows have just granted, unless a window shows it in its own way. The activity itself may be gone already. */
  static showReward(activityId: number, rowIds: string, told: ReadonlyMap<number, string> = new Map()): void {
    const activity = ActivityLogic.inst.getData(activityId);
    const ids = splitList(rowIds).map(Number);
    if (activity?.panel === ACTIVITY_TAB.ACTIVITY_TREASURE_EXPLORATION) {
      GameEventManager.event(GameEventType.ACTIVITY_TREASURE_UPDATE, [{ mapId: ids[0] }]);
      return;
    }
    const isStarCard = (id: number) => !!TemplateReader.getTemplateById(TemplateReader.StarCard, id);
    for (const id of ids.filter(isStarCard))
      GameEventManager.event(GameEventType.ACTIVITY_LIMITED_TIME_GIFT_REWARD, id);
    showRewards(
      ids
        .filter((id) => !isStarCard(id))
        .map((id) => (activity ? grantedReward(activity, id) : told.get(id)))
        .filter(Boolean)
        .join(','),
    );
  }

  /** Some activities hide when all is claimed. */
  static removeActivity(activityId: number): void {
    const activity = ActivityLogic.inst.getData(activityId);
    if (Number(activity?.temActivityPlan?.close_end) !== 1) return;
    activity!.isShow = true;
    if (isAllDone(activity!)) {
      activity!.isShow = false;
      GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    }
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE_SUCCESS);
  }

  // Claims

  /** Claims a row, or buys it; some purchases are reported when the reply comes. */
  static sendGetReward(activityId: number, awardId: number, got = '', paid = '', count = 1): void {
    const activity = ActivityLogic.inst.getData(activityId);
    const isReported =
      activity?.panel === PanelManageIdx.ACTIVITY_THREE_DAY_TARGET ||
      Number(activity?.temActivityDefine?.type) === ActivityDefineType.HERORECUIT;
    const purchase: Purchase | undefined = isReported
      ? { ss_actId: activityId, ss_costInfo: paid, ss_getInfo: got, ss_numBuy: count }
      : undefined;
    Requests.send(
      API.ProtoActivity_ActivityGetActivityRewardReq,
      { activityId, awardId },
      { once: `${activityId}:${awardId}`, context: purchase },
    );
  }

  static recvGetReward(): void {
    const purchase = Requests.answered as Purchase | undefined;
    const activity = purchase?.ss_costInfo ? ActivityLogic.inst.getData(purchase.ss_actId) : null;
    if (!purchase || !activity) return;
    const counted = (text: string) =>
      splitList(text).map((entry) => {
        const [type, id, num] = entry.split(':').map(Number);
        return {
          type,
          id,
          num: num * purchase.ss_numBuy,
          name: String(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.name ?? ''),
          after_num: CharData.getResValue(id),
        };
      });
    ManageBasis.DataStatistics.ShopUpload(
      activity.temActivityPlan.name,
      `plan: ${activity.planId}`,
      counted(purchase.ss_costInfo),
      counted(purchase.ss_getInfo),
    );
  }

  /** Ten times the row, and one more for its second reward; 0 claims everything. */
  static sendGetLateLogReward(activityId: number, awardId: number): void {
    Requests.send(
      API.ProtoActivity_ActivityLateLoginRewardReq,
      { activityId, awardId },
      { once: `${activityId}:${awardId}` },
    );
  }

  static sendExchangeReq(activityId: number, id: number, num = 1): void {
    Requests.send(API.ProtoActivity_ActivityExchangeReq, { activityId, id, num }, { once: `${activityId}:${id}` });
  }

  isExchangeRecord(rowId: number | string): boolean {
    return this.m_aryExchangeFilterRecord.includes(String(rowId));
  }

  setExchangeRecord(rowId: number | string, marked: boolean): void {
    const others = this.m_aryExchangeFilterRecord.filter((id) => id !== String(rowId));
    this.m_aryExchangeFilterRecord = marked ? [...others, String(rowId)] : others;
  }

  // Draws and games

  static sendRecruit(activityId: number, num: number): void {
    Requests.send(API.ProtoActivity_ActivityRecruitReq, { activityId, num }, { once: activityId });
  }

  static recvRecruit({ activityId, recruitIds }: Reply<'ProtoActivity_ActivityRecruitReq'>): void {
    const activity = ActivityLogic.inst.getData(activityId);
    if (!activity) return;
    activity.addRecords(recruitIds);
    GameEventManager.event(GameEventType.ACTIVITY_RECRUIT, [{ activityId, strIdx: recruitIds.join(',') }]);
    ActivityLogic.changed(activityId);
  }

  /** `items`: each thing caught and how often, "id:count,id:count,". */
  static sendHolidayDropRewardReq({ activityId }: ActivityInfo, items: string): void {
    Requests.send(API.ProtoActivity_ActivityHolidayDropRewardReq, { activityId, items }, { once: activityId });
  }

  static recvHolidayDropRewardResp({ rewardStr }: Reply<'ProtoActivity_ActivityHolidayDropRewardReq'>): void {
    if (rewardStr) {
      showRewards(rewardStr);
      return;
    }
    const end = () => Callback.of(null, () => GameEventManager.event(GameEventType.COMMON_OBTAINITEM_ONHIDE));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: 2,
      title: '',
      content: TemplateReader.getLanguageById(NOTHING_CAUGHT),
      okHandler: end(),
      cancelHandler: end(),
    });
  }

  /** Features another hero in the event that calls heroes. */
  static sendActivityChangeHeroReq(): void {
    Requests.send(API.ProtoActivity_ActivityChangeHeroReq, {}, { once: true });
  }

  static recvActivityChangeHero(reply: Reply<'ProtoActivity_ActivityChangeHeroReq'>): void {
    GameEventManager.eventMsg(API.ProtoActivity_ActivityChangeHeroReq, reply);
  }

  /** `option` 1 makes as many as there are cards for, 2 makes one. */
  static sendSynthesisItem(type: number, option: number): void {
    Requests.send(API.ProtoActivity_ActivitySynthesisItemReq, { type, option }, { once: true });
  }

  static recvSynthesisItem({ rewardStr }: Reply<'ProtoActivity_ActivitySynthesisItemReq'>): void {
    GameEventManager.eventMsg(API.ProtoActivity_ActivitySynthesisItemReq, rewardStr);
  }

  /** Copies a hero of another player. */
  static sendStoleHero(playerUid: number, heroId: number): void {
    Requests.send(API.ProtoActivity_ActivityStoleHeroReq, { playerUid, heroId }, { once: true });
  }

  static recvStoleHero({ rewardStr }: Reply<'ProtoActivity_ActivityStoleHeroReq'>): void {
    GameEventManager.eventMsg(API.ProtoActivity_ActivityStoleHeroReq, rewardStr);
  }

  // Rankings and results

  static sendGetRankInfo(rankType: number, count = 0, serverId = 0): void {
    Requests.send(API.ProtoActivity_ActivityGetRankReq, { rankType, count, serverId });
  }

  static recvRank({ rankType, rank }: Reply<'ProtoActivity_ActivityGetRankReq'>): void {
    GameEventManager.event(GameEventType.ACTIVITY_RANK, [{ rankType, rank }]);
  }

  static sendGetRankSearchInfo(name: string): void {
    Requests.send(API.ProtoActivity_ActivitySearchRankReq, { name });
  }

  static recvRankSearch({ rank }: Reply<'ProtoActivity_ActivitySearchRankReq'>): void {
    GameEventManager.event(GameEventType.ACTIVITY_RANK_SEARCH, [{ rank }]);
  }

  /** Who could hold a post at the court. */
  static sendGetRankMinisterInfo(id: number): void {
    Requests.send(API.ProtoActivity_ActivityMinisterRankReq, { id });
  }

  static recvRankMinister({ rank }: Reply<'ProtoActivity_ActivityMinisterRankReq'>): void {
    GameEventManager.event(GameEventType.ACTIVITY_RANK_MINISTER, [{ rank }]);
  }

  static sendGetRankSearchMinisterInfo(id: number, name: string): void {
    Requests.send(API.ProtoActivity_ActivitySearchMinisterRankReq, { id, name });
  }

  static recvRankSearchMinister({ rank }: Reply<'ProtoActivity_ActivitySearchMinisterRankReq'>): void {
    GameEventManager.event(GameEventType.ACTIVITY_RANK_MINISTER_SEARCH, [{ rank }]);
  }

  static getActRankLog(planid: number): void {
    Requests.send(API.ProtoActivity_ActivityGetRankLogReq, { planid }, { once: planid });
  }

  static recvRankLog({ planid, rankLog }: Reply<'ProtoActivity_ActivityGetRankLogReq'>): void {
    ActivityLogic.rankLog.set(planid, rankLog);
    GameEventManager.event(GameEventType.ACTIVITY_RANKLOG, planid);
  }

  static sendGetActivityUpdateResultInfo(activityId: number): void {
    Requests.send(API.ProtoActivity_ActivityGetResultInfoReq, { activityId }, { once: activityId });
  }

  static recvResultInfo({ activityId, resultInfo }: Reply<'ProtoActivity_ActivityGetResultInfoReq'>): void {
    ActivityLogic.inst.getData(activityId)?.resultInfo.update(resultInfo);
    GameEventManager.event(GameEventType.ACTIVITY_RESULTINFO_UPDATE, [{ activityId }]);
  }

  // Pop-ups after a login and notices of openings

  /** The player has looked into it: for today its red dot is gone, and it does not pop up again. */
  openActionWnd(activityId: number): void {
    const { GAME_STORAGE_ACTIVITY_POP_TIME: VISITS, GAME_STORAGE_ACTIVITY_RED_DOT: READ } = SysGameConfig;
    GameLocalStorage.setJSON(VISITS, {
      ...GameLocalStorage.getJSON<Record<string, number>>(VISITS),
      [activityId]: TimeUtil.curStimeStamp,
    });
    const activity = this.getData(activityId);
    if (!activity || !hasDailyDot(activity) || !activity.isShowRedDot) return;
    activity.isShowRedDot = false;
    const read = this.all.filter((one) => hasDailyDot(one) && !one.isShowRedDot).map((one) => `${one.activityId},`);
    GameLocalStorage.setItem(READ, `${Math.floor(CharData.time)}:${read.join('')}`);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
  }

  /** An announced event of heroes flies to its place in the main interface, once for each player. */
  static checkPopActPanel({ activityId, status, temActivityDefine: define }: ActivityInfo): void {
    if (Number(define.openew) !== 1 || Number(define.type) !== ActivityDefineType.GOD_HERO || status !== STATUS_WAITING)
      return;
    if (!isRemembered(TOLD, activityId) && !ActivityLogic.aryPopPanel.includes(activityId))
      ActivityLogic.aryPopPanel.push(activityId);
  }

  getPopActID(): number {
    return 0;
  }

  isPopPanel(): boolean {
    return false;
  }

  getPreloadingResources(): string[] {
    return [];
  }

  ShowActivityOpeningPanel(_show = true, _force = false): boolean {
    return false;
  }

  HideAllActivityNotice(): void {}

  addPopActPanelFunicon(_functions: readonly object[]): void {}
}

/** Its red dot shows once a day, until the player has looked. */
function hasDailyDot({ temActivityPlan }: ActivityInfo): boolean {
  return Number(temActivityPlan?.dailyred) === 1;
}
