import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PlatformType } from '../core/PlatformType';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import type { Messages } from '../proto/gen/messages';
import { Proto, type Reply } from '../proto/Proto';
import { openPanel } from '../ui/widgets/openPanel';
import { showRewards } from '../ui/widgets/showRewards';
import { ActivityInfo, STATUS_CLOSED, STATUS_RUNNING } from './ActivityInfo';
import { ActivityItemInfo, CLAIMABLE, CLAIMED } from './ActivityItemInfo';
import { ActivityQueries } from './ActivityQueries';

const { API } = Proto;
/** Payment is hidden: only these plans may show. */
const FREE_PLANS = [7, 14];
/** Kinds whose rows count as tasks for the analytics. */
const TASKS = [100, 6, 57, 60, 109];
const NOTHING_CAUGHT = 105389;
const PRIVILEGE = 17;
const SUBSCRIPTION = 53;
const DILIGENCE = 48;
const HERO_RECRUIT = 37;

interface Purchase {
  activityId: number;
  got: string;
  paid: string;
  count: number;
}

/** Every activity that the server announces, with what the player has claimed of it. */
export class ActivityLogic extends ActivityQueries {
  private static _inst: ActivityLogic | null = null;
  static readonly rankLog = new Map<number, string>();
  /** New activities and functions that wait to be told of. */
  static aryPopPanel: number[] = [];
  private static purchase: Purchase | null = null;

