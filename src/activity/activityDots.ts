import { ActivityDefineType } from '../core/ActivityDefineType';
import { TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { rowsOf, tablesOf } from './activityRows';
import { getAryActByDefine, getData, getDataByDefineType } from './heldActivities';
import { isNewTPCW } from './ladders';
import { isStart } from './runningActivities';

const STAR_CARDS = 4;
const FUND_TABLE = 'Fund_2';
const OFTEN_SHOWN = 1;

/** Special rules for red dots, by panel id. All other panels have a red dot while a reward can be claimed. */
export const redDots = new Map<number, (activity: ActivityInfo) => boolean>();

/** Whether there is something to claim or to do in the activity, or in its tab `tabName`. */
export function isShowRedDot(activityId: number | string, tabName = ''): boolean {
  const activity = getData(activityId);
  if (!activity?.isShow || !isStart(activityId)) return false;
  if (tabName)
    return tablesOf(activity)
      .flatMap((table) => rowsOf(table))
      .some((row) => row.tabname === tabName && isClaimable(activity, row.id));
  if (Number(activity.temActivityPlan.dailyred) === OFTEN_SHOWN && activity.isShowRedDot) return true;
  const rule = redDots.get(activity.panel);
  return rule ? rule(activity) : [...activity.mapItem.values()].some(({ status }) => status === CLAIMABLE);
}

export function getFundRed(fund: number, activity: ActivityInfo): boolean {
  if (!activity.mapOtherInfo[`fund${fund}`]) return false;
  return rowsOf(FUND_TABLE).some((row) => Math.floor(Number(row.type) / 100) === fund && isClaimable(activity, row.id));
}

export function getActRedByDefineId(type: number): boolean {
  return getAryActByDefine(type).some(({ activityId }) => isShowRedDot(activityId));
}

/**
 * Whether the icon of this activity type is animated: until the player has opened all running activities of the type.
 */
export function getActAniByDefineId(type: number): boolean {
  return getAryActByDefine(type).some((activity) => isStart(activity.activityId) && isNewTPCW(activity));
}

export function isOpenLimitedTimeGift(): boolean {
  const cards = starCards();
  return !!cards?.ids.length && isStart(cards.activity.activityId);
}

export function isShowRedDot_LimitedTimeGift(): boolean {
  const cards = starCards();
  return !!cards && cards.ids.some((id) => isClaimable(cards.activity, id));
}

/** The recruitment event to which the star cards belong (rewards for each star of the featured hero), or null. */
export const starCardActivity = (): ActivityInfo | null => starCards()?.activity ?? null;

function starCards(): { activity: ActivityInfo; ids: number[] } | null {
  const activity =
    getDataByDefineType(ActivityDefineType.LIMITRECUIT) ?? getDataByDefineType(ActivityDefineType.HERORECUIT);
  const isCard = (id: number) =>
    Math.floor(id / 1000) === STAR_CARDS && !!TemplateReader.getTemplateById(TemplateReader.StarCard, id);
  return activity && { activity, ids: [...activity.mapItem.keys()].filter(isCard) };
}

function isClaimable(activity: ActivityInfo, id: number | string): boolean {
  return activity.mapItem.get(Number(id))?.status === CLAIMABLE;
}
