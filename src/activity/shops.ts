import { ACTIVITY_TAB } from '../core/ACTIVITY_TAB';
import { GameDataConfig } from '../core/GameDataConfig';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { dayOfRun } from '../core/day';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { choicesOf } from '../ui/widgets/boxContents';
import type { ActivityInfo } from './ActivityInfo';
import { CLAIMED } from './ActivityItemInfo';
import { type ActivityRow, firstRows, isOnSale, isOpenRow, rowById, rowsOf, tablesOf } from './activityRows';
import { dayOf } from './dayGrids';
import { getData, getDataByDefineType, getDataByPanelID } from './heldActivities';
import { isStart } from './runningActivities';

const WITH_TAB_NAMES = [25, 85, 86, 87];
const SORTED_TABS = 87;
/** Subtype of the gift packs that contain a resource, by resource id. */
export const RESOURCE_SUBTYPES: Partial<Record<number, number>> = {
  10002: 11,
  10003: 7,
  10004: 5,
  10005: 6,
  10006: 12,
};
const FIRST_RECHARGE = 1;
const CHOICE_BOXES: number[] = [GameDataConfig.ITEM_USE_FUNID_3, GameDataConfig.ITEM_USE_FUNID_13];

const activityOf = (panel: number): ActivityInfo | null => getDataByPanelID(panel);

/** Names of the tabs in shops that have one tab for each `tabname` of the rows on sale. */
export function getTabInfo(activityId: number): string[] {
  const activity = getData(activityId);
  const define = Number(activity?.temActivityDefine?.id);
  if (!activity || !WITH_TAB_NAMES.includes(define)) return [];
  const rows = firstRows(activity);
  if (define === SORTED_TABS) rows.sort((a, b) => Number(a.sort) - Number(b.sort));
  return [
    ...new Set(
      rows
        .filter((row) => isOnSale(activity, row))
        .map((row) => String(row.tabname ?? ''))
        .filter(Boolean),
    ),
  ];
}

/** Whether a gift pack for a resource, or the gift pack `giftId`, can still be bought. */
export function findResourceGift(resourceId: number, giftId = 0): boolean {
  const activity = activityOf(ACTIVITY_TAB.ACTIVITY_GIFT);
  if (!activity) return false;
  const tables = tablesOf(activity);
  return [...activity.mapItem].some(([id, { status }]) => {
    const row =
      status === CLAIMED
        ? undefined
        : (TemplateReader.getTemplateById(tables[Number(String(id)[0]) - 1] ?? '', id) as ActivityRow | undefined);
    return (
      !!row &&
      ((resourceId > 0 && Number(row.subtype) === RESOURCE_SUBTYPES[resourceId]) || (giftId > 0 && row.id === giftId))
    );
  });
}

/** Whether a shop of direct gifts sells an item now. */
export function findRewardItem(activityId: number, itemId: number): boolean {
  const activity = getData(activityId);
  if (activity?.panel !== ACTIVITY_TAB.ACTIVITY_DIRECT_SHOPING_GIFT) return false;
  return firstRows(activity, activity.worldLv)
    .filter((row) => isOnSale(activity, row))
    .some((row) => {
      const [direct = '', boxes = ''] = String(row.rewards ?? '').split('|');
      return [...direct.split(','), ...boxes.split(',').flatMap(choicesOf)].some((reward) => isItem(reward, itemId));
    });
}

/** Index of the tab in the first-recharge event that offers a hero, a troop type or an item; -1 for none. */
export function getPayFirstHeroTab(type: number, id: number | string): number {
  const activity = getDataByDefineType(FIRST_RECHARGE);
  if (!activity) return -1;
  const found = [...activity.mapItem]
    .sort(([a], [b]) => a - b)
    .find(([rowId, { status }]) => {
      const row = status === CLAIMED ? undefined : rowById(activity, rowId);
      if (!row) return false;
      const rewards = [...String(row.rewards ?? '').split(','), String(row.rewards_hero ?? '')];
      return rewards.flatMap(choicesOfReward).some((choice) => isFor(choice, type, Number(id)));
    });
  return found ? found[0] - 1 : -1;
}

/** 1 while the first-recharge event has rewards that are not claimed, else 0. */
export function isPayFirst(): number {
  const activity = getDataByDefineType(FIRST_RECHARGE);
  return activity?.isShow &&
    isStart(activity.activityId) &&
    [...activity.mapItem.values()].some(({ status }) => status !== CLAIMED)
    ? 1
    : 0;
}

/** Whether the shop of the three-day target sells an item today or on an earlier day. */
export function isThreeDayTargetHaveShop(itemId: number): boolean {
  const activity = activityOf(PanelManageIdx.ACTIVITY_THREE_DAY_TARGET);
  if (!activity?.isShow) return false;
  const passed = dayOfRun(activity.startTime, CharData.time) - 1;
  const rows = rowsOf(tablesOf(activity)[1] ?? '');
  const tooEarly = rows.findIndex((row) => dayOf(row) > passed);
  return rows
    .slice(0, tooEarly < 0 ? rows.length : tooEarly)
    .some((row) => isItem(String(row.item ?? ''), itemId) && isOpenRow(activity, row.id));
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
  return (
    (activity &&
      firstRows(activity)
        .filter((row) => Number(row.lv) <= CharData.lv)
        .at(-1)?.id) ??
    0
  );
}

function isItem(reward: string, itemId: number): boolean {
  const [type, id] = reward.split(':').map(Number);
  return type === GameDataConfig.COST_TYPE_ITEM && id === itemId;
}

function choicesOfReward(reward: string): string[] {
  const item = itemRow(reward.split(':')[1]);
  return CHOICE_BOXES.includes(Number(item?.funid)) ? choicesOf(item!.data) : [];
}

/**
 * Whether `choice` is the wanted reward. For an item, `wantedId` is the hero or troop type in the item's `data` column.
 */
function isFor(choice: string, wantedType: number, wantedId: number): boolean {
  const [type, id] = choice.split(':').map(Number);
  if (type !== wantedType) return false;
  if (type === GameDataConfig.COST_TYPE_ITEM) return Number((itemRow(id)?.data ?? '').split(':')[0]) === wantedId;
  return (type === GameDataConfig.COST_TYPE_HERO || type === GameDataConfig.COST_TYPE_ARMY) && id === wantedId;
}