  PercentActDelay = false;
  /** The openings are watched for in this login. */
  ActivityOpeningTime = false;
  m_aryPopActID: number[] = [];
  m_aryExchangeFilterRecord: string[] = [];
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
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, (changed?: { activityId: number }) => changed && ActivityLogic.updateActionBuyState(changed.activityId));
    GameEventManager.onMsg(API.ProtoActivity_ActivityRecruitSubscribeInfoReq, this, again(SUBSCRIPTION));
  }

  override clearData(): void {
    super.clearData();
    GameEventManager.offAllCaller(this);
    timer.clear(this, this.ShowActivityOpeningPanel);
    this.m_mapAcivity = new Map();
    Object.assign(this, { m_aryPopActID: [], m_curPercentAct: null, ActivityOpeningTime: false });
    this.m_aryExchangeFilterRecord = (GameLocalStorage.getItem(SysGameConfig.GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER) ?? '').split(':').filter(Boolean);
    ActivityLogic.purchase = null;
  }

  /** What can be had changes with the day. */
  private eventDayReset(): void {
    for (const activity of this.all) activity.isShowRedDot = true;
    ActivityLogic.clearActionBuyItem();
  }

  // The store

  static sendGetAllActivityBaseInfo(): void {
    Requests.send(API.ProtoActivity_ActivityGetAllActivityInfoReq);
  }

  static recvGetAllActivityBaseInfo(reply: Reply<'ProtoActivity_ActivityGetAllActivityInfoReq'>): void {
    ActivityLogic.inst.m_mapAcivity = new Map();
    for (const activity of reply.activitys) ActivityLogic.updateActivityBaseInfo(activity, true);
    GameEventManager.event(GameEventType.ACTIVITY_INIT);
    GameEventManager.eventMsg(API.ProtoActivity_ActivityGetAllActivityInfoReq, reply);
  }

  static updateActivityBaseInfo(record: Messages['ProtoActivity.ActivityBaseInfo'], withRows: boolean): void {
    const { inst } = ActivityLogic;
    const { activityId } = record;
    let activity = inst.getData(activityId);
    if (!activity && record.status === STATUS_CLOSED) return;
    if (SysGameConfig.NOSHOWPAYFLAG && !FREE_PLANS.includes(record.planid)) return;
    if (activity) activity.update(record, withRows);
    else {
      activity = new ActivityInfo();
      activity.update(record, withRows);
      if (!activity.temActivityDefine) return;
      inst.m_mapAcivity.set(activityId, activity);
      if (Number(activity.temActivityDefine.type) === inst.getDynastyActivityType()) GameEventManager.event(GameEventType.ACTIVITY_INIT_DYNASTY);
    }
    if (activity.status === STATUS_CLOSED) {
      inst.m_mapAcivity.delete(activityId);
      ActivityLogic.changed(activityId);
      return;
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
      if (Number(activity.temActivityPlan?.dailyred) === 1 && read.includes(String(activity.activityId))) activity.isShowRedDot = false;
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
        const id = Number(key);
        const known = activity.mapItem.get(id);
        if (known) {
          const define = activity.temActivityDefine;
          if (row.status === CLAIMABLE && known.status !== CLAIMABLE && TASKS.includes(Number(define?.id))) ManageBasis.DataStatistics.TaskUpload(define.name, key, '完成任务');
          known.update(row);
        } else if (inst.isAddMapItem(activity, id)) activity.mapItem.set(id, new ActivityItemInfo().update(row));
      }
      for (const id of push.delIds) activity.mapItem.delete(id);
      Object.assign(activity.mapOtherInfo, push.otherInfo);
      activity.addRecords(push.selfRecord);
      activity.takeTexts(push.tempStr);
    }
    if (push.awardIds) ActivityLogic.showReward(activityId, push.awardIds);
    if (activity) ActivityLogic.removeActivity(activityId);
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    if (activity) ActivityLogic.updateActionBuyState(activityId);
  }

  /** The rewards of rows that were just granted. */
  static showReward(activityId: number, rowIds: string): void {
    const activity = ActivityLogic.inst.getData(activityId);
    if (!activity) return;
    const tables = activity.getTemplateName().split(',');
    const rewards = rowIds.split(',').filter(Boolean).map((id) => {
      const written = activity.tempRewards.get(Number(id)) ?? activity.getGMReward(Number(id))?.rewards;
      const row = tables.map((table) => TemplateReader.getTemplateById(table, id) as { rewards?: unknown } | undefined).find(Boolean);
      return String(written ?? row?.rewards ?? '').split('|')[0];
    });
    showRewards(rewards.filter(Boolean).join(','));
  }

  /** Some activities hide when all is claimed. */
  static removeActivity(activityId: number): void {
    const activity = ActivityLogic.inst.getData(activityId);
    if (Number(activity?.temActivityPlan?.close_end) !== 1) return;
    activity!.isShow = true;
    if (isDone(activity!)) {
      activity!.isShow = false;
      GameEventManager.event(GameEventType.ACTIVITY_UPDATE, [{ activityId }]);
    }
    GameEventManager.event(GameEventType.ACTIVITY_UPDATE_SUCCESS);
  }

  // Claims

  /** Claims a row, or buys it. */
  static sendGetReward(activityId: number, awardId: number, got = '', paid = '', count = 1): void {
    const activity = ActivityLogic.inst.getData(activityId);
    if (!Requests.send(API.ProtoActivity_ActivityGetActivityRewardReq, { activityId, awardId }, { once: `${activityId}:${awardId}` })) return;
    const told = activity?.panel === PanelManageIdx.ACTIVITY_THREE_DAY_TARGET || Number(activity?.temActivityDefine?.type) === HERO_RECRUIT;
    if (told) ActivityLogic.purchase = { activityId, got, paid, count };
  }

  static recvGetReward(): void {
    const { purchase } = ActivityLogic;
    const activity = purchase?.paid ? ActivityLogic.inst.getData(purchase.activityId) : null;
    if (!purchase || !activity) return;
    ActivityLogic.purchase = null;
    const counted = (text: string) => text.split(',').filter(Boolean).map((entry) => {
      const [type, id, num] = entry.split(':').map(Number);
      return { type, id, num: num * purchase.count, name: String(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.name ?? ''), after_num: CharData.getResValue(id) };
    });
    ManageBasis.DataStatistics.ShopUpload(activity.temActivityPlan.name, `plan: ${activity.planId}`, counted(purchase.paid), counted(purchase.got));
  }

  static sendRecruit(activityId: number, num: number): void {
    Requests.send(API.ProtoActivity_ActivityRecruitReq, { activityId, num } as never, { once: activityId });
  }

  static recvRecruit({ activityId, recruitIds }: Reply<'ProtoActivity_ActivityRecruitReq'>): void {
    const activity = ActivityLogic.inst.getData(activityId);
    if (!activity) return;
    activity.addRecords(recruitIds);
    GameEventManager.event(GameEventType.ACTIVITY_RECRUIT, [{ activityId, strIdx: recruitIds.join(',') }]);
    ActivityLogic.changed(activityId);
  }

  static recvHolidayDropRewardResp({ rewardStr }: Reply<'ProtoActivity_ActivityHolidayDropRewardReq'>): void {
    if (rewardStr) {
      showRewards(rewardStr);
      return;
    }
    const end = () => Callback.of(null, () => GameEventManager.event(GameEventType.COMMON_OBTAINITEM_ONHIDE));
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, { state: 2, title: '', content: TemplateReader.getLanguageById(NOTHING_CAUGHT), okHandler: end(), cancelHandler: end() });
  }

  isExchangeRecord(rowId: number | string): boolean {
    return this.m_aryExchangeFilterRecord.includes(String(rowId));
  }

  setExchangeRecord(rowId: number | string, marked: boolean): void {
    const others = this.m_aryExchangeFilterRecord.filter((id) => id !== String(rowId));
    this.m_aryExchangeFilterRecord = marked ? [...others, String(rowId)] : others;
  }

  // Rankings

  static recvRank({ rankType, rank }: Reply<'ProtoActivity_ActivityGetRankReq'>): void {
    GameEventManager.event(GameEventType.ACTIVITY_RANK, [{ rankType, rank }]);
  }

  static recvResultInfo({ activityId, resultInfo }: Reply<'ProtoActivity_ActivityGetResultInfoReq'>): void {
    ActivityLogic.inst.getData(activityId)?.resultInfo.update(resultInfo);
    GameEventManager.event(GameEventType.ACTIVITY_RESULTINFO_UPDATE, [{ activityId }]);
  }

  // Pop-ups after a login and notices of openings

  openActionWnd(activityId: number): void {
    const activity = this.getData(activityId);
    if (activity) openPanel(activity.panel in PanelManageIdx ? activity.panel : this.getPanelIDByActID(activityId), { tab: activityId });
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

function isDone(activity: ActivityInfo): boolean {
  const rowsClaimed = [...activity.mapItem.values()].every((row) => row.status === CLAIMED);
  const templateIds = () => TemplateReader.getTemplateArray(activity.getTemplateName().split(',')[0]).map((row) => Number((row as unknown as { id: unknown }).id));
  const allClaimed = () => rowsClaimed && templateIds().every((id) => activity.mapItem.get(id)?.status === CLAIMED);
  switch (activity.panel) {
    case ACTIVITY_TAB.ACTIVITY_BINDPHONE: return ManageBasis.SdkProcess?.platform !== PlatformType.Corvak_Android || CharData.BindPhoneRewards;
    case PanelManageIdx.ACTIVITY_LIMITED_TIME_SIGN: case ACTIVITY_TAB.ACTIVITY_FUND: return rowsClaimed;
    case PanelManageIdx.ACTIVITY_DIAOCHA: return CharData.checkComRwdSign(`diaocha${activity.planId}`, 0);
    case PanelManageIdx.ACTIVITY_WEIDUAN: return allClaimed() && SysGameConfig.ISCANGETWEIDUAN;
    case ACTIVITY_TAB.ACTIVITY_LATELOG: return templateIds().every((id) => activity.arySelfRecord.includes(10 * id) && activity.arySelfRecord.includes(10 * id + 1));
    default: return allClaimed();
  }
}
