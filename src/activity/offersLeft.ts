import { getMaxTab, getBought } from './diligenceTracks';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { ActivityDailyGiftLogic } from './ActivityDailyGiftLogic';
import type { ActivityInfo } from './ActivityInfo';
import { WAITING } from './ActivityItemInfo';
import { ActivityPrivilegeLogic } from './ActivityPrivilegeLogic';
import { ActivityRecruitSubLogic } from './ActivityRecruitSubLogic';
import { firstRows, isOpenRow } from './activityRows';
import { getData } from './heldActivities';
import { getPayDiscountInfo, getPayDiscountTMByIdx, PAY_DISCOUNT_STEPS } from './payDiscount';

/** Result for an activity that always counts as having an offer. */
const ALWAYS_ONE_OFFER = [1];
/** Number of the weekly card among the offers of the pay discount. Its packs have the numbers 1 to 4. */
const CARD_OFFER = 100;

/** Lists the ids of everything that the player can still buy or reach in an activity. */
type Offers = (activity: ActivityInfo) => number[];

const listIf = (offered: boolean, id: number) => (offered ? [id] : []);
const isOver = (time: number | undefined) => (time ?? 0) < CharData.time;
const openRows: Offers = ({ mapItem }) => [...mapItem].filter(([, row]) => row.status === WAITING).map(([id]) => id);
const targets: Offers = (activity) => {
  const rows: readonly { id: number }[] = activity.isGM ? activity.aryGMReward : firstRows(activity, activity.worldLv);
  return rows.map((row) => row.id).filter((id) => isOpenRow(activity, id));
};

/**
 * Functions that list the open offers of an activity, by its id in the table `ActivityDefine`. All other activities use
 * `openRows`.
 */
const OFFERS: Partial<Record<number, Offers>> = {
  2: targets,
  11: targets,
  25: targets,
  /** Time shop: the server sends only the rows that were bought, so the offers are taken from the table. */
  10: (activity) =>
    firstRows(activity, activity.worldLv)
      .map((row) => row.id)
      .filter((id) => !activity.mapItem.has(id)),
  /** Funds that the player has not bought. Their ids are 100, 200 and 300. */
  12: ({ mapOtherInfo: { fund1, fund2, fund3 } }) => [
    ...listIf(fund1 === 0, 100),
    ...listIf(fund2 === 0, 200),
    ...listIf(!fund3, 300),
  ],
  16: () => ALWAYS_ONE_OFFER,
  /** Privilege card, while the player has not bought it. */
  17: () => listIf(!ActivityPrivilegeLogic.inst.m_data.open, 2),
  /** The recharge rebate, while the player has not made today's purchase. */
  28: ({ mapItem, mapOtherInfo: { buyId, buyTime } }) =>
    listIf(mapItem.get(buyId)?.status === WAITING && isOver(buyTime), 1),
  /**
   * The packs of the pay discount that are not claimed yet, and its weekly card (all packs for a week) while the player
   * can buy it.
   */
  36: (activity) => [
    ...PAY_DISCOUNT_STEPS.filter(
      (step) => activity.mapItem.get(Number(getPayDiscountTMByIdx(step)?.id))?.status === WAITING,
    ),
    ...listIf(isOver(activity.mapOtherInfo.buyTime) || getPayDiscountInfo(activity), CARD_OFFER),
  ],
  /** Stages of the diligence tracks (series of rewards) whose paid rewards are not bought. */
  48: () =>
    TemplateReader.getTemplateArray(TemplateReader.DILIGENCETYPE)
      .filter((row) => row.isShow && FunctionManage.inst.IsOpen(row.function))
      .flatMap(({ id }) =>
        Array.from({ length: getMaxTab(id) }, (_, index) => index + 1)
          .filter((tab) => !getBought(id, tab))
          .map((tab) => 10000 * id + tab),
      ),
  /** Passes for daily recruits that the player has not bought. Their ids are 100 and 200. */
  53: () => [1, 2].filter((kind) => !ActivityRecruitSubLogic.m_data[kind]?.isOpen).map((kind) => 100 * kind),
  56: () => listIf(ActivityDailyGiftLogic.payNum < numberSetting(Setting.DAILY_GIFT_FROM), 1),
};

/** Ids of everything that the player can still buy or reach in an activity. */
export function getActionBuyItem(activityId: number): number[] {
  const activity = getData(activityId);
  if (!activity?.isShow || !activity.temActivityDefine) return [];
  return (OFFERS[activity.temActivityDefine.id] ?? openRows)(activity);
}

/** Whether there is something left to buy, by activity id. */
export const someLeft = new Map<number, boolean>();

/** Fires an event when an activity has nothing left to buy. */
export function updateActionBuyState(activityId: number): void {
  const wasSoldOut = someLeft.get(activityId) === false;
  const hasOffers = getActionBuyItem(activityId).length > 0;
  someLeft.set(activityId, hasOffers);
  if (!hasOffers && !wasSoldOut) GameEventManager.event(GameEventType.ACTIVITY_BUY_STATE_UPDATE, activityId);
}

/** Whether an activity has something left to buy. */
export function isActionBuyState(activityId: number): boolean {
  if (!someLeft.has(activityId)) someLeft.set(activityId, getActionBuyItem(activityId).length > 0);
  return someLeft.get(activityId)!;
}

export function clearActionBuyItem(): void {
  someLeft.clear();
}
