import { ActivityDefineType } from '../core/ActivityDefineType';
import { TemplateReader } from '../core/TemplateReader';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMABLE } from './ActivityItemInfo';
import { rowsOf, tablesOf } from './activityRows';
import { getAryActByDefine, getData, getDataByDefineType } from './heldActivities';
import { isNewTPCW } from './ladders';
import { isStart } from './runningActivities';

/** Star cards have ids from 4000 to 4999. */
const STAR_CARDS = 4;
const FUND_TABLE = 'Fund_2';
/** Value of `dailyred`: the red dot is shown every day until the player opens the activity. */
const SHOWN_DAILY = 1;

/** Special rules for red dots, by panel id. All other panels have a red dot while a reward can be claimed. */
export const redDots = new Map<number, (activity: ActivityInfo) => boolean>();

/** Whether there is something to claim or to do in the activity, or in its tab `tabName`. */
export function isShowRedDot(activityId: number | string, tabName = ''): boolean {
  const activity = getData(activityId);
  if (!activity?.isShow || !isStart(activityId)) return false;
  if (tabName) return canClaimInTab(activity, tabName);
  const isUnvisitedToday = Number(activity.temActivityPlan.dailyred) === SHOWN_DAILY && activity.isShowRedDot;
  if (isUnvisitedToday) return true;
  const specialRule = redDots.get(activity.panel);
  if (specialRule) return specialRule(activity);
  return [...activity.mapItem.values()].some(({ status }) => status === CLAIMABLE);
}

function canClaimInTab(activity: ActivityInfo, tabName: string): boolean {
  return tablesOf(activity)
    .flatMap((table) => rowsOf(table))
    .some((row) => row.tabname === tabName && isClaimable(activity, row.id));
}

/** Whether a reward of a fund can be claimed. The player must have bought the fund. */
export function getFundRed(fund: number, activity: ActivityInfo): boolean {
  const isBought = !!activity.mapOtherInfo[`fund${fund}`];
  if (!isBought) return false;
  return rowsOf(FUND_TABLE).some((row) => Math.floor(Number(row.type) / 100) === fund && isClaimable(activity, row.id));
}

/** Whether an activity of this type has a red dot. */
export function getActRedByDefineId(type: number): boolean {
  return getAryActByDefine(type).some(({ activityId }) => isShowRedDot(activityId));
}

/**
 * Whether the icon of this activity type is animated: until the player has opened all running activities of the type.
 */
export function getActAniByDefineId(type: number): boolean {
  return getAryActByDefine(type).some((activity) => isStart(activity.activityId) && isNewTPCW(activity));
}

/** Whether the featured hero has star cards now. */
export function isOpenLimitedTimeGift(): boolean {
  const cards = starCards();
  return !!cards?.ids.length && isStart(cards.activity.activityId);
}

/** Whether the reward of a star card can be claimed. */
export function isShowRedDot_LimitedTimeGift(): boolean {
  const cards = starCards();
  return !!cards && cards.ids.some((id) => isClaimable(cards.activity, id));
}

/** The recruitment event to which the star cards belong (rewards for each star of the featured hero), or null. */
export const starCardActivity = (): ActivityInfo | null => starCards()?.activity ?? null;

/** The recruitment event with star cards, and the ids of its cards. */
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
