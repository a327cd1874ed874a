import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { numberSetting } from '../core/numberSetting';
import { CharData } from '../player/CharData';
import type { ActivityInfo } from './ActivityInfo';
import { type ActivityRow, firstRows } from './activityRows';
import { getDataByPanelID } from './heldActivities';

const AMOUNT_SETTINGS = [915032, 930048] as const;
const LIMIT_SETTINGS = [915033, 930049] as const;
const GREAT_FROM_VIP_SETTING = 930050;
export const GREAT = 1;
/** Number of reward packs of each kind (normal and great). */
export const PACKS = 4;
const NO_END = -1;

/**
 * Recharge feedback: after each payment of a fixed amount, the player chooses a reward pack. Normal packs are kind 0,
 * great packs kind 1.
 */
export class ActivityFeedbackLogic {
  private static _inst: ActivityFeedbackLogic | null = null;

  static get inst(): ActivityFeedbackLogic {
    return (ActivityFeedbackLogic._inst ??= new ActivityFeedbackLogic());
  }

  private get activity(): ActivityInfo | null {
    return getDataByPanelID(ACTIVITY_TAB.ACTIVITY_RECHARGE_FEEDBACK);
  }

  /** Amount that the player has paid since the event began. */
  get PayNum(): number {
    return Number(this.activity?.tempStr.value ?? 0);
  }

  /** How many packs of this kind the player has claimed. */
  GetNum(kind: number): number {
    return this.activity?.mapOtherInfo[kind === GREAT ? 'curNum1' : 'curNum'] ?? 0;
  }

  /** How many packs of this kind the player can claim in the whole event. */
  GetMaxNum(kind: number): number {
    return numberSetting(LIMIT_SETTINGS[kind]);
  }

  /** Amount that the player must pay for each pack of this kind. */
  amountOf(kind: number): number {
    return numberSetting(AMOUNT_SETTINGS[kind]);
  }

  /** How many packs of this kind the player has earned with his payments, claimed ones included. */
  canGetTimes(kind: number): number {
    return Math.floor(this.PayNum / this.amountOf(kind));
  }

  /** How many packs of this kind the player can claim now. */
  getCurCanGetTimes(kind: number): number {
    return Math.min(this.canGetTimes(kind), this.GetMaxNum(kind)) - this.GetNum(kind);
  }

  /** The table row with the packs that are on offer now. If no row is open, the last one is used. */
  private sectionOf(activity: ActivityInfo, kind: number): ActivityRow | undefined {
    const sections = firstRows(activity).filter((row) => Number(row.c_tab) === kind);
    return sections.find((row) => isOpenNow(activity, row)) ?? sections.at(-1);
  }

  /** Packs that operators have defined come in one list: first those of kind 0, then those of kind 1. */
  packsOf(activity: ActivityInfo, kind: number): string[] {
    if (activity.isGM)
      return activity.aryGMReward.slice(kind * PACKS, (kind + 1) * PACKS).map(({ rewards }) => rewards);
    const section = this.sectionOf(activity, kind);
    const packs = [1, 2, 3, 4].map((n) => String(section?.[`rewards${n}`] ?? ''));
    const firstEmpty = packs.indexOf('');
    return firstEmpty < 0 ? packs : packs.slice(0, firstEmpty);
  }

  /** The pack for the award id of a claim. Ids above `PACKS` are great packs. */
  packOf(activity: ActivityInfo, award: number): string {
    return this.packsOf(activity, award > PACKS ? GREAT : 0)[(award - 1) % PACKS] ?? '';
  }

  /** Whether great packs are on offer for this player. */
  get isShowDCHK(): boolean {
    const { activity } = this;
    if (!activity || CharData.vipLv < numberSetting(GREAT_FROM_VIP_SETTING)) return false;
    if (CharData.isTV()) return true;
    return firstRows(activity).some((row) => Number(row.c_tab) === GREAT && isOpenNow(activity, row));
  }

  get isShowRedp(): boolean {
    return this.getCurCanGetTimes(0) > 0 || (this.isShowDCHK && this.getCurCanGetTimes(GREAT) > 0);
  }
}

/** Whether the packs of a row are on offer now: from `open` seconds after the event's start, for `close` seconds. */
function isOpenNow({ startTime }: ActivityInfo, { open, close }: ActivityRow): boolean {
  const secondsPassed = CharData.getCurServerTime() - startTime;
  const isBeforeEnd = Number(close) === NO_END || secondsPassed < Number(open) + Number(close);
  return Number(open) <= secondsPassed && isBeforeEnd;
}
