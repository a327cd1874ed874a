import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { num } from '../core/num';
import { splitList } from '../core/splitList';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { ActivityGmReward } from './ActivityGmReward';
import { ActivityItemInfo } from './ActivityItemInfo';
import { ActivityResultInfo } from './ActivityResultInfo';
import { loadReminders } from './shopReminders';
import { type ActivityDefineRow, type ActivityPlanRow, findByType, findByPlan } from './describingRows';

type BaseRecord = Messages['ProtoActivity.ActivityBaseInfo'];
type OwnRows = Messages['ProtoActivity.ActivitySelfInfo'];

export const STATUS_WAITING = 0;
export const STATUS_RUNNING = 1;
export const STATUS_CLOSED = 2;
const NO_TIME = -1;
const NEVER = 99999999999;

/**
 * An activity: an event or a page with tasks, rewards or offers, which are the rows of its own tables. `mapItem`
 * contains the player's progress by row id, and `mapOtherInfo` counters such as his points.
 *
 * Two other table rows describe the activity. `temActivityPlan` says when it runs, `temActivityDefine` what it is and
 * which panel shows it.
 *
 * `update` takes over the whole activity when the server announces, begins or changes it. In between, the server sends
 * only what has changed, and `receivedProgress` stores it by `storeRow`, `addRecords` and `storeTexts`.
 */
export class ActivityInfo {
  activityId = 0;

  // What the activity is

  planId = 0;
  temActivityPlan!: ActivityPlanRow;
  temActivityDefine!: ActivityDefineRow;
  /** Server time from which the activity is announced. */
  showTime = 0;
  /** Server time at which the activity ends; -1 if it has no end. */
  endTime = 0;
  /** World level of the server. It decides which table rows apply. */
  worldLv = 0;
  /** Number that is appended to the names of the activity's tables; 0 for none. */
  nTemplateIdx = 0;
  /** Whether operators have set up the activity, with rewards and offers of their own (`aryGMReward`). */
  isGM = false;
  aryGMReward: ActivityGmReward[] = [];
  /** Ids of items or heroes that operators feature. They fill the placeholders in texts and rewards. */
  aryGMReplace: string[] = [];

  // What players have done in it

  /** Rankings and results that the server sends to all players. */
  readonly resultInfo = new ActivityResultInfo();
  /** The player's progress in each row, by row id: its status and how often he can still take it. */
  mapItem = new Map<number, ActivityItemInfo>();
  /** Counters of the whole activity, by name, such as `value` for the player's points. */
  mapOtherInfo: Record<string, number> = {};
  /**
   * Ids that the server has recorded for the player in this activity, newest first: claimed awards or drawn rows,
   * depending on the activity.
   */
  arySelfRecord: number[] = [];
  /** Texts that the server has sent for the activity, by name. */
  tempStr: Record<string, string> = {};
  /** Rewards that the player has bought or claimed, by row id. They come from `tempStr`. */
  tempRewards = new Map<number, string>();

  // How this client shows it

  /** Whether the daily red dot is still shown today. It disappears when the player opens the activity. */
  isShowRedDot = true;
  /** Whether the activity has opened automatically in this login. */
  isPopPanel = false;
  /** False when the activity is hidden because everything in it is claimed. */
  isShow = true;
  /** Only for the points shop: its reminders by row id, see `shopReminders.ts`. */
  customParam: Map<number, boolean> | null = null;

  /** Panel id of the page or window that shows the activity. */
  get panel(): number {
    return this.temActivityDefine?.panelid ?? 0;
  }

  // The pay discount is offered only after the player's first payment. Until then, `status` and `startTime` hide what the
  // server has sent: the activity counts as announced and does not start.

  private sentStatus = STATUS_WAITING;
  private sentStartTime = 0;

  get isWithheld(): boolean {
    return this.panel === ACTIVITY_TAB.ACTIVITY_PAY_DISCOUNT && !CharData.vipExp;
  }

  /** `STATUS_WAITING` (announced), `STATUS_RUNNING` or `STATUS_CLOSED`. */
  get status(): number {
    return this.isWithheld ? STATUS_WAITING : this.sentStatus;
  }

  set status(sentStatus: number) {
    this.sentStatus = sentStatus;
  }

  /** Server time at which the activity begins. */
  get startTime(): number {
    return this.isWithheld ? NEVER : this.sentStartTime;
  }

  set startTime(sentTime: number) {
    this.sentStartTime = sentTime;
  }

