import { GameDataConfig } from '../core/GameDataConfig';
import { itemRow } from '../items/itemRow';
import { choicesOf } from '../ui/widgets/boxContents';
import { CLAIMED } from './ActivityItemInfo';
import { type ActivityRow, rowById } from './activityRows';
import { getDataByDefineType } from './heldActivities';
import { isStart } from './runningActivities';

// What the first-recharge event (rewards for the first payments) still offers.

/** Type of the event in the table `ActivityDefine`. */
const FIRST_RECHARGE = 1;
/** Values of the item column `funid` for boxes from which the player chooses a reward. */
const CHOICE_BOXES: number[] = [GameDataConfig.ITEM_USE_FUNID_3, GameDataConfig.ITEM_USE_FUNID_13];

/** 1 while the event has rewards that are not claimed, else 0. */
export function isPayFirst(): number {
  const activity = getDataByDefineType(FIRST_RECHARGE);
  if (!activity?.isShow || !isStart(activity.activityId)) return 0;
  const hasUnclaimedReward = [...activity.mapItem.values()].some(({ status }) => status !== CLAIMED);
  return hasUnclaimedReward ? 1 : 0;
}

/** Index of the tab in the event that offers a hero, a troop type or an item; -1 for none. */
export function getPayFirstHeroTab(type: number, id: number | string): number {
  const activity = getDataByDefineType(FIRST_RECHARGE);
  if (!activity) return -1;
  const unclaimedIds = [...activity.mapItem].filter(([, { status }]) => status !== CLAIMED).map(([rowId]) => rowId);
  const offersWanted = (rowId: number) => {
    const row = rowById(activity, rowId);
    return !!row && choicesIn(row).some((choice) => isFor(choice, type, Number(id)));
  };
  const wantedRow = unclaimedIds.sort((a, b) => a - b).find(offersWanted);
  // Each row has a tab. Rows are numbered from 1.
  return wantedRow === undefined ? -1 : wantedRow - 1;
}

/** All rewards that the player can choose from the boxes in a row. */
function choicesIn(row: ActivityRow): string[] {
  const rewards = [...String(row.rewards ?? '').split(','), String(row.rewards_hero ?? '')];
  return rewards.flatMap(choicesOfReward);
}

/** Rewards from which the player chooses if `reward` is a choice box, else none. */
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
  if (type === GameDataConfig.COST_TYPE_ITEM) {
    const [heroOrTroop] = (itemRow(id)?.data ?? '').split(':');
    return Number(heroOrTroop) === wantedId;
  }
  return (type === GameDataConfig.COST_TYPE_HERO || type === GameDataConfig.COST_TYPE_ARMY) && id === wantedId;
}
