import { ResConfig } from '../../core/ResConfig';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED } from '../ActivityItemInfo';
import { firstRows } from '../activityRows';
import { getDataByDefineID } from '../heldActivities';
import { type RowState, rowStates } from '../rowStates';

// Values of the column `type`: what a part of the festival is.
const SECTION = 1;
const GAME = 2;

/** The running parts of a festival: its sections in their order, and its game. */
export function partsOf(festival: ActivityInfo): { sections: ActivityInfo[]; game: ActivityInfo | null } {
  const parts = firstRows(festival).map((row) => ({
    type: Number(row.type),
    activity: getDataByDefineID(Number(row.defineid)),
  }));
  const sections = parts.flatMap(({ type, activity }) => (type === SECTION && activity ? [activity] : []));
  const order = ({ temActivityDefine: define }: ActivityInfo) => define.sort_tab;
  return {
    sections: sections.sort((a, b) => order(a) - order(b)),
    game: parts.findLast(({ type, activity }) => type === GAME && activity)?.activity ?? null,
  };
}

/** Background picture of a festival or of one of its sections; `otherwise` if the table names no picture. */
export const pictureOf = ({ temActivityDefine: { param } }: ActivityInfo, otherwise = ''): string =>
  param ? ResConfig.getActivityOpenBg2(param) : otherwise;

/** Fills in the id of the festival's coin, which the tables write as {s1}. */
export const withCoinId = (text: unknown, { temActivityDefine: define }: ActivityInfo): string =>
  String(text).replaceAll('{s1}', define.itemid);

export const isUsedUp = ({ status, left }: RowState): boolean => status === CLAIMED || left <= 0;

/** How many times the player can pay for an offer. */
export function affordable(activity: ActivityInfo, { row }: RowState): number {
  const [, coin, count] = withCoinId(row.cost, activity).split(':').map(Number);
  return Math.floor(CharData.getResValue(coin) / count);
}

/** Whether the player can pay for an offer. */
export const canTrade = (activity: ActivityInfo): boolean =>
  rowStates(activity).some((offer) => !isUsedUp(offer) && affordable(activity, offer) > 0);

/** Day of the festival on which a pack is sold, from 1. */
export const dayOf = ({ row }: RowState): number => Number(row.type);

/** Whether the packs of a day are on sale. The first pack of the day holds the opening time. */
export function isDayOpen(activity: ActivityInfo, day: number): boolean {
  const first = rowStates(activity).find((pack) => dayOf(pack) === day);
  return !!first && CharData.getCurServerTime() > activity.startTime + Number(first.row.open);
}

export const isFree = ({ status, left, row }: RowState): boolean =>
  status === CLAIMABLE || (left > 0 && !row.cost && !Number(row.rechargeid));

export const findFree = (activity: ActivityInfo): RowState | undefined =>
  rowStates(activity).find((pack) => isFree(pack) && isDayOpen(activity, dayOf(pack)));