  /**
   * Takes over what the server has sent when the activity is announced, begins, changes or ends. If the record has
   * `selfInfo` (the player's progress in all rows), it replaces the progress known so far.
   */
  update(record: BaseRecord): void {
    this.activityId = record.activityId;
    this.status = record.status;
    // The record that closes an activity contains only its id and status.
    if (record.status === STATUS_CLOSED) return;

    Object.assign(this, {
      planId: record.planid,
      startTime: num(record.startTime) / 1000,
      endTime: secondsOrNoTime(record.endTime),
      showTime: secondsOrNoTime(record.showTime),
      isShow: true,
      isGM: record.isGm,
      worldLv: record.worldLv,
    });
    this.resultInfo.update(record.resultInfo);

    // Two table rows describe an activity. For one that operators have set up (`isGm`), the server sends only its type.
    const { plan, define } = record.isGm ? findByType(record.defineId) : findByPlan(record.planid);
    if (!plan || !define) return;
    this.temActivityPlan = plan;
    this.temActivityDefine = define;
    // Operators always choose what the recruitment wheel features.
    if (define.type === ActivityDefineType.LIMITRECUIT) this.isGM = true;

    if (record.selfInfo) {
      this.mapOtherInfo = {};
      this.arySelfRecord = [];
      this.storeRows(record.selfInfo);
    }
    this.nTemplateIdx = record.index;
    if (this.panel === ACTIVITY_TAB.ACTIVITY_POINTS_SHOP) this.customParam = loadReminders(this.activityId);
  }

  /** Replaces the player's progress in all rows. Counters and records are added to the known ones. */
  storeRows(selfInfo: OwnRows): void {
    this.mapItem = new Map();
    for (const [id, row] of Object.entries(selfInfo.detailInfos)) this.storeRow(Number(id), row);
    Object.assign(this.mapOtherInfo, selfInfo.otherInfo);
    this.addRecords(selfInfo.selfRecord);
    this.aryGMReward = Object.values(selfInfo.gmRewards).map((reward) => new ActivityGmReward().update(reward));
    this.aryGMReplace = [...selfInfo.replaceStr];
    this.storeTexts(selfInfo.tempStr);
  }

  /** Stores the player's progress in one row. */
  storeRow(id: number, progress: OwnRows['detailInfos'][number]): void {
    const existing = this.mapItem.get(id);
    if (existing) existing.update(progress);
    else if (isAddMapItem(id)) this.mapItem.set(id, new ActivityItemInfo().update(progress));
  }

  /** Adds records. The server sends the newest one last, and `arySelfRecord` begins with it. */
  addRecords(records: readonly number[]): void {
    for (const record of records) this.arySelfRecord.unshift(record);
  }

  /** Stores texts of the activity. The text `rewards` contains the player's rewards by row. */
  storeTexts(texts: Record<string, string>): void {
    this.tempStr = texts;
    this.tempRewards = rewardsByRow(texts.rewards);
  }

  /** Reward of a row that the player has bought or claimed. The row may offer a different reward by now. */
  ownReward(id: number): string | undefined {
    return this.mapItem.get(id)?.status ? this.tempRewards.get(id) : undefined;
  }

  /** Fills the placeholders in a row's text with the items or heroes that the operators feature. */
  filled(text: unknown): string {
    return ComFunConfig.formate(String(text), ...this.aryGMReplace);
  }

  getGMReward(id: number): ActivityGmReward | undefined {
    return this.aryGMReward.find((reward) => reward.id === id);
  }

  /** Names of the activity's tables, joined by ",". */
  getTemplateName(): string {
    const type = this.temActivityDefine?.type;
    if (type === ActivityDefineType.LIMITRECUIT) return 'Recruit';
    if (type === ActivityDefineType.HERORECUIT) return 'HeroRecruit,HeroRecruitShop,FBHeroRecruit';
    const names = (this.temActivityDefine?.template ?? '').split(',');
    return names.map((name) => name + (this.nTemplateIdx > 0 ? this.nTemplateIdx : '')).join(',');
  }
}

/** Whether to store a row that the server has sent. */
const isAddMapItem = (rowId: number) => rowId > 0;

const secondsOrNoTime = (milliseconds: bigint) => (num(milliseconds) === NO_TIME ? NO_TIME : num(milliseconds) / 1000);

/** Parses "row id_reward|row id_reward" into rewards by row id. */
export function rewardsByRow(text = ''): Map<number, string> {
  return new Map(splitList(text, '|').map((entry) => [Number(entry.split('_')[0]), entry.split('_')[1] ?? '']));
}
