import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { GameDataConfig } from '../core/GameDataConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { dayOfRun } from '../core/day';
import { CharData } from '../player/CharData';
import { choicesOf } from '../ui/widgets/boxContents';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { type ActivityRow, firstRows, isOnSale, isOpenRow, rowById, rowsOf, tablesOf } from './activityRows';
import { dayOf } from './dayGrids';
import { getData, getDataByPanelID } from './heldActivities';

// What the shops of the activities offer now. Other windows ask this, for example to lead to an offer with an item.

/** Ids in the table `ActivityDefine` of shops with several tabs. */
const WITH_TAB_NAMES = [25, 85, 86, 87];
/** Id of the shop whose tabs are sorted by the column `sort`. */
const SORTED_TABS = 87;
/** Subtype of the gift packs that contain a resource, by resource id. */
export const RESOURCE_SUBTYPES: Partial<Record<number, number>> = {
  10002: 11,
  10003: 7,
  10004: 5,
  10005: 6,
  10006: 12,
};

const activityOf = (panel: number): ActivityInfo | null => getDataByPanelID(panel);

/** Names of the tabs in shops that have one tab for each `tabname` of the rows on sale. */
export function getTabInfo(activityId: number): string[] {
  const activity = getData(activityId);
  const define = Number(activity?.temActivityDefine?.id);
  if (!activity || !WITH_TAB_NAMES.includes(define)) return [];
  const rows = firstRows(activity);
  if (define === SORTED_TABS) rows.sort((a, b) => Number(a.sort) - Number(b.sort));
  const tabNames = rows.filter((row) => isOnSale(activity, row)).map(({ tabname }) => String(tabname ?? ''));
  return [...new Set(tabNames.filter(Boolean))];
}

/** The table row of a gift pack. The first digit of the pack's id is the number of its table. */
function packRow(tables: readonly string[], id: number): ActivityRow | undefined {
  const table = tables[Number(String(id)[0]) - 1] ?? '';
  return TemplateReader.getTemplateById(table, id) as ActivityRow | undefined;
}

/** Whether a gift pack for a resource, or the gift pack `giftId`, can still be bought. */
export function findResourceGift(resourceId: number, giftId = 0): boolean {
  const activity = activityOf(ACTIVITY_TAB.ACTIVITY_GIFT);
  if (!activity) return false;
  const tables = tablesOf(activity);
  return [...activity.mapItem].some(([id, { status }]) => {
    if (status === CLAIMED) return false;
    const pack = packRow(tables, id);
    if (!pack) return false;
    const containsResource = resourceId > 0 && Number(pack.subtype) === RESOURCE_SUBTYPES[resourceId];
    const isWantedGift = giftId > 0 && pack.id === giftId;
    return containsResource || isWantedGift;
  });
}

/** Whether a shop of direct gifts sells an item now. */
export function findRewardItem(activityId: number, itemId: number): boolean {
  const activity = getData(activityId);
  if (activity?.panel !== ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT) return false;
  const offers = firstRows(activity, activity.worldLv).filter((row) => isOnSale(activity, row));
  return offers.some((offer) => possibleRewards(offer).some((reward) => isItem(reward, itemId)));
}

/** All rewards of an offer, "type:id:count,…|box,…". The player gets the first ones, and chooses one from each box. */
function possibleRewards({ rewards }: ActivityRow): string[] {
  const [fixedRewards = '', boxes = ''] = String(rewards ?? '').split('|');
  return [...fixedRewards.split(','), ...boxes.split(',').flatMap(choicesOf)];
}

/** Whether the shop of the three-day target sells an item today or on an earlier day. */
export function isThreeDayTargetHaveShop(itemId: number): boolean {
  const activity = activityOf(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET);
  if (!activity?.isShow) return false;
  const daysSinceStart = dayOfRun(activity.startTime, CharData.time) - 1;
  const [, shopTable = ''] = tablesOf(activity);
  // `dayOf` is 0 for offers of the first day.
  const openOffers = rowsOf(shopTable).filter((offer) => dayOf(offer) <= daysSinceStart);
  return openOffers.some((offer) => isItem(String(offer.item ?? ''), itemId) && isOpenRow(activity, offer.id));
}

/** How many times an offer can still be taken. */
export function getLeftNum(activity: ActivityInfo, rowId: number | string): number {
  const itemInfo = activity.mapItem.get(Number(rowId));
  if (itemInfo) return itemInfo.leftNum;
  return Number((activity.getGMReward(Number(rowId)) ?? rowById(activity, rowId))?.limit ?? 0);
}

/** Id of the daily gift for the player's level: the last row whose level the player has reached. */
export function getRightID(): number {
  const activity = activityOf(ACTIVITY_TAB.ACTIVITY_DAILY_GIFT);
  if (!activity) return 0;
  const reachedRows = firstRows(activity).filter((row) => Number(row.lv) <= CharData.lv);
  return reachedRows.at(-1)?.id ?? 0;
}

/** Whether a reward, "type:id:count", is this item. */
function isItem(reward: string, itemId: number): boolean {
  const [type, id] = reward.split(':').map(Number);
  return type === GameDataConfig.COST_TYPE_ITEM && id === itemId;
}
